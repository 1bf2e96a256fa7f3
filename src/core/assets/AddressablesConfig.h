#pragma once

#include "core/assets/AddressablesAnalyzer.h"
#include "core/frame/ConfigSingleton.h"
#include "engine/assets/AssetReference.h"
#include "engine/base/Event.h"

#include <string>
#include <unordered_set>
#include <vector>

namespace Game {

// How assets are loaded and given back, and how closely that is watched.
class AddressablesConfig : public Utils::ConfigSingleton<AddressablesConfig> {
    REFLECTED(AddressablesConfig)

public:
    // Where assets, once loaded, stay for good.
    class UnloadRules {
    public:
        REFLECTED_RECORD(UnloadRules)

        // Decided once; a later patch counts from the next start on.
        bool IsUnloadingDisabled();

    private:
        bool _disabledAndroid = false;
        bool _disabledIOS = false;
        bool _disabledSwitch = false;
        bool _disabledStandalone = false;
        bool _disabledEditor = false;
        bool _isInitialized = false;
        bool _isUnloadingDisabled = false;
    };

    class AnalyzerLogLevelSettings {
    public:
        REFLECTED_RECORD(AnalyzerLogLevelSettings)

        const std::string& UserId() const { return _userId; }
        AddressablesAnalyzer::LogLevel LogLevel() const { return _logLevel; }
        bool AccumulateLogData() const { return _accumulateLogData; }

    private:
        std::string _userId; // the device for which it holds
        AddressablesAnalyzer::LogLevel _logLevel = AddressablesAnalyzer::LogLevel::None;
        bool _accumulateLogData = false;
    };

    bool IsUnloadingDisabled() { return _unloadRules.IsUnloadingDisabled(); }
    // In seconds, as all times here.
    float ExpectedResourceLoadTime() const { return _expectedResourceLoadTime; }
    float UnloadDelay() const { return _unloadDelay; }
    // What took less time appears at once, what took longer fades in.
    float FadeDisplayLoadingTimeThreshold() const { return _fadeDisplayLoadingTimeThreshold; }

    AddressablesAnalyzer::LogLevel AnalyzerLogLevel() { return AnalyzerLogSettings().LogLevel(); }
    bool AnalyzerAccumulateLogData() { return AnalyzerLogSettings().AccumulateLogData(); }

    // A battle server loads only what it needs.
    bool IsLoadingAllowed(const Engine::AssetReference& reference);

    // For tools that check content: false with the first mistake in the message.
    static bool ValidateServerAssetsWhitelist(const std::vector<Engine::AssetReference>& list, std::string& message);

    // After each applied data patch.
    Engine::Event<> onSettingsChanged;

private:
    const AnalyzerLogLevelSettings& AnalyzerLogSettings();
    void FollowPatches();
    void ProcessDataPatch();

    UnloadRules _unloadRules;
    float _expectedResourceLoadTime = 0;
    float _unloadDelay = 1;
    float _fadeDisplayLoadingTimeThreshold = 0.1f;
    std::vector<Engine::AssetReference> _serverAssetsWhitelist;
    AnalyzerLogLevelSettings _analyzerLogSettings;
    std::vector<AnalyzerLogLevelSettings> _personalAnalyzerLogSettings;
    bool _isServerAssetsWhitelistCached = false;
    std::unordered_set<std::string> _serverAssetwWhitelistCache;
    bool _isAnalyzerLoSettingsCached = false;
    AnalyzerLogLevelSettings _cachedAnalyzerLogSettings;
};

} // namespace Game
