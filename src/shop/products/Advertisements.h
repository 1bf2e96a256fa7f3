#pragma once

#include "account/AdsViewsInfo.h"
#include "core/frame/ConfigSingleton.h"
#include "shop/products/ProductPlacement.h"

namespace Game {

class RandomAdsTimer;

class AdsViewsInfoConfig : public Utils::ConfigSingleton<AdsViewsInfoConfig> {
    REFLECTED(AdsViewsInfoConfig)

public:
    struct AdsTrackingSettings {
        REFLECTED_RECORD(AdsTrackingSettings)

        AdsType adsType = AdsType::Any;
        int numbersOfDaysToTrack = 3;
        int numbersOfViewsToEnable = 1; // in these days
    };

    int ActiveDaysCount() const { return _activeDaysCount; }
    const AdsTrackingSettings& GetTrackingSettings(AdsType type) const;

private:
    int _activeDaysCount = 5; // that are remembered, today included
    AdsTrackingSettings _defaultSettings;
    std::vector<AdsTrackingSettings> _trackingSettings;
};

// A reward at once for an advertisement.
class Ads : public ProductPlacement {
    REFLECTED(Ads)

public:
    bool Enabled() const override;
    bool HasAlert() const override { return ShowInstantAdsAlert && HasNewAds(); }
    static bool ShouldShowInstantAds();
    static bool HasNewAds();

    // Instead of the usual text of the card.
    UI::TextParams doubledCardDescriptionParams;
    UI::TextParams clanMemebersCardDescriptionParams;
    UI::TextParams doubledClanMemebersCardDescriptionParams;
    bool ShowInstantAdsAlert = true; // until the player has seen it
};

// A kit for some advertisements, again and again.
class RandomAdsKit : public ProductPlacement {
    REFLECTED(RandomAdsKit)

public:
    bool Enabled() const override;
    bool HasAlert() const override;
    static bool ShouldShowAlert();

    int AdsCount() const { return _adsCount; }
    int WatchTimeout() const { return _watchTimeout; }
    int AdRewardCurrency() const { return _adRewardCurrency; }
    const std::string& AdBonusDescriptionLocalizationKey() const { return _adBonusDescriptionLocalizationKey; }
    Data::KitItemsListId ItemsListId() const { return _itemsListId; }
    Data::KitBundleViewTemplateId KitBundleViewTemplateId() const { return _kitBundleViewTemplateId; }
    // Seconds until the next advertisement; 0 for now.
    int TimeLeft() const;
    Engine::Json ExportData() const;

    bool ShowRandomAdsAlert = true; // until the player has seen it

private:
    int _adsCount = 5;
    int _watchTimeout = 3600; // seconds until the next kit
    int _adRewardCurrency = 1500;
    std::string _adBonusDescriptionLocalizationKey;
    Data::KitItemsListId _itemsListId;
    Data::KitBundleViewTemplateId _kitBundleViewTemplateId;
    RandomAdsTimer* _randomAdsKitTimer = nullptr;
};

} // namespace Game
