#pragma once

#include "account/RatingReward.h"
#include "core/frame/ConfigSingleton.h"
#include "engine/math/Color.h"
#include "meta/messages/Rewards.h"

#include <string>
#include <vector>

namespace Game {

class Item;

// The rating road: rewards and unlocks by the rating that brings them.
class RatingProgressionConfig : public Utils::ConfigSingleton<RatingProgressionConfig> {
    REFLECTED(RatingProgressionConfig)

public:
    // How the first places of the leaderboard look.
    struct TopPlayersRange {
        REFLECTED_RECORD(TopPlayersRange)

        int maxPlace = 0;
        Engine::Color uiColor;
        std::string bannerBottomText;
    };
    // The texts that name rewards of one kind.
    struct RewardLocalization {
        REFLECTED_RECORD(RewardLocalization)

        struct ItemListLocalization {
            REFLECTED_RECORD(ItemListLocalization)

            Meta::KitRewardType rewardType{};
            std::string localizationKey;
        };
        struct ScreenLocalization {
            REFLECTED_RECORD(ScreenLocalization)

            RatingReward::UnlockableScreen screen{};
            std::string localizationKey;
        };

        RatingRewardType type{};
        std::string localizationKey;
        std::vector<ItemListLocalization> itemLocalizationKey;
        std::vector<ScreenLocalization> screenLocalizationKey;
    };
    // A place on the road: the last reward reached, -1 and null before the first, and the next one.
    struct Position {
        const RatingReward* reward = nullptr;
        int index = -1;
        const RatingReward* next = nullptr;
    };

    Position GetRewardDataByRating(int rating) const;
    // The first after that one; -1 when there is none.
    int GetNextClaimableRewardInd(int index) const;
    bool IsRewardClaimable(int index) const;
    void ClearRecommendations();

    // 0 for what no reward unlocks.
    int RatingForVoiceChat() const;
    int RatingForDiscord() const;
    int GetRequiredRatingForWeaponGrade(int grade) const;
    int GetRequiredRatingForAbility(Data::AbilityId abilityId) const;
    int GetRequiredRatingForScreen(RatingReward::UnlockableScreen screen) const;
    // A level that no matchmaker offers unlocks a little after the one that shares its scene.
    int GetRequiredRatingForLevel(Data::LevelId levelId) const;

    // Empty where no text is given.
    std::string GetRewardLocalizationKey(RatingRewardType type) const;
    std::string GetRewardLocalizationKey(const Item& item) const;
    std::string GetRewardLocalizationKey(RatingReward::UnlockableScreen screen) const;
    // The first range where the place is in none. Null without any.
    const TopPlayersRange* GetTopPlayersRange(int positionInTop) const;

    Data::KitItemsListId dummyItemsListId; // for rewards without a list
    std::vector<RatingReward> rewardsLine; // by ascending rating
    std::vector<TopPlayersRange> topPlayersSet;
    std::vector<RewardLocalization> rewardLocalizations;
    int leaderboardSize = 500;

private:
    const RewardLocalization* FindLocalization(RatingRewardType type) const;
};

} // namespace Game
