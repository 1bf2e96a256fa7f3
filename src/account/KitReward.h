#pragma once

#include "meta/messages/Rewards.h"

#include <string>
#include <vector>

namespace Game {

// One item that the player was given.
class KitReward {
public:
    KitReward() = default;
    explicit KitReward(const Meta::KitReward& reward);

    bool HasRarity() const;
    // Of what was given; Common where rarities don't matter.
    Meta::ItemRarity Rarity() const;
    // For logs.
    std::string ToString() const;

    Meta::KitReward::CauseType causeType{};
    std::string cause; // in words, where rewards for several things lie side by side
    Meta::KitRewardType type{};
    int value = 0;
    Data::HeroId heroId;
    Data::WeaponId weaponId; // of a finish, the one that it comes with
    Data::AbilityId abilityId;
    Data::WeaponSkinId skinId;
    Data::HeroSkinId heroSkinId;
    Data::AvatarId avatarId;
    Data::AvatarFrameDataId avatarFrameId;
    Data::WeaponClass weaponClass;
    Data::HeroEmotionId heroEmotionId;
    Data::HatId hatId;
    Data::CollectibleWeaponId collectibleWeaponId;
    Meta::ItemRarity rarity{}; // where only a rarity was given
    Meta::CompetitionType competitionType{};
    Data::VipShopId vipShopId;
    Data::RewardPassDataId rewardPassDataId;
    int rewardPassRowId = 0;
    Data::ClanShopItemDataId clanShopItemId;
    float dropChance = 0;
    bool isLeast = false; // of what will be drawn: the value may be higher
};

struct KitRewardExtensions {
    static std::vector<KitReward> Convert(const std::vector<Meta::KitReward>& rewards) {
        return {rewards.begin(), rewards.end()};
    }
};

} // namespace Game
