/*
 * Registers both launch assets with the reflection system and lists a choice of the launch
 * parameters as text.
 */
#include "core/startup/LaunchConfig.h"

#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(LaunchParamsData, Engine::ConfigAsset, FIELD(_launchParamsData))
REFLECT(LaunchConfig, Engine::ConfigAsset, FIELD(_launchParamsData))

std::string LaunchParamsData::ToString() const {
    const LaunchParams::Data& data = _launchParamsData;
    // Placeholders go by position, so {10} takes the eleventh argument, launchMatchTests; a new
    // value needs both a placeholder and an argument. Not all fields are listed: levels, for one,
    // are left out.
    return Engine::Format("withoutMeta {0} \nServer {1} \nPort {2} \nofflineServerAddress {3} \nofflineAppendix {4} \n"
                          "needDelayedBRStart {5} \nneedProfiling {6} \nkeepEmptySessionRunning {7} \n"
                          "skipTutorial {8} \nuse30fps {9} \nlaunchMatchTest: {10} \n",
                          data.withoutMeta, data.server, data.port, data.offlineServerAddress, data.offlineAppendix,
                          data.needDelayedBRStart, data.needProfiling, data.keepEmptySessionRunning, data.skipTutorial,
                          data.use30fps, data.launchMatchTests);
}

} // namespace Game
