#pragma once

#include "config/model/AbstractDataCollection.h"
#include "meta/messages/Rewards.h"

#include <initializer_list>
#include <optional>
#include <utility>
#include <vector>

namespace Engine {
class Json;
}

namespace Game {

// One thing that a loot list can give.
class Item {
public:
    REFLECTED_RECORD(Item)

    // It would give the player nothing.
    bool IsUseless() const;
    // Nobody has all of it, so whoever has the rest of a list gets more of it instead.
    bool IsSpent() const;
    Engine::Json ExportData() const;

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
    Data::WeaponId weaponId; // of a finish, the one that it comes with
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

    // What the list gives, one after the other: each looks from the index on and moves it behind what it found. Without
    // anything left they give 0, or none, and leave the index. Lists inside the list don't count.
    Data::HeroId GetNextHeroId(int& index) const;
    Data::HeroSkinId GetNextHeroSkinId(int& index) const;
    Data::WeaponId GetNextWeaponId(int& index) const;
    Data::CollectibleWeaponId GetNextCollectibleWeaponId(int& index) const;
    Data::WeaponSkinId GetNextWeaponSkinId(int& index) const;
    Data::AvatarId GetNextAvatarId(int& index) const;
    Data::AvatarFrameDataId GetNextAvatarFrameDataId(int& index) const;
    Data::AbilityId GetNextAbilityId(int& index) const;
    Data::HeroEmotionId GetNextHeroEmotionId(int& index) const;
    Data::HatId GetNextHatId(int& index) const;
    std::optional<std::pair<Meta::KitRewardType, int>> GetNextCurrencyValue(int& index) const;
    int GetNextClanPointsValue(int& index) const;
    int GetNextClanMissionProgress(int& index) const;
    // A list inside the list that holds nothing but hats.
    Data::KitItemsListId GetNextRandomHatList(int& index) const;

    Data::WeaponId GetAnyWeaponId() const;
    // From the index on.
    Data::WeaponSkinId GetWeaponSkinId(int index) const { return GetNextWeaponSkinId(index); }
    // Null when there is none.
    const Item* GetFirstItemOfRewardType(Meta::KitRewardType type) const;
    // The rarities of its intel, each once.
    std::vector<Meta::ItemRarity> GetIntelData() const;
    // Without what the player already owns.
    std::vector<const Item*> GetItemsWithoutDuplicates() const;
    // With what the lists inside the list hold in their place.
    static std::vector<const Item*> GetAllNestedItems(const std::vector<Item>& items);
    Engine::Json ExportData() const;

    static constexpr int mostResults = 100; // more than anybody looks at

    int resultCount = 0; // of one draw
    std::vector<Item> items;

private:
    const Item* Next(int& index, std::initializer_list<Meta::KitRewardType> types) const;
};

class ItemsListCollection : public Data::DataCollection<ItemsListCollection> {
    REFLECTED(ItemsListCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<ItemsList*>& GetItems() const { return GetItems<ItemsList>(); }
};

} // namespace Game
