#pragma once

#include "engine/assets/AssetReference.h"
#include "engine/assets/ConfigAsset.h"

#include <vector>

namespace Game {

// How one row of a reward pass looks.
class RewardPassRowUISettings : public Engine::ConfigAsset {
    REFLECTED(RewardPassRowUISettings)

public:
    std::string nameLocalizationKey;
    Engine::AssetReference iconSpriteReference;
    Engine::AssetReference backSpriteReference;
    Engine::AssetReference progressIconSpriteReference;
    Engine::AssetReference kitOpeningScreenIconSpriteReference;
    Engine::AssetReference bannerProgressIconSpriteReference;
};

namespace UI {

// How a reward pass looks.
class RewardPassUISettings : public Engine::ConfigAsset {
    REFLECTED(RewardPassUISettings)

public:
    struct RowIdRowSettings {
        REFLECTED_RECORD(RowIdRowSettings)

        int rowId = 0;
        RewardPassRowUISettings* rowUISettings = nullptr;
    };

    const std::string& NameLocalizationKey() const { return _nameLocalizationKey; }
    const Engine::AssetReference& BannerBackSpriteAssetReference() const { return _bannerBackSpriteAssetReference; }
    const std::string& NameForAnalytics() const { return _nameForAnalytics; }
    // Null for a row without any.
    RewardPassRowUISettings* GetRowSettings(int rowId) const;

private:
    std::string _nameLocalizationKey;
    Engine::AssetReference _bannerBackSpriteAssetReference;
    std::vector<RowIdRowSettings> _rowUISettings;
    std::string _nameForAnalytics;
};

} // namespace UI
} // namespace Game
