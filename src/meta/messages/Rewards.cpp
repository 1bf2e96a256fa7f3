/*
 * Registers the field tables of rewards and of the configuration patch. KitReward works as a
 * tagged record: type decides which of its many members are part of the message, and the rest are
 * left out. A RouletteResult lists its rewards when its state is Success. A new reward type has to
 * be added to the condition of each member it uses, or that member won't be carried.
 */
#include "meta/messages/Rewards.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// KitReward lists amount three times, with the default width, TwoBytes and OneByte. The three
// conditions share no type, so at most one entry applies. Position matters as well as width: for
// VipCurrency the amount comes before vipShopId, but for Intels it follows rarity in two bytes.
// WeaponSkin has weaponSkinId and then a one-byte amount, at most 255, while WeaponSkinShards has
// weaponSkinId, weaponClass and shards and no amount.
REFLECT(DataPatch, Engine::NoBase, FIELD(sha1), FIELD(data, LongCount))
REFLECT(
    KitReward, Engine::NoBase, FIELD(causeType), FIELD(type),
    FIELD(amount, WHEN(self.type == KitRewardType::SoftCurrency || self.type == KitRewardType::HardCurrency ||
                       self.type == KitRewardType::EventCurrency || self.type == KitRewardType::ClanPassPoints ||
                       self.type == KitRewardType::ClanPoints || self.type == KitRewardType::ClanCurrency ||
                       self.type == KitRewardType::CompetitionPoints || self.type == KitRewardType::VipCurrency)),
    FIELD(weaponId, WHEN(self.type == KitRewardType::Weapon)),
    FIELD(abilityId, WHEN(self.type == KitRewardType::Ability)),
    FIELD(heroId, WHEN(self.type == KitRewardType::Hero || self.type == KitRewardType::HeroShards)),
    FIELD(weaponSkinId, WHEN(self.type == KitRewardType::WeaponSkinShards || self.type == KitRewardType::WeaponSkin)),
    FIELD(weaponClass, WHEN(self.type == KitRewardType::WeaponSkinShards)),
    FIELD(heroSkinId, WHEN(self.type == KitRewardType::HeroSkinShards || self.type == KitRewardType::HeroSkin)),
    FIELD(avatarId, WHEN(self.type == KitRewardType::AvatarShards || self.type == KitRewardType::Avatar)),
    FIELD(shards, WHEN(self.type == KitRewardType::WeaponSkinShards || self.type == KitRewardType::HeroSkinShards ||
                       self.type == KitRewardType::AvatarShards)),
    FIELD(heroShards, WHEN(self.type == KitRewardType::HeroShards)),
    FIELD(emotionId, WHEN(self.type == KitRewardType::Emotion)), FIELD(hatId, WHEN(self.type == KitRewardType::Hat)),
    FIELD(moduleId, WHEN(self.type == KitRewardType::Module)), FIELD(rarity, WHEN(self.type == KitRewardType::Intels)),
    FIELD(amount, TwoBytes | WHEN(self.type == KitRewardType::ClanMissionsProgress ||
                                  self.type == KitRewardType::ClanPointDoublers || self.type == KitRewardType::Intels)),
    FIELD(amount, OneByte | WHEN(self.type == KitRewardType::WeaponSkin)),
    FIELD(collectibleId, WHEN(self.type == KitRewardType::CollectibleWeapon)),
    FIELD(competitionType, WHEN(self.type == KitRewardType::CompetitionPoints)),
    FIELD(avatarFrameId, WHEN(self.type == KitRewardType::AvatarFrameLevelup)),
    FIELD(vipShopId, WHEN(self.type == KitRewardType::VipCurrency)),
    FIELD(rewardPassRowId, WHEN(self.type == KitRewardType::RewardPassRow)),
    FIELD(rewardPassId, WHEN(self.type == KitRewardType::RewardPassRow)),
    FIELD(clanShopItemId, WHEN(self.type == KitRewardType::ClanShopItem)))
REFLECT(RouletteResult, Engine::NoBase, FIELD(state), FIELD(chance), FIELD(chanceDelta), FIELD(premiumChanceDelta),
        FIELD(energy), FIELD(energyRecoveryTimeout), FIELD(rewards, WHEN(self.state == State::Success)))
REFLECT(PatchReward, Engine::NoBase, FIELD(patchId), FIELD(amount))
REFLECT(CompetitionReward, Engine::NoBase, FIELD(competitionId), FIELD(matchReward), FIELD(positionReward))

} // namespace Meta
