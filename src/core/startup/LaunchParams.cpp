/*
 * Serves the launch parameters through one pointer, which stands on a built-in record until Init
 * turns it to the record inside the asset. Nothing is copied, so later changes to the asset's
 * record show in the getters, and the asset has to stay alive as long as they are used.
 */
#include "core/startup/LaunchParams.h"

#include "core/startup/LaunchConfig.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/World.h"

namespace Game {

REFLECT(LaunchParams::Data, Engine::NoBase, FIELD(server), FIELD(port), FIELD(use30fps), FIELD(needProfiling),
        FIELD(levels), FIELD(withoutMeta), FIELD(upgradeAll), FIELD(overridePresets), FIELD(presets),
        FIELD(offlineServerAddress), FIELD(keepEmptySessionRunning), FIELD(needDelayedBRStart), FIELD(forcedAI),
        FIELD(offlineAppendix), FIELD(idAppendix), FIELD(skipTutorial), FIELD(launchMatchTests),
        FIELD(matchTestsCollection, Engine::NoPatch), FIELD(metaServerAddress, Engine::NoPatch),
        FIELD(hasOwnServers, Engine::NoPatch))

namespace {

// Fields not named here keep the defaults of Data, so server is false and port 0.
const LaunchParams::Data beforeInit{.use30fps = false, .withoutMeta = true};

struct State {
    const LaunchParams::Data* params = &beforeInit;
};

const Engine::WorldLocal<State> state;

} // namespace

#ifdef CREATIVE_VERSION
const bool LaunchParams::CreativeVersion = true;
#else
const bool LaunchParams::CreativeVersion = false;
#endif

void LaunchParams::Init(LaunchParamsData& asset) {
    if (IsInited())
        Engine::Log::Warning("LaunchParams can't be inited twice");
    else
        state->params = &asset.Data();
}

bool LaunchParams::IsInited() {
    // The pointer itself tells, so no separate flag can disagree with it.
    return state->params != &beforeInit;
}

const LaunchParams::Data& LaunchParams::Values() {
    return *state->params;
}

} // namespace Game
