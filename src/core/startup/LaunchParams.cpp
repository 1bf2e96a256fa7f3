#include "core/startup/LaunchParams.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"
#include "platform/LaunchConfig.h"

namespace Game {

REFLECT(LaunchParams::Data, Engine::NoBase, FIELD(server), FIELD(port), FIELD(use30fps), FIELD(needProfiling),
        FIELD(levels), FIELD(withoutMeta), FIELD(upgradeAll), FIELD(overridePresets), FIELD(presets),
        FIELD(offlineServerAddress), FIELD(keepEmptySessionRunning), FIELD(needDelayedBRStart), FIELD(forcedAI),
        FIELD(offlineAppendix), FIELD(idAppendix), FIELD(skipTutorial), FIELD(launchMatchTests))

namespace {

struct State {
    const LaunchParams::Data* params = nullptr;
};

const Engine::WorldLocal<State> state;

template <class T>
T Read(T LaunchParams::Data::* value, T before = {}) {
    return state->params ? state->params->*value : before;
}

} // namespace

void LaunchParams::Init(LaunchParamsData& asset) {
    if (state->params)
        Engine::Log::Warning("LaunchParams can't be inited twice");
    else
        state->params = &asset.Data();
}

bool LaunchParams::IsInited() {
    return state->params != nullptr;
}

bool LaunchParams::Server() {
    return Read(&Data::server);
}

int LaunchParams::Port() {
    return Read(&Data::port);
}

bool LaunchParams::Use30fps() {
    return Read(&Data::use30fps);
}

bool LaunchParams::NeedProfiling() {
    return Read(&Data::needProfiling);
}

std::vector<::Data::LevelId> LaunchParams::Levels() {
    return Read(&Data::levels);
}

bool LaunchParams::WithoutMeta() {
    return Read(&Data::withoutMeta, true);
}

bool LaunchParams::KeepEmptySessionRunning() {
    return Read(&Data::keepEmptySessionRunning);
}

std::string LaunchParams::OfflineServerAddress() {
    return Read(&Data::offlineServerAddress);
}

bool LaunchParams::NeedDelayedBRStart() {
    return Read(&Data::needDelayedBRStart);
}

bool LaunchParams::ForcedAI() {
    return Read(&Data::forcedAI);
}

bool LaunchParams::IsTestLaunched() {
    return Read(&Data::launchMatchTests);
}

bool LaunchParams::UpgradeAll() {
    return Read(&Data::upgradeAll);
}

bool LaunchParams::OverridePresets() {
    return Read(&Data::overridePresets);
}

std::vector<AccountPreset> LaunchParams::PresetsForOverride() {
    return Read(&Data::presets);
}

} // namespace Game
