/*
 * Registers the fields of the requests that buy, unlock, equip and convert loadout items. Only
 * requests and the nested Intels record appear, because the responses are aliases of shared forms.
 * Ids that may be empty are marked MayBeNone: the weapon skin, the hat to wear and the
 * collectible, but not the hero or weapon they are put on.
 */
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// Price is conditional in the hero shard, emotion and hat purchases, where Currency::None leaves
// it out: a price of 500 set with None is not sent, whereas with another currency it is. Entries
// with a priceType and the intel purchases list price unconditionally. Where there is a condition,
// currency stands before price because the condition reads it.
REFLECT(BuyItemLevelRequest, AbstractRequest, FIELD(itemType), FIELD(itemId), FIELD(level), FIELD(priceType),
        FIELD(price))
REFLECT(ChangeHeroSkinRequest, AbstractRequest, FIELD(skinId), FIELD(heroId))
REFLECT(ChangeAvatarRequest, AbstractRequest, FIELD(avatarId))
REFLECT(UnlockShardedItemLevelRequest, AbstractRequest, FIELD(itemType), FIELD(itemId), FIELD(level),
        FIELD(requiredShards))
REFLECT(UpdatePresetsRequest, AbstractRequest, FIELD(activePreset), FIELD(presets))
REFLECT(ChangeWeaponSkinRequest, AbstractRequest, FIELD(weaponId), FIELD(skinId, MayBeNone))
REFLECT(BuyAbilityRequest, AbstractRequest, FIELD(abilityId), FIELD(priceType), FIELD(price))
REFLECT(UpgradeAbilityRequest, AbstractRequest, FIELD(abilityId), FIELD(upgradeId), FIELD(level), FIELD(priceType),
        FIELD(price))
REFLECT(BuyHeroShardsRequest, AbstractRequest, FIELD(heroId), FIELD(modifierId), FIELD(amount), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(BuyEmotionRequest, AbstractRequest, FIELD(emotionId), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(EquipEmotionRequest, AbstractRequest, FIELD(emotionPosition), FIELD(emotionId))
REFLECT(BuyHatRequest, AbstractRequest, FIELD(hatId), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(ChangeHatRequest, AbstractRequest, FIELD(heroId), FIELD(hatId, MayBeNone))
REFLECT(MountModuleRequest, AbstractRequest, FIELD(moduleId), FIELD(weaponId))
REFLECT(UnmountModuleRequest, AbstractRequest, FIELD(moduleId))
REFLECT(BuyModuleForIntelRequest, AbstractRequest, FIELD(moduleId), FIELD(price))
REFLECT(BuyIntelsRequest, AbstractRequest, FIELD(rarity), FIELD(amount), FIELD(currency), FIELD(price))
REFLECT(ChangeCollectibleWeaponRequest, AbstractRequest, FIELD(weaponId), FIELD(collectibleId, MayBeNone))
REFLECT(BuyTalentNodeForIntelRequest, AbstractRequest, FIELD(heroId), FIELD(nodeIndex), FIELD(rarity), FIELD(price))
REFLECT(ChangeTalentsRequest, AbstractRequest, FIELD(heroId), FIELD(talents))
REFLECT(ConvertIntelsRequest::Intels, Engine::NoBase, FIELD(rarity), FIELD(amount))
REFLECT(ConvertIntelsRequest, AbstractRequest, FIELD(desiredIntels), FIELD(intelsToSpent), FIELD(softCurrencyToSpent))

} // namespace Meta
