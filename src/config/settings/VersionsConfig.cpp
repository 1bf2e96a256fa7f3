#include "config/settings/VersionsConfig.h"

namespace Game {

REFLECT(VersionsConfig, Engine::ConfigAsset, FIELD(patchSha1), FIELD(localizationPatchesSha1), FIELD(commitHash),
        FIELD(branchName))
REFLECT(FeatureFlagsConfig, Engine::ConfigAsset, FIELD(_detectPlayerPresenceInGroupDuringInfoUpdate))
REFLECT(KitsConfig, Engine::ConfigAsset)

} // namespace Game
