#pragma once

#include "config/model/AbstractDataCollection.h"
#include "meta/messages/Rewards.h"

namespace Game {

// One thing that a loot list can give.
class Item {
public:
    REFLECTED_RECORD(Item)

    // It would give the player nothing.
    bool IsUseless() const;

    Meta::KitRewardType type{};
    float weight = 0; // among the items of its list
    // How likely shards of a rarity go to which item; the server draws.
    float fullnessMultiplier = 0;
    float fullnessPower = 0;
    float fullnessAddition = 0;
    float dividerPower = 1.5f;
    int minValue = 0;
    int maxValue = 0;
    Data::KitItemsListId itemsList; // a list inside the list
    Data::HeroId heroId;
    Data::WeaponId weaponId;
    Data::CollectibleWeaponId collectibleWeaponId;
    Data::AbilityId abilityId;
    Data::HeroSkinId heroSkinId;
    Meta::ItemRarity rarity{};
    Data::WeaponSkinId weaponSkinId;
    Data::AvatarId avatarId;
    Data::HeroEmotionId emotionId;
    Data::HatId hatId;
    Data::AvatarFrameDataId avatarFrameId;
    Meta::CompetitionType competitionType{};
    int rewardPassId = 0;
    int rewardPassRowId = 0;
    Data::ClanShopItemDataId clanShopItemId;
};

// What a kit, a reward or a pass can give.
class ItemsList : public Data::AbstractData {
    REFLECTED(ItemsList)

public:
    // Nothing in it would give the player anything.
    bool IsUseless() const;
    // False for an unknown list.
    static bool IsUseless(Data::KitItemsListId id);

    int resultCount = 0; // of one draw
    std::vector<Item> items;
};

class ItemsListCollection : public Data::DataCollection<ItemsListCollection> {
    REFLECTED(ItemsListCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<ItemsList*>& GetItems() const { return GetItems<ItemsList>(); }
};

} // namespace Game
