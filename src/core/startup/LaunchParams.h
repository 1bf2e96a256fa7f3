#pragma once

#include "config/ids/Ids.h"
#include "config/settings/Preset.h"

#include <string>
#include <vector>

namespace Engine {
class ConfigAsset;
}

namespace Game {

class LaunchParamsData;

// How this run was launched. Before start-up has read it, it reads as a client without a meta server.
class LaunchParams {
public:
    // The values of the shipped configuration; command-line switches overwrite them.
    struct Data {
        REFLECTED_RECORD(Data)

        bool server = false;
        int port = 0; // of the battle server, when there is no meta server to name one
        bool use30fps = true;
        bool needProfiling = false;
        std::vector<::Data::LevelId> levels;
        bool withoutMeta = false;
        bool upgradeAll = false;
        bool overridePresets = false;
        std::vector<AccountPreset> presets;
        std::string offlineServerAddress;
        bool keepEmptySessionRunning = false;
        bool needDelayedBRStart = false; // starts a battle-royale match as soon as the meta server knows the player
        bool forcedAI = false;
        std::string offlineAppendix;
        std::string idAppendix;
        bool skipTutorial = false;
        bool launchMatchTests = false;
        Engine::ConfigAsset* matchTestsCollection = nullptr; // the tests; release builds have none
        std::string metaServerAddress;                       // empty: the one that the connection is set to
        bool hasOwnServers = false; // the meta server comes with the game, and does more than others
    };

    // What players get. It has nothing of src/devtools/.
#ifdef RELEASE_VERSION
    static constexpr bool ReleaseVersion = true;
#else
    static constexpr bool ReleaseVersion = false;
#endif
    static constexpr bool Editor = false;
    static const bool CreativeVersion; // films matches; the build says it
    static constexpr bool IsStandalone = false;
    static constexpr bool IsPCVersion = false;

    // Once in a run; the record stays the asset's own.
    static void Init(LaunchParamsData& asset);
    static bool IsInited();

    static bool Server() { return Values().server; }
    static int Port() { return Values().port; }
    static bool Use30fps() { return Values().use30fps; }
    static bool NeedProfiling() { return Values().needProfiling; }
    static const std::vector<::Data::LevelId>& Levels() { return Values().levels; }
    static bool WithoutMeta() { return Values().withoutMeta; }
    static const std::string& MetaServerAddress() { return Values().metaServerAddress; }
    // Only these are asked for what the protocol doesn't know. With any other server the game does without.
    static bool HasOwnServers() { return Values().hasOwnServers; }
    static bool KeepEmptySessionRunning() { return Values().keepEmptySessionRunning; }
    static const std::string& OfflineServerAddress() { return Values().offlineServerAddress; }
    static bool NeedDelayedBRStart() { return Values().needDelayedBRStart; }
    static bool ForcedAI() { return Values().forcedAI; }
    static bool IsTestLaunched() { return Values().launchMatchTests; }
    static bool UpgradeAll() { return Values().upgradeAll; }
    static bool OverridePresets() { return Values().overridePresets; }
    static const std::vector<AccountPreset>& PresetsForOverride() { return Values().presets; }

private:
    static const Data& Values();
};

} // namespace Game
