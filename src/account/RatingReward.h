#pragma once

#include "config/ids/Ids.h"
#include "content/look/KitOpeningVisual.h"
#include "engine/json/Json.h"

#include <string>

namespace Game {

enum class RatingRewardType : std::int32_t {
    None = 0,
    Newbie = 1,
    ItemsList = 2,
    UnlockAbility = 3,
    UnlockLevel = 4,
    UnlockWeaponGrade = 5,
    UnlockVoiceChat = 6,
    UnlockDiscord = 7,
    UnlockScreen = 8
};

// A stop on the rating road: what the player gets, or what opens, at that rating.
class RatingReward {
public:
    REFLECTED_RECORD(RatingReward)

    enum class UnlockableScreen : std::int32_t { None = 0, Clan = 1, Friends = 2, Equipment = 3, Event = 4 };

    bool IsNoRewardType() const { return rewardType <= RatingRewardType::Newbie; }
    bool IsItemsListType() const { return rewardType == RatingRewardType::ItemsList; }
    bool IsAbilityType() const { return rewardType == RatingRewardType::UnlockAbility; }
    bool IsLevelType() const { return rewardType == RatingRewardType::UnlockLevel; }
    bool IsWeaponGradeType() const { return rewardType == RatingRewardType::UnlockWeaponGrade; }
    bool IsVoiceChatType() const { return rewardType == RatingRewardType::UnlockVoiceChat; }
    bool IsCommunityType() const { return rewardType == RatingRewardType::UnlockDiscord; }
    bool IsUnlockableScreenType() const { return rewardType == RatingRewardType::UnlockScreen; }
    bool ShouldUseTemplate() const { return !IsNoRewardType() && !IsAbilityType(); }
    bool HasCustomData() const { return hasCustomData && IsItemsListType(); }

    // The road's stand-in where no list is given.
    Data::KitItemsListId GetKitItemsListId() const;
    // Nothing in its list is left for the player.
    bool IsUseless() const;
    bool HasAlert() const { return isRecommendation; }
    Engine::Json ExportData() const;

    int requiredRating = 0;
    RatingRewardType rewardType = RatingRewardType::None;
    Data::KitItemsListId kitItemListId;
    int weaponGrade = 0;
    Data::AbilityId abilityId;
    Data::LevelId levelId;
    UnlockableScreen unlockableScreen = UnlockableScreen::None;
    Data::KitBundleViewTemplateId kitTemplateId;
    bool hasCustomData = false;
    std::string customCaptionLocalization;
    UI::KitOpeningVisual kitOpeningVisual;
    bool isRecommendation = false;
};

} // namespace Game
