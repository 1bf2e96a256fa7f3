/*
 * Moves the configuration by making a patch of it and applying that to itself. A call in the input
 * phase repeats this at growing distances, until the world's flag tells it to rest.
 */
#include "config/MovedConfiguration.h"

#include "account/Account.h"
#include "config/patch/DataPatchImpl.h"
#include "config/patch/DataPatchObjectDatabase.h"
#include "config/patch/DataUpdateManager.h"
#include "config/patch/PatchForms.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"
#include "ui/framework/UIManager.h"

#include <cstdlib>
#include <string_view>

using namespace Game;

namespace {

constinit const Engine::WorldLocal<bool> isAtRest;

} // namespace

bool MoveConfiguration() {
    // The patch has to be made before the lists are emptied, since it is what fills them again.
    const std::vector<std::uint8_t> patch = DataUpdateManager::dataPatch().Create();
    auto& objects = Utils::DataPatchObjectDatabase::Instance();
    // The reader leaves lists alone that stay the same, so they are emptied before.
    for (Engine::ConfigAsset* asset : DataPatchImpl::Assets())
        for (const auto& step : Utils::PatchForm::Of(asset->GetType()).steps)
            if (step.form && step.form->kind == Utils::PatchForm::Kind::List)
                objects.Empty(*step.form->type, reinterpret_cast<std::byte*>(asset) + step.offset);
    return DataUpdateManager::dataPatch().ApplyPatch(patch);
}

void KeepConfigurationMoving() {
    const char* wish = std::getenv("MOVING");
    // Without the variable the build decides; with it, any value but 0 turns the moving on.
    if (wish ? std::string_view(wish) == "0" : !__has_feature(address_sanitizer))
        return;
    Engine::World::Current().AddCall(Engine::Phase::Input, [next = std::uint64_t{40}]() mutable {
        const std::uint64_t frame = Engine::World::Current().clock.frame;
        if (*isAtRest || frame < next)
            return;
        // The first move comes at frame 40 and the next at 40 + 40 + 2 = 82, but after frame 2000
        // only at 2140.
        next = frame + 40 + frame / 20; // more and more seldom, for long matches
        MoveConfiguration();
        if (UIManager::HasInstance())
            Account::Instance().Update();
    });
}

void LetConfigurationRest() {
    *isAtRest = true;
}
