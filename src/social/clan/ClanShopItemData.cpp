/*
 * Turns a clan shop record, which has an id field for each kind of goods but the tag, into what
 * other code works with: the record behind it, a name key, a reward and a plain number for
 * comparing. The type decides which id field counts, so a new type needs its own case in the
 * switches here. A content check goes over the whole collection and compares items through that
 * number. The elite shop asks the schedule for the instance that is running and looks its items up
 * in the same collection.
 */
#include "social/clan/ClanShopItemData.h"

#include "account/KitReward.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/cosmetics/AvatarData.h"
#include "content/cosmetics/HatData.h"
#include "content/weapons/WeaponLooks.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"
#include "progression/schedule/ScheduleConfig.h"
#include "social/clan/ClanLooks.h"

#include <algorithm>

DATA_ID_SOURCE(ClanShopItemDataId, ClanShopItemDataCollection)
DATA_ID_SOURCE(EliteClanShopId, EliteClanShopDataCollection)

namespace Game {

REFLECT(ClanShopItemData, Data::AbstractData, FIELD(type), FIELD(avatarId), FIELD(clanFlagId), FIELD(clanIconId),
        FIELD(weaponClass), FIELD(weaponSkinId), FIELD(hatId, Engine::NoPatch), FIELD(basePrice))
REFLECT(ClanShopItemDataCollection, Data::AbstractDataCollection)
REFLECT(EliteClanShop, Data::AbstractData, FIELD(clanShopItemIds, Engine::Needed))
REFLECT(EliteClanShopDataCollection, Data::AbstractDataCollection)

namespace {

// The class counts for weapon skins: skin 7 for two classes makes two different items. Other types
// ignore the class. Ids are compared only within one type, so avatar 7 and hat 7 don't clash.
bool GiveTheSame(const ClanShopItemData& a, const ClanShopItemData& b) {
    return a.type == b.type && a.GetNormalizedId() == b.GetNormalizedId() &&
           (a.type != ClanShopItemData::Type::WeaponSkin || a.weaponClass == b.weaponClass);
}

// Ends at the first item with a fault, whose message is the one that stays. An item that passes
// all tests reaches the continue and so skips the return false.
const Data::ContentCheck itemsCheck(+[](const ClanShopItemDataCollection& shop, std::string& message) {
    const std::vector<ClanShopItemData*>& items = shop.GetItems();
    for (const ClanShopItemData* item : items) {
        const bool isTag = item->type == ClanShopItemData::Type::ClanTag;
        const bool lacksClass = item->type == ClanShopItemData::Type::WeaponSkin && !item->weaponClass.IsValidValue();
        // The count includes the item itself, so 1 is normal and 2 means a duplicate. Tags are
        // left out of both later tests because their number is 0 by design.
        if (item->basePrice <= 0)
            message = Engine::Format("item {0} needs a price", item->id);
        else if (!isTag && (item->GetNormalizedId() == 0 || lacksClass))
            message = Engine::Format("item {0} gives nothing", item->id);
        else if (!isTag && std::ranges::count_if(items, [&](auto* other) { return GiveTheSame(*item, *other); }) > 1)
            message = Engine::Format("another item gives the same as item {0}", item->id);
        else
            continue;
        return false;
    }
    return true;
});

} // namespace

const Data::AbstractData* ClanShopItemData::Thing() const {
    switch (type) {
    case Type::Avatar:
        return AvatarIdExtensions::GetData(avatarId);
    case Type::ClanFlag:
        return ClanFlagIdExtensions::GetData(clanFlagId);
    case Type::ClanIcon:
        return ClanIconIdExtensions::GetData(clanIconId);
    case Type::WeaponSkin:
        return WeaponSkinIdExtensions::GetData(weaponSkinId);
    case Type::Hat:
        return HatIdExtensions::GetData(hatId);
    case Type::ClanTag:
        break;
    }
    return nullptr;
}

std::string_view ClanShopItemData::NameKey() const {
    switch (type) {
    case Type::Avatar:
        return "kitreward_avatar";
    case Type::ClanFlag:
        return "clan_settings_flag";
    case Type::ClanIcon:
        return "clan_settings_icon";
    case Type::WeaponSkin:
        // Skins and hats are called by their own record's name. Without the record the break leads
        // to the empty key at the end.
        if (const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(weaponSkinId))
            return skin->name;
        break;
    case Type::Hat:
        if (const HatData* hat = HatIdExtensions::GetData(hatId))
            return hat->name;
        break;
    case Type::ClanTag:
        return "clan_settings_tag";
    }
    return {};
}

KitReward ClanShopItemData::Reward() const {
    KitReward reward;
    // Flags, icons and tags go as ClanShopItem. Their own ids aren't copied, so clanShopItemId is
    // what says which item it is.
    reward.type = type == Type::Avatar       ? Meta::KitRewardType::Avatar
                  : type == Type::WeaponSkin ? Meta::KitRewardType::WeaponSkin
                  : type == Type::Hat        ? Meta::KitRewardType::Hat
                                             : Meta::KitRewardType::ClanShopItem;
    // The ids are copied whatever the type is, so a reader has to go by the reward's type and not
    // by which id is set.
    reward.avatarId = avatarId;
    reward.skinId = weaponSkinId;
    reward.weaponClass = weaponClass;
    reward.hatId = hatId;
    reward.clanShopItemId = ClanShopItemDataId();
    return reward;
}

int ClanShopItemData::GetNormalizedId() const {
    switch (type) {
    case Type::Avatar:
        return avatarId.Value();
    case Type::ClanFlag:
        return clanFlagId.Value();
    case Type::ClanIcon:
        return clanIconId.Value();
    case Type::WeaponSkin:
        return weaponSkinId.Value();
    case Type::Hat:
        return hatId.Value();
    default:
        return 0;
    }
}

EliteClanShop* EliteClanShop::CurrentInstance() {
    return ScheduleConfig::Instance().GetCurrentInstance<EliteClanShop>();
}

std::int32_t EliteClanShop::CurrentEndTimestamp() {
    return ScheduleConfig::Instance().GetCurrentTimeBounds<EliteClanShop>().endTimestamp;
}

std::vector<ClanShopItemData*> EliteClanShop::ClanShopItems() const {
    std::vector<ClanShopItemData*> items;
    // Nulls keep their place, so the result is as long as clanShopItemIds and entry 2 belongs to
    // id 2 of that list.
    for (const Data::ClanShopItemDataId itemId : clanShopItemIds)
        items.push_back(ClanShopItemDataCollection::Instance().GetItem(itemId));
    return items;
}

} // namespace Game
