/*
 * Registers the configuration singletons and stamps the build's commit and branch. A build must
 * define both macros together, as only COMMIT_HASH is tested.
 */
#include "config/settings/VersionsConfig.h"

namespace Game {

REFLECT(VersionsConfig, Engine::ConfigAsset, FIELD(patchSha1), FIELD(localizationPatchesSha1), FIELD(commitHash),
        FIELD(branchName))
REFLECT(FeatureFlagsConfig, Engine::ConfigAsset, FIELD(_detectPlayerPresenceInGroupDuringInfoUpdate))
REFLECT(KitsConfig, Engine::ConfigAsset)

#ifndef COMMIT_HASH
#define COMMIT_HASH ""
#define BRANCH_NAME ""
#endif

VersionsConfig::VersionsConfig() : commitHash(COMMIT_HASH), branchName(BRANCH_NAME) {}

} // namespace Game
