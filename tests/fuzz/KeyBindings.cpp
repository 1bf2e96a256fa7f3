#include "engine/TestWorld.h"
#include "engine/assets/Assets.h"
#include "engine/device/Preferences.h"
#include "engine/input/InputMapper.h"

using namespace Engine;

// The player's own keys as an earlier version, or somebody with an editor, left them in the preferences.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static TestWorld world;
    static const auto& configuration = *Resources::Load<InputConfiguration>("MappedInputManager");
    constexpr std::string_view key = "ControllerMaps";
    InputMapper mapper(configuration);
    Preferences::SetString(key, {reinterpret_cast<const char*>(data), size});
    mapper.LoadSavedMaps();
    mapper.Update();
    mapper.SaveMaps();
    const std::string saved = Preferences::GetString(key);
    mapper.LoadSavedMaps();
    mapper.SaveMaps();
    if (Preferences::GetString(key) != saved)
        std::abort();
    world.ForgetLog();
    return 0;
}
