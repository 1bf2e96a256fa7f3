/*
 * Answers what a list of rewards holds, what of it the player could still use, and how it is
 * exported for the server. Searches by type go through Next, which moves the caller's index past
 * each hit, so repeated calls walk the list. An item can stand for another list, which makes the
 * check for uselessness and the flattening recursive; both count on lists that don't contain
 * themselves, directly or through others.
 */
#include "shop/ItemsList.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/Export.h"
#include "content/cosmetics/AvatarData.h"
#include "core/startup/LaunchParams.h"
#include "engine/reflect/Needed.h"
#include "meta/ServerConnection.h"
#include "progression/passes/PassInfo.h"
#include "social/clan/Clan.h"

#include <algorithm>

DATA_ID_SOURCE(KitItemsListId, ItemsListCollection)

namespace Game {

REFLECT(Item, Engine::NoBase, FIELD(type), FIELD(weight), FIELD(fullnessMultiplier), FIELD(fullnessPower),
        FIELD(fullnessAddition), FIELD(dividerPower), FIELD(minValue), FIELD(maxValue), FIELD(itemsList), FIELD(heroId),
        FIELD(weaponId), FIELD(collectibleWeaponId), FIELD(abilityId), FIELD(heroSkinId), FIELD(rarity),
        FIELD(weaponSkinId), FIELD(avatarId), FIELD(emotionId), FIELD(hatId), FIELD(avatarFrameId),
        FIELD(competitionType), FIELD(rewardPassId), FIELD(rewardPassRowId), FIELD(clanShopItemId))
REFLECT(ItemsList, Data::AbstractData, FIELD(resultCount, Engine::Needed), FIELD(items, Engine::Needed))
REFLECT(ItemsListCollection, Data::AbstractDataCollection)

bool Item::IsUseless() const {
    using enum Meta::KitRewardType;
    // The type decides which of the id fields counts. A type without a case, such as a currency,
    // is never useless.
    const Account& account = Account::Instance();
    switch (type) {
    case ItemsList:
        // The qualified name is needed: using enum makes plain ItemsList the enumerator here, not
        // the class.
        return Game::ItemsList::IsUseless(itemsList);
    case Weapon:
        return account.IsWeaponUseless(weaponId);
    case Ability:
        return account.IsAbilityUnlocked(abilityId);
    case Hero:
    case HeroShards:
        return account.IsHeroUseless(heroId);
    case WeaponSkinShards:
        // These shards name a rarity and no single skin, so they are useless only when all skins
        // of that rarity are.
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
    case AvatarFrameLevelup: {
        const AvatarFrameData* frame = AvatarFrameDataIdExtensions::GetData(avatarFrameId);
        // Both level and grade must be at their maximum. A frame without data counts as useful.
        return frame && account.GetAvatarFrameLevel(avatarFrameId) >= frame->maxLevel &&
               account.GetAvatarFrameGrade(avatarFrameId) >= frame->maxGrade;
    }
    case RewardPassRow: {
        const RewardPassInfo* pass = account.GetRewardPassInfo(Data::RewardPassDataId(rewardPassId));
        // A row that the player already has available brings nothing more; without a record of the
        // pass it still counts as useful.
        return pass && pass->IsRowAvailable(rewardPassRowId);
    }
    case ClanPointDoublers:
    case ClanPassPoints:
        // The order matters: the connection is asked only when there is a clan and the game runs
        // with its meta part.
        return Clan::Instance().IsEmpty() || LaunchParams::WithoutMeta() ||
               Meta::ServerConnection::Instance()->IsUseless();
    default:
        return false;
    }
}

bool Item::IsSpent() const {
    using enum Meta::KitRewardType;
    // Narrower than the currencies of GetNextCurrencyValue in one way and wider in another: Intels
    // belong here, ClanCurrency and VipCurrency don't.
    return type == SoftCurrency || type == HardCurrency || type == EventCurrency || type == Intels;
}

bool ItemsList::IsUseless() const {
    // An empty list is useless, too, because all_of holds for no elements.
    return std::ranges::all_of(items, &Item::IsUseless);
}

bool ItemsList::IsUseless(Data::KitItemsListId id) {
    const ItemsList* list = KitItemsListIdExtensions::GetData(id);
    // An id without a list isn't useless, unlike an empty list.
    return list && list->IsUseless();
}

const Item* ItemsList::Next(int& index, std::initializer_list<Meta::KitRewardType> types) const {
    // A negative index starts at 0. For hats in Hat, Weapon, Hat, index 0 gives the first and
    // becomes 1, then gives the third and becomes 3; the next call gives null and leaves it at 3.
    for (std::size_t i = static_cast<std::size_t>(std::max(index, 0)); i < items.size(); ++i)
        if (std::ranges::find(types, items[i].type) != types.end()) {
            index = static_cast<int>(i) + 1;
            return &items[i];
        }
    return nullptr;
}

// Makes a getter that reads one field of the next item of the given types. A miss gives a default
// value, so for the int getters 0 can mean a miss as well as a minValue of 0.
#define NEXT(Value, Operation, field, ...)                                                                             \
    Value ItemsList::Operation(int& index) const {                                                                     \
        using enum Meta::KitRewardType;                                                                                \
        const Item* item = Next(index, {__VA_ARGS__});                                                                 \
        return item ? item->field : Value();                                                                           \
    }
// After the field come the item types that a getter accepts. An Emotion answers to two of them: to
// the one for skins with its heroSkinId, and to its own with emotionId.
NEXT(Data::HeroId, GetNextHeroId, heroId, Hero, HeroShards)
NEXT(Data::HeroSkinId, GetNextHeroSkinId, heroSkinId, HeroSkinShards, HeroSkin, Emotion)
NEXT(Data::WeaponId, GetNextWeaponId, weaponId, Weapon)
NEXT(Data::CollectibleWeaponId, GetNextCollectibleWeaponId, collectibleWeaponId, CollectibleWeapon)
NEXT(Data::WeaponSkinId, GetNextWeaponSkinId, weaponSkinId, WeaponSkin)
NEXT(Data::AvatarId, GetNextAvatarId, avatarId, Avatar, AvatarShards)
NEXT(Data::AvatarFrameDataId, GetNextAvatarFrameDataId, avatarFrameId, AvatarFrameLevelup)
NEXT(Data::AbilityId, GetNextAbilityId, abilityId, Ability)
NEXT(Data::HeroEmotionId, GetNextHeroEmotionId, emotionId, Emotion)
NEXT(Data::HatId, GetNextHatId, hatId, Hat)
NEXT(int, GetNextClanPointsValue, minValue, ClanPoints)
NEXT(int, GetNextClanMissionProgress, minValue, ClanMissionsProgress)
#undef NEXT

std::optional<std::pair<Meta::KitRewardType, int>> ItemsList::GetNextCurrencyValue(int& index) const {
    using enum Meta::KitRewardType;
    // The amount is minValue alone; maxValue plays no part. The optional tells a miss from an
    // amount of 0.
    const Item* item = Next(index, {SoftCurrency, HardCurrency, EventCurrency, ClanCurrency, VipCurrency});
    return item ? std::optional(std::pair(item->type, item->minValue)) : std::nullopt;
}

Data::KitItemsListId ItemsList::GetNextRandomHatList(int& index) const {
    // Walks on a copy, as Next also moves past lists that turn out to hold other things. The
    // caller's index changes only on a hit.
    int next = index;
    while (const Item* item = Next(next, {Meta::KitRewardType::ItemsList})) {
        const ItemsList* list = KitItemsListIdExtensions::GetData(item->itemsList);
        // A list without items passes as well, and one with a single item of another type doesn't.
        if (list &&
            std::ranges::all_of(list->items, [](const Item& one) { return one.type == Meta::KitRewardType::Hat; })) {
            index = next;
            return item->itemsList;
        }
    }
    return {};
}

Data::WeaponId ItemsList::GetAnyWeaponId() const {
    // Starts from the front on each call, so it gives the first weapon, or a default id when there
    // is none.
    int index = 0;
    return GetNextWeaponId(index);
}

const Item* ItemsList::GetFirstItemOfRewardType(Meta::KitRewardType type) const {
    int index = 0;
    return Next(index, {type});
}

std::vector<Meta::ItemRarity> ItemsList::GetIntelData() const {
    std::vector<Meta::ItemRarity> rarities;
    // Keeps the order in which rarities first appear: for 3, 1, 3 the result is 3, 1.
    for (const Item& item : items)
        if (item.type == Meta::KitRewardType::Intels && std::ranges::find(rarities, item.rarity) == rarities.end())
            rarities.push_back(item.rarity);
    return rarities;
}

std::vector<const Item*> ItemsList::GetItemsWithoutDuplicates() const {
    using enum Meta::KitRewardType;
    const Account& account = Account::Instance();
    // A weapon is asked for being unlocked, as IsUseless puts a different question to the account
    // for it. Shards, currencies and nested lists are kept whatever the player has.
    const auto isOwned = [&account](const Item& item) {
        switch (item.type) {
        case Weapon:
            return account.IsWeaponUnlocked(item.weaponId);
        case Ability:
        case Hero:
        case WeaponSkin:
        case Avatar:
        case HeroSkin:
        case Emotion:
        case Hat:
        case CollectibleWeapon:
            return item.IsUseless();
        default:
            return false;
        }
    };
    // The pointers lead into this list's items and hold only while that vector stays unchanged.
    std::vector<const Item*> kept;
    for (const Item& item : items)
        if (!isOwned(item))
            kept.push_back(&item);
    return kept;
}

std::vector<const Item*> ItemsList::GetAllNestedItems(const std::vector<Item>& items) {
    // Nested items take the place of their list: Hat, a list of Weapon and Hero, then Ability
    // gives Hat, Weapon, Hero, Ability. An id without a list adds nothing. The pointers lead into
    // the given vector and the nested lists, so these must outlive the result.
    std::vector<const Item*> all;
    for (const Item& item : items) {
        if (item.type != Meta::KitRewardType::ItemsList) {
            all.push_back(&item);
        } else if (const ItemsList* list = KitItemsListIdExtensions::GetData(item.itemsList)) {
            const std::vector<const Item*> nested = GetAllNestedItems(list->items);
            all.insert(all.end(), nested.begin(), nested.end());
        }
    }
    return all;
}

Engine::Json Item::ExportData() const {
    using enum Meta::KitRewardType;
    Engine::Json json = Data::ExportRecord({{"type", type}, {"weight", weight}});
    // Hands the record so far back in, so that each call builds on the fields of the ones before.
    const auto add = [&json](std::initializer_list<Data::ExportedValue> values) {
        json = Data::ExportRecord(values, json);
    };
    // Writes only the fields that have a meaning for the type, so a new type with an id of its own
    // needs a case here.
    switch (type) {
    case ItemsList:
        add({{"items_list_id", itemsList}});
        break;
    case Weapon:
        add({{"weapon_id", weaponId}});
        break;
    case Ability:
        add({{"ability_id", abilityId}});
        break;
    case Hero:
    case HeroShards:
        add({{"hero_id", heroId}});
        break;
    case WeaponSkinShards:
    case AvatarShards:
    case HeroRarityShards:
        // The fullness numbers go out only for shards that are given by rarity.
        add({{"rarity", rarity},
             {"fullness_multiplier", fullnessMultiplier},
             {"fullness_power", fullnessPower},
             {"fullness_addition", fullnessAddition},
             {"divider_power", dividerPower}});
        break;
    case HeroSkinShards:
    case HeroSkin:
        add({{"hero_skin_id", heroSkinId}});
        break;
    case WeaponSkin:
        add({{"weapon_skin_id", weaponSkinId}});
        break;
    case Avatar:
        add({{"avatar_id", avatarId}});
        break;
    case Emotion:
        add({{"emotion_id", emotionId}});
        break;
    case Hat:
        add({{"hat_id", hatId}});
        break;
    case Intels:
        // Type is given a second time here, after the one that the record began with.
        add({{"type", "module_schemes"}, {"rarity", rarity}});
        break;
    case CollectibleWeapon:
        add({{"collectible_id", collectibleWeaponId}});
        break;
    case CompetitionPoints:
        add({{"competition_type", competitionType}});
        break;
    case AvatarFrameLevelup:
        add({{"avatar_frame_id", avatarFrameId}});
        break;
    case RewardPassRow:
        add({{"reward_pass_id", rewardPassId}, {"row_id", rewardPassRowId}});
        break;
    case ClanShopItem:
        add({{"clan_shop_item_id", clanShopItemId}});
        break;
    default:
        break;
    }
    // Types that come in amounts. This is apart from the switch above: WeaponSkin has both an id
    // and a range, HeroSkin only an id, SoftCurrency only a range.
    constexpr Meta::KitRewardType counted[] = {
        SoftCurrency,         HardCurrency,      WeaponSkinShards, HeroSkinShards, AvatarShards,      HeroShards,
        WeaponSkin,           HeroRarityShards,  EventCurrency,    Intels,         ClanPassPoints,    ClanPoints,
        ClanMissionsProgress, ClanPointDoublers, ClanCurrency,     VipCurrency,    CompetitionPoints,
    };
    if (std::ranges::find(counted, type) != std::end(counted))
        add({{"min_value", minValue}, {"max_value", maxValue}});
    return json;
}

Engine::Json ItemsList::ExportData() const {
    return Data::ExportRecord({{"id", id}, {"result_count", resultCount}, {"items", items}});
}

namespace {

// Built at static initialization; it ties the export of all lists to the name item_lists, and no
// other code here uses the variable.
const Data::ServerCopy listsCopy("item_lists", Data::ExportSorted<ItemsListCollection, ItemsList>);

} // namespace

} // namespace Game
