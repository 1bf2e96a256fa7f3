#pragma once

#include "config/ids/Ids.h"
#include "core/frame/ConfigSingleton.h"
#include "core/text/Language.h"

namespace Engine {
class Sprite;
}

namespace Game {

// Short notes that the menu's banner shows in turn.
class TeasersConfig : public Utils::ConfigSingleton<TeasersConfig> {
    REFLECTED(TeasersConfig)

public:
    enum class TeaserKey : std::uint8_t { None = 0, VoiceChatNoLevel = 1, ActivateVoiceChat = 2 };
    enum class ScreenToGo : std::uint8_t {
        None = 0,
        Friends = 1,
        Feedback = 2,
        Clans = 3,
        VoiceChatSetup = 4,
        Profile = 5
    };
    enum class ShowCondition : std::uint8_t { None = 0, SeasonEnd = 1, SeasonEndReward = 2 };
    enum class Feature : std::uint8_t { None = 0, Squad = 1, Discord = 2, Friends = 3, Clan = 4, VoiceChat = 5 };

    // A line for players below a level, which is the text's argument.
    struct LevelRequiredCaption {
        REFLECTED_RECORD(LevelRequiredCaption)

        int level = 0;
        std::string caption;
    };

    struct TeaserData {
        REFLECTED_RECORD(TeaserData)

        TeaserKey key = TeaserKey::None; // one with a key is not shown by the rules below
        float weight = 1;                // in the draw
        int levelFrom = 0, levelTo = 0;  // of the player, both included
        bool hasClanRestriction = false;
        bool inClan = false;
        std::string caption;
        std::string bottomCaption;
        bool useLevelRequirementOnBottomCaption = false;
        LevelRequiredCaption levelRequiredBottomCaption;
        bool useFeatureTeaserData = false; // the record says whether it is on, and what it shows
        Data::FeatureTeaserId featureTeaserDataId;
        std::int32_t ignoredFilters = 0; // Schedule::EntryFilter
        std::string popup;
        Engine::Sprite* image = nullptr;
        std::string recommendationDescription;
        ScreenToGo _screenToGo = ScreenToGo::None;
        ShowCondition showCondition = ShowCondition::None;
        bool hasLanguageRestriction = false;
        std::vector<Meta::Language> languageRestrictions;
        Feature relatedFeature = Feature::None;
        int untillFeatureUsedLevel = 0; // up to here it is shown to those who use the feature, too
    };

    // Whether the player needs no more word about the feature.
    bool IsTeaserFeatureUsed(const TeaserData& teaser) const;
    // Remembered on this device.
    void SetTeaserFeatureUsed(Feature feature) const;
    // From now on: nobody needs to be told of what he uses already.
    static void FollowUse();
    std::string GetFeaturePrefsKey(Feature feature) const;
    // For this player, now.
    bool IsAvailable(const TeaserData& teaser) const;
    std::vector<const TeaserData*> GetAvailableTeasers() const;
    // -1 for one of another list.
    int GetTeaserIndex(const TeaserData& teaser) const;

    int teaserShowTime = 10; // seconds until the banner shows another one; -1 for never
    std::vector<TeaserData> data;
    std::string prefsKeyPrefix = "TeaserFeatureUsed";
};

} // namespace Game
