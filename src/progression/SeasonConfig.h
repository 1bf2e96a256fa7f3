#pragma once

#include "config/ids/Ids.h"
#include "config/model/Date.h"
#include "content/look/KitOpeningVisual.h"
#include "core/frame/ConfigSingleton.h"

namespace Game {

// The rating season, and what the rating at its end brings. The next one comes from the server as newer configuration.
class SeasonConfig : public Utils::ConfigSingleton<SeasonConfig> {
    REFLECTED(SeasonConfig)

public:
    struct SeasonReward {
        REFLECTED_RECORD(SeasonReward)
        // As bits: which of the ids count.
        struct SeasonRewardType {
            enum : std::uint8_t { Avatar = 1, Emotion = 2, HeroSkin = 4, WeaponSkin = 8, Hat = 16 };
        };

        bool IsAvatar() const { return (rewardType & SeasonRewardType::Avatar) != 0; }
        bool IsOperatorEmotion() const { return (rewardType & SeasonRewardType::Emotion) != 0; }
        bool IsOperatorSkin() const { return (rewardType & SeasonRewardType::HeroSkin) != 0; }
        bool IsWeaponSkin() const { return (rewardType & SeasonRewardType::WeaponSkin) != 0; }
        bool IsHat() const { return (rewardType & SeasonRewardType::Hat) != 0; }
        // Whose skin it is.
        Data::HeroId OperatorId() const;

        int requiredRating = 0;
        std::uint8_t rewardType = 0;
        Data::AvatarId avatarId;
        Data::HeroEmotionId emotionId;
        Data::HeroSkinId operatorSkinId;
        Data::WeaponSkinId weaponSkinId;
        Data::HatId hatId;
    };
    struct PlannedSeason {
        REFLECTED_RECORD(PlannedSeason)
        std::vector<SeasonReward> endOfSeasonRewards;
    };

    // For the servers that come with the game: goes on by the plan to the season of this moment. False when it is on
    // already.
    bool Turn();
    // What a season's end brings, also one that is over.
    const std::vector<SeasonReward>& RewardsOf(int number) const;
    void AfterFieldsRead();

    bool IsSeasonActive() const;
    // False for a season that goes on until the server sets its end.
    bool HasEnd() const;
    // How many rewards a rating secures.
    int GetRewardsCount(int rating) const;
    // The popup about the season's end is shown once in each season.
    std::string WAS_SEASON_ENDING_BANNER_SHOWN() const;
    bool WasSeasonEndingBannerShown() const;
    void MarkSeasonEndingBannerAsShown() const;

    Data::Date seasonEndDate; // on the server's clock
    int currentSeasonNumber = 0;
    std::vector<SeasonReward> endOfSeasonRewards; // by rising rating
    UI::KitOpeningVisual openingScreenVisualData;

private:
    std::int32_t EndOf(int seasonsLater) const;
    void Begin(int seasonsLater); // the next one, or the one before

    std::vector<PlannedSeason> _laterSeasons; // after which this one comes again
    int _monthsOfSeason = 3;
    int _begun = 0;                          // seasons since the one that was read
    std::vector<SeasonReward> _firstRewards; // of that one
};

} // namespace Game
