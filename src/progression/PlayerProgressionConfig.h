#pragma once

#include "content/look/CensorshipManager.h"
#include "content/look/KitOpeningVisual.h"
#include "core/frame/ConfigSingleton.h"
#include "shop/ItemsList.h"
#include "shop/RewardDoublerSettings.h"

#include <string>
#include <vector>

namespace Engine {
class Material;
class Sprite;
} // namespace Engine

namespace Game {

class Account;

// What the player's experience and rating are worth, and what he is given with the time.
class PlayerProgressionConfig : public Utils::ConfigSingleton<PlayerProgressionConfig> {
    REFLECTED(PlayerProgressionConfig)

public:
    // A range of ratings, with its signs.
    struct DivisionIconSet {
        REFLECTED_RECORD(DivisionIconSet)

        Engine::Sprite* Icon() const { return Choose(icon, censoredIcon); }
        Engine::Sprite* IconCombined() const { return Choose(iconCombined, censoredIconCombined); }
        Engine::SceneObject* EffectTemplate() const { return Choose(effectTemplate, censoredEffectTemplate); }
        Engine::SceneObject* EffectDownTemplate() const {
            return Choose(effectDownTemplate, censoredEffectDownTemplate);
        }
        Engine::Material* MetalMaterial() const { return _metalMaterial; }
        std::vector<Item> GePeriodicRewards() const;

        bool isCup = false; // the highest one, open upwards
        int lowerRatingLevel = 0;
        int upperRatingLevel = 0; // the first rating above it
        int winDelta = 0;
        int loseDelta = 0;
        int periodicReward = 0; // in soft currency
        CensorshipManager::ContentType censoredType = CensorshipManager::ContentType::None;
        Engine::Sprite* icon = nullptr;
        Engine::Sprite* censoredIcon = nullptr;
        Engine::Sprite* iconBack = nullptr;
        Engine::Sprite* iconCombined = nullptr;
        Engine::Sprite* censoredIconCombined = nullptr;
        Engine::SceneObject* effectTemplate = nullptr;
        Engine::SceneObject* effectDownTemplate = nullptr;
        Engine::SceneObject* censoredEffectTemplate = nullptr;
        Engine::SceneObject* censoredEffectDownTemplate = nullptr;
        Engine::Material* _metalMaterial = nullptr;
        std::string name; // key of its text

    private:
        template <class T>
        T* Choose(T* usual, T* censored) const {
            return CensorshipManager::IsCensored(censoredType) ? censored : usual;
        }
    };

    struct PeriodicRewardData {
        REFLECTED_RECORD(PeriodicRewardData)

        UI::KitOpeningVisual kitOpeningVisual;
        std::vector<int> repeatPeriods;
        std::vector<int> customRewards; // of the first claims, in soft currency; then the division decides
        int startScreenButtonPeriods = 0;
        std::string message;
        std::string notificationTitle;
        std::string notificationBody;
        Game::RewardDoublerSettings rewardDoublerSettings;
    };
    struct LevelupRangeRewardData {
        REFLECTED_RECORD(LevelupRangeRewardData)

        int minLevel = 0;
        Data::KitItemsListId kitItemsListId;
    };
    struct LevelupRewardData {
        REFLECTED_RECORD(LevelupRewardData)

        UI::KitOpeningVisual kitOpeningVisual; // also of other rewards for progress
        std::vector<LevelupRangeRewardData> rewardRanges;
        std::string dialogMessage;
        Engine::Sprite* dialogImage = nullptr;
    };
    // How often an advertisement may bring something. Periods are in seconds.
    struct VideoAdsRewardData {
        REFLECTED_RECORD(VideoAdsRewardData)

        int longTermPeriod = 0;
        int longTermMaxCounter = 0;
        int shortTermPeriod = 0;
        int shortTermMaxCounter = 0;
        bool matchRequired = false;
    };
    // What a day of the calendar brings.
    struct Reward {
        REFLECTED_RECORD(Reward)

        enum class Type : std::uint8_t {
            HardCurrency = 0,
            HeroShardsWithHardCurrency = 1,
            EventCurrency = 2,
            WeaponSkinWithEventCurrency = 3,
            AvatarWithEventCurrency = 4
        };
        struct Hero {
            REFLECTED_RECORD(Hero)

            Data::HeroId heroId;
            int weight = 0;
        };

        bool ShowHardCurrency() const { return type == Type::HardCurrency || type == Type::HeroShardsWithHardCurrency; }
        bool ShowEventCurrency() const { return !ShowHardCurrency(); }

        Type type = Type::HardCurrency;
        int hardCurrency = 0;
        int eventCurrency = 0;
        std::vector<Hero> heroes; // one of them gets shards
        Data::WeaponSkinId weaponSkin;
        Data::AvatarId avatar;
    };
    struct DailyRewardData {
        REFLECTED_RECORD(DailyRewardData)

        UI::KitOpeningVisual kitOpeningVisual;
        int repeatPeriod = 0;
        int heroShards = 0;
        std::vector<Reward> rewards;
    };

    int GetLevel(int experience) const;
    // The least that reaches the level; a thousand million where nothing does.
    int GetExperience(int level) const;

    // The first division above the rating's reach is the player's; without one it is the lowest.
    int GetRatingLevel(int rating) const;
    const DivisionIconSet& GetDivisionIconSet(int rating) const;
    // How many points of rating a division spans.
    int GetRatingLevelPoints(int ratingLevel) const;

    bool IsCustomPeriodicReward(const Account& account) const;
    // In soft currency.
    int GetNextPeriodicReward(const Account& account) const;
    // With all that comes along. Without a division, below 0, it is the account's.
    std::string GetNextPeriodicRewardText(const Account& account, bool hasPremium, int overrideDivisionInd) const;

    int DailyRewardsCount() const { return static_cast<int>(_dailyReward.rewards.size()); }
    // An empty one after the last.
    const Reward& GetDailyReward(int index) const;
    const Reward& GetNextDailyReward() const;

    // The levels that unlock parts of the game. Without a meta server some are open from the start.
    int MinLevelForFriends() const { return _minLevelForFriends; }
    int MinLevelForLoadout() const;
    int MinLevelForClans() const;
    int MinLevelForVoiceChat() const;
    bool IsLastPresetAvailable() const;
    bool HasUnviewedHeroShardsAds() const;
    // His heroes are such that advertisements bring shards, and he looks at such advertisements.
    bool ShowHeroShardsAdsAlert() const;

    const PeriodicRewardData& PeriodicReward() const { return _periodicReward; }
    const LevelupRewardData& LevelupReward() const { return _levelupReward; }
    int MaxLevelupForAdsReward() const { return _maxLevelupForAdsReward; }
    int PremiumPassBonusReward() const { return _premiumPassBonusReward; }
    int TutorialHintsShowMaxLevel() const { return _tutorialHintsShowMaxLevel; }
    const VideoAdsRewardData& VideoAdsReward() const { return _videoAdsReward; }
    Data::KitItemsListId InstantAdsRewardItemsListId() const { return _instantAdsRewardItemsListId; }
    const VideoAdsRewardData& InstantVideoAdsReward() const { return _instantVideoAdsReward; }
    const VideoAdsRewardData& HeroShardsVideoAdsReward() const { return _heroShardsVideoAdsReward; }
    int CommonHeroShardsAdsReward() const { return _commonHeroShardsAdsReward; }
    int WatchAdsForHeroShardsCount() const { return _watchAdsForHeroShardsCount; }
    Meta::ItemRarity LowestOperatorRarityToShowShardsAds() const { return _lowestOperatorRarityToShowShardsAds; }
    const DailyRewardData& DailyReward() const { return _dailyReward; }

    std::vector<DivisionIconSet> divisionSets; // lowest first
    float experienceX = 1;                     // for the second level
    float experienceY = 1;                     // below 1, each level takes more than the one before
    UI::KitOpeningVisual heroShardsAdsKitOpeningVisual;

private:
    PeriodicRewardData _periodicReward;
    Data::KitItemsListId _periodicAdditionalRewards;
    Data::KitItemsListId _periodicAdditionalPremiumRewards; // instead, for who has the club pass
    LevelupRewardData _levelupReward;
    int _maxLevelupForAdsReward = 0;
    int _premiumPassBonusReward = 0; // in soft currency, with each periodic reward
    int _tutorialHintsShowMaxLevel = 0;
    int _minLevelForFriends = 0;
    int _minLevelForLoadout = 0;
    int _minLevelForClans = 0;
    int _minLevelForVoiceChat = 0;
    VideoAdsRewardData _videoAdsReward;
    Data::KitItemsListId _instantAdsRewardItemsListId;
    VideoAdsRewardData _instantVideoAdsReward;
    VideoAdsRewardData _heroShardsVideoAdsReward;
    int _commonHeroShardsAdsReward = 0;
    int _watchAdsForHeroShardsCount = 0;
    Meta::ItemRarity _lowestOperatorRarityToShowShardsAds = Meta::ItemRarity::Common;
    DailyRewardData _dailyReward;
};

} // namespace Game
