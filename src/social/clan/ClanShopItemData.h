#pragma once

#include "config/model/AbstractDataCollection.h"
#include "progression/schedule/Schedule.h"

#include <string_view>

namespace Game {

class KitReward;

// What a clan can buy for its members.
class ClanShopItemData : public Data::AbstractData {
    REFLECTED(ClanShopItemData)

public:
    enum class Type : std::uint8_t { Avatar = 0, ClanFlag = 1, ClanIcon = 2, WeaponSkin = 3, Hat = 4, ClanTag = 5 };

    Data::ClanShopItemDataId ClanShopItemDataId() const { return Data::ClanShopItemDataId(id); }
    // The id of what it gives; 0 for a tag.
    int GetNormalizedId() const;
    // The record of what it gives. Null for a tag, and where newer configuration has removed it.
    const Data::AbstractData* Thing() const;
    // The key of what players call it.
    std::string_view NameKey() const;
    KitReward Reward() const;

    Type type = Type::Avatar;
    Data::AvatarId avatarId;
    Data::ClanFlagId clanFlagId;
    Data::ClanIconId clanIconId;
    Data::WeaponClass weaponClass;
    Data::WeaponSkinId weaponSkinId;
    Data::HatId hatId;
    int basePrice = 0; // in the clan's currency
};

class ClanShopItemDataCollection : public Data::DataCollection<ClanShopItemDataCollection> {
    REFLECTED(ClanShopItemDataCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<ClanShopItemData*>& GetItems() const { return GetItems<ClanShopItemData>(); }
    ClanShopItemData* GetItem(int id) const { return AbstractDataCollection::GetItem<ClanShopItemData>(id); }
    ClanShopItemData* GetItem(Data::ClanShopItemDataId id) const { return GetItem(id.Value()); }
};

// Items that are sold beside the clan's own offer while the schedule says so.
class EliteClanShop : public Data::AbstractData, public ISchedulable {
    REFLECTED(EliteClanShop)

public:
    // Null when none is open.
    static EliteClanShop* CurrentInstance();
    static std::int32_t CurrentEndTimestamp();

    Data::EliteClanShopId EliteClanShopId() const { return Data::EliteClanShopId(id); }
    bool IsValid() const { return EliteClanShopId().IsValidValue(); }
    // In the order of their ids; null for an id without a record.
    std::vector<ClanShopItemData*> ClanShopItems() const;

    std::vector<Data::ClanShopItemDataId> clanShopItemIds;
};

class EliteClanShopDataCollection : public Data::DataCollection<EliteClanShopDataCollection> {
    REFLECTED(EliteClanShopDataCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<EliteClanShop*>& GetItems() const { return GetItems<EliteClanShop>(); }
    EliteClanShop* GetItem(Data::EliteClanShopId id) const {
        return AbstractDataCollection::GetItem<EliteClanShop>(id.Value());
    }
};

} // namespace Game
