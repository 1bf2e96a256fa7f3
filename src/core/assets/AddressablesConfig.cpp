#include "core/assets/AddressablesConfig.h"

#include "config/patch/DataUpdateManager.h"
#include "core/startup/LaunchParams.h"
#include "core/util/UserUtils.h"
#include "engine/base/Format.h"
#include "engine/device/Device.h"

namespace Game {

using Engine::NoContent;
using Engine::NoPatch;

REFLECT(AddressablesConfig::UnloadRules, Engine::NoBase, FIELD(_disabledAndroid), FIELD(_disabledIOS),
        FIELD(_disabledSwitch), FIELD(_disabledStandalone), FIELD(_disabledEditor))
REFLECT(AddressablesConfig::AnalyzerLogLevelSettings, Engine::NoBase, FIELD(_userId), FIELD(_logLevel),
        FIELD(_accumulateLogData))
REFLECT(AddressablesConfig, Engine::ConfigAsset, FIELD(_unloadRules), FIELD(_expectedResourceLoadTime),
        FIELD(_unloadDelay), FIELD(_fadeDisplayLoadingTimeThreshold), FIELD(_serverAssetsWhitelist, NoPatch),
        FIELD(_analyzerLogSettings), FIELD(_personalAnalyzerLogSettings))

bool AddressablesConfig::UnloadRules::IsUnloadingDisabled() {
    if (!_isInitialized) {
        switch (Engine::Device::Info().platform) {
        case Engine::Platform::Desktop:
            _isUnloadingDisabled = _disabledStandalone;
            break;
        case Engine::Platform::Android:
            _isUnloadingDisabled = _disabledAndroid;
            break;
        case Engine::Platform::IPhone:
            _isUnloadingDisabled = _disabledIOS;
            break;
        }
        _isInitialized = true;
    }
    return _isUnloadingDisabled;
}

bool AddressablesConfig::IsLoadingAllowed(const Engine::AssetReference& reference) {
    if (!_isServerAssetsWhitelistCached) {
        FollowPatches();
        _serverAssetwWhitelistCache.clear();
        for (const Engine::AssetReference& allowed : _serverAssetsWhitelist)
            _serverAssetwWhitelistCache.insert(allowed.AssetGuid());
        _isServerAssetsWhitelistCached = true;
    }
    if (!reference.RuntimeKeyIsValid())
        return false;
    return !LaunchParams::Server() || _serverAssetwWhitelistCache.contains(reference.AssetGuid());
}

const AddressablesConfig::AnalyzerLogLevelSettings& AddressablesConfig::AnalyzerLogSettings() {
    if (!_isAnalyzerLoSettingsCached) {
        FollowPatches();
        _cachedAnalyzerLogSettings = _analyzerLogSettings;
        for (const AnalyzerLogLevelSettings& personal : _personalAnalyzerLogSettings) {
            if (personal.UserId() != Utils::UserUtils::DeviceId())
                continue;
            _cachedAnalyzerLogSettings = personal;
            break;
        }
        _isAnalyzerLoSettingsCached = true;
    }
    return _cachedAnalyzerLogSettings;
}

void AddressablesConfig::FollowPatches() {
    if (!Engine::World::Current().IsPlaying())
        return;
    Engine::Event<>& applied = DataUpdateManager::OnPatchApplied();
    applied.Remove(this, &AddressablesConfig::ProcessDataPatch);
    applied.Add(this, &AddressablesConfig::ProcessDataPatch);
}

void AddressablesConfig::ProcessDataPatch() {
    _isServerAssetsWhitelistCached = false;
    _isAnalyzerLoSettingsCached = false;
    onSettingsChanged.Raise();
}

bool AddressablesConfig::ValidateServerAssetsWhitelist(const std::vector<Engine::AssetReference>& list,
                                                       std::string& message) {
    for (std::size_t i = 0; i < list.size(); ++i) {
        if (list[i].RuntimeKeyIsValid())
            continue;
        message = Engine::Format("AssetReference at {0} is invalid", i);
        return false;
    }
    for (std::size_t i = 0; i < list.size(); ++i) {
        for (std::size_t j = i + 1; j < list.size(); ++j) {
            if (list[i].AssetGuid() != list[j].AssetGuid())
                continue;
            message = Engine::Format("AssetReference at {0} has duplicate at {1}", i, j);
            return false;
        }
    }
    return true;
}

} // namespace Game
