#pragma once

#include "account/KitReward.h"
#include "shop/ItemsList.h"

namespace Game {

struct ItemsListExtensions {
    // One line of text; empty, with a line in the log, for what has no text.
    static std::string GetDescription(const Item& item);
    // Of its first item. A crate inside has no text of its own.
    static std::string GetDescription(const ItemsList* list);
    // By the text of its own, but blueprints always with their rarity and number. Without a text it is described.
    static std::string GetName(std::string_view key, const ItemsList* list);
    // How much comes, where that is a single thing which is counted; else empty.
    static std::string GetAmount(const ItemsList* list);
    // Who has some of it already gets as many things as everybody: more of its money or plans.
    static bool GivesMoreOfTheRest(const ItemsList* list);
    // Shards of some hero of a rarity. Empty where such are never given.
    static std::string_view GetHeroShardsLocalizationKeyByRarity(Meta::ItemRarity rarity);
    // What takes the place of something that somebody has, where a reward names nothing else. Null where nothing does.
    static const ItemsList* InsteadOfWhatHeHas();
};

// A part of the loadout, or what raises one: online everybody has the same, so it counts against bots.
bool IsGear(Meta::KitRewardType type);
// A question before such a thing is bought, which adds that.
std::string AskForGear(const std::string& question);

struct ItemConvertor {
    // As if it had just been given.
    static KitReward ConvertItemToKitReward(const Item& item);
    // As a list would have it.
    static Item ConvertKitRewardToItem(const KitReward& reward);
};

} // namespace Game
