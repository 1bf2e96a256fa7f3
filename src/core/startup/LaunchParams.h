#pragma once

#include "account/Preset.h"
#include "config/ids/Ids.h"

#include <string>
#include <vector>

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
    };

    static constexpr bool ReleaseVersion = true;
    static constexpr bool Editor = false;
    static constexpr bool CreativeVersion = false;
    static constexpr bool IsStandalone = false;
    static constexpr bool IsPCVersion = false;

    // Once in a run; the record stays the asset's own.
    static void Init(LaunchParamsData& asset);
    static bool IsInited();

    static bool Server();
    static int Port();
    static bool Use30fps();
    static bool NeedProfiling();
    static std::vector<::Data::LevelId> Levels();
    static bool WithoutMeta();
    static bool KeepEmptySessionRunning();
    static std::string OfflineServerAddress();
    static bool NeedDelayedBRStart();
    static bool ForcedAI();
    static bool IsTestLaunched();
    static bool UpgradeAll();
    static bool OverridePresets();
    static std::vector<AccountPreset> PresetsForOverride();
};

} // namespace Game
