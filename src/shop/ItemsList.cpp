#include "shop/ItemsList.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"

#include <algorithm>

namespace Game {

REFLECT(Item, Engine::NoBase, FIELD(type), FIELD(weight), FIELD(fullnessMultiplier), FIELD(fullnessPower),
        FIELD(fullnessAddition), FIELD(dividerPower), FIELD(minValue), FIELD(maxValue), FIELD(itemsList), FIELD(heroId),
        FIELD(weaponId), FIELD(collectibleWeaponId), FIELD(abilityId), FIELD(heroSkinId), FIELD(rarity),
        FIELD(weaponSkinId), FIELD(avatarId), FIELD(emotionId), FIELD(hatId), FIELD(avatarFrameId),
        FIELD(competitionType), FIELD(rewardPassId), FIELD(rewardPassRowId), FIELD(clanShopItemId))
REFLECT(ItemsList, Data::AbstractData, FIELD(resultCount), FIELD(items))
REFLECT(ItemsListCollection, Data::AbstractDataCollection)

bool Item::IsUseless() const {
    using enum Meta::KitRewardType;
    const Account& account = Account::Instance();
    switch (type) {
    case ItemsList:
        return Game::ItemsList::IsUseless(itemsList);
    case Weapon:
        return account.IsWeaponUseless(weaponId);
    case Ability:
        return account.IsAbilityUnlocked(abilityId);
    case Hero:
    case HeroShards:
        return account.IsHeroUseless(heroId);
    case WeaponSkinShards:
        return account.AreAllWeaponSkinsUseless(rarity);
    case HeroSkinShards:
    case HeroSkin:
        return account.IsHeroSkinUseless(heroSkinId);
    case AvatarShards:
        return account.AreAllAvatarsUseless(rarity);
    case WeaponSkin:
        return account.IsWeaponSkinUseless(weaponSkinId);
    case Avatar:
        return account.IsAvatarUseless(avatarId);
    case HeroRarityShards:
        return account.AreAllHeroesUseless(rarity);
    case Emotion:
        return account.IsHeroEmotionUnlocked(emotionId);
    case Hat:
        return account.IsHatUnlocked(hatId);
    case CollectibleWeapon:
        return account.IsCollectibleWeaponUnlocked(collectibleWeaponId);
    default:
        return false;
    }
}

bool ItemsList::IsUseless() const {
    return std::ranges::all_of(items, &Item::IsUseless);
}

bool ItemsList::IsUseless(Data::KitItemsListId id) {
    const ItemsList* list = KitItemsListIdExtensions::GetData(id);
    return list && list->IsUseless();
}

namespace {

const Data::ContentCheck nesting(+[](const ItemsList& list, std::string& message) {
    message = "a list must not hold itself";
    return std::ranges::none_of(list.items, [&](const Item& item) {
        return item.type == Meta::KitRewardType::ItemsList && item.itemsList.Value() == list.id;
    });
});

} // namespace

} // namespace Game
