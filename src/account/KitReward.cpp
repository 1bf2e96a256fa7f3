/*
 * Turns a reward message into a plain record that the game can keep and show. The constructor
 * copies the ids and reduces the message's several counts to one value, chosen by the reward type.
 * After that the record no longer needs the message: HasRarity and Rarity work from the copied
 * type and ids and look up the rarity in the content data.
 */
#include "account/KitReward.h"

#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/text/StringUtils.h"

namespace Game {

namespace {

// What counts, by its type.
int ValueOf(const Meta::KitReward& reward) {
    using enum Meta::KitRewardType;
    // Weapon skin, hero skin and avatar shards share one count and hero shards have their own;
    // other types, HeroRarityShards among them, use amount. An AvatarShards reward with shards 20
    // and amount 1 gives 20.
    switch (reward.type) {
    case WeaponSkinShards:
    case HeroSkinShards:
    case AvatarShards:
        return reward.shards;
    case HeroShards:
        return reward.heroShards;
    default:
        return static_cast<int>(reward.amount);
    }
}

template <class Data>
Meta::ItemRarity RarityOf(const Data* data) {
    // An id that the content data doesn't know ends up here as null and counts as Common.
    return data ? data->rarity : Meta::ItemRarity::Common;
}

} // namespace

// The fields cause, dropChance and isLeast aren't in this list: they keep their defaults until
// someone sets them.
KitReward::KitReward(const Meta::KitReward& reward)
    : causeType(reward.causeType), type(reward.type), value(ValueOf(reward)), heroId(reward.heroId),
      weaponId(reward.weaponId), abilityId(reward.abilityId), skinId(reward.weaponSkinId),
      heroSkinId(reward.heroSkinId), avatarId(reward.avatarId), avatarFrameId(reward.avatarFrameId),
      weaponClass(reward.weaponClass), heroEmotionId(reward.emotionId), hatId(reward.hatId),
      collectibleWeaponId(reward.collectibleId), rarity(reward.rarity), competitionType(reward.competitionType),
      vipShopId(reward.vipShopId), rewardPassDataId(reward.rewardPassId), rewardPassRowId(reward.rewardPassRowId),
      clanShopItemId(reward.clanShopItemId) {}

bool KitReward::HasRarity() const {
    using enum Meta::KitRewardType;
    // These are the types for which Rarity has a case of its own. A type added to one of the two
    // must be added to the other, or its rarity is either not announced or told as Common.
    return type == WeaponSkinShards || type == AvatarShards || type == HeroRarityShards || type == Intels;
}

Meta::ItemRarity KitReward::Rarity() const {
    using enum Meta::KitRewardType;
    switch (type) {
    case WeaponSkinShards:
        // Shards may be for one known skin or for a rarity alone. With a valid skin id the content
        // data decides; without one, the rarity from the message does.
        return skinId.IsValidValue() ? RarityOf(WeaponSkinIdExtensions::GetData(skinId)) : rarity;
    case AvatarShards:
        return RarityOf(AvatarIdExtensions::GetData(avatarId));
    case HeroRarityShards:
        return RarityOf(HeroIdExtensions::GetData(heroId));
    case Intels:
        return rarity;
    default:
        return Meta::ItemRarity::Common;
    }
}

std::string KitReward::ToString() const {
    // The rarity written here is the field from the message, not the result of Rarity().
    return Engine::Format("KitRewardType: {0}, heroId: {1}, heroSkinId: {2}, , ", Engine::EnumName(type),
                          heroId.Value(), heroSkinId.Value()) +
           Engine::Format("weaponClass: {0}, weaponId: {1}, weaponSkinId: {2}, abilityId: {3}, avatarId: {4}, ",
                          weaponClass.Value(), weaponId.Value(), skinId.Value(), abilityId.Value(), avatarId.Value()) +
           Engine::Format("heroEmotionId: {0}, hatId: {1}, intelRarity: {2}competitionType: {3}", heroEmotionId.Value(),
                          hatId.Value(), Engine::EnumName(rarity),
                          Utils::StringUtils::ToUnderscoreCase(competitionType));
}

} // namespace Game
