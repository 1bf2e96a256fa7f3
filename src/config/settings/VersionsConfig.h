#pragma once

#include "core/frame/ConfigSingleton.h"

#include <string>
#include <string_view>
#include <vector>

namespace Game {

// Names this build and the configuration it ships with. Data patches don't change it.
class VersionsConfig : public Utils::ConfigSingleton<VersionsConfig> {
    REFLECTED(VersionsConfig)

public:
    VersionsConfig();

    static constexpr std::string_view gameVersion = "2022011014";

    std::string patchSha1;                            // the server's digest of the shipped configuration
    std::vector<std::string> localizationPatchesSha1; // the digests of the texts, by the language's number
    std::string commitHash;                           // both empty unless it is a release
    std::string branchName;
};

// Switches that the server can turn through a data patch.
class FeatureFlagsConfig : public Utils::ConfigSingleton<FeatureFlagsConfig> {
    REFLECTED(FeatureFlagsConfig)

public:
    bool DetectPlayerPresenceInGroupDuringInfoUpdate() const { return _detectPlayerPresenceInGroupDuringInfoUpdate; }

private:
    bool _detectPlayerPresenceInGroupDuringInfoUpdate = false;
};

class KitsConfig : public Utils::ConfigSingleton<KitsConfig> {
    REFLECTED(KitsConfig)
};

} // namespace Game
