#include "config/patch/DataUpdateManager.h"
#include "core/text/TextsManager.h"
#include "engine/TestWorld.h"
#include "engine/base/Gzip.h"

using namespace Game;

// The changed texts that a meta server sends for a language, fed with decompressed bodies. One that was taken can be
// compared with the shipped texts, as at the next login.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static TestWorld world;
    auto& patches = DataUpdateManager::localizationPatches(Meta::Language::English);
    const std::vector<std::uint8_t> patch = Engine::Compress(data, size);
    const bool isTaken = patches.ApplyPatch(patch);
    if (isTaken != patches.ExportDifferencePatch(patch).has_value())
        std::abort();
    TextsManager::GetText("settings_language_english");
    world.ForgetLog();
    return 0;
}
