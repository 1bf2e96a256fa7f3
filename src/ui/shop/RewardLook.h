#pragma once

#include "account/KitReward.h"
#include "engine/assets/AssetReference.h"
#include "engine/math/Color.h"

namespace Engine {
class Sprite;
}

namespace Game {
class Reward;
}

namespace Game::UI {

struct KitOpeningVisual;

// How cards show one thing that the player gets.
struct RewardLook {
    static RewardLook Of(const KitReward& reward);
    // The name, and what a skin is for.
    std::string FullName() const;
    // Else a KitContentView may draw it.
    bool HasPicture() const { return icon || picture.RuntimeKeyIsValid(); }

    std::string name;
    std::string value;             // how much of it; empty for a single thing
    Data::WeaponClass weaponClass; // that a skin is for, if not for all
    std::string weapons;           // the same as a text, else that it is a skin
    Meta::ItemRarity rarity{};     // Common where rarities don't matter
    Engine::Color color = Engine::Color::White();
    Engine::AssetReference picture; // of the two one, or none
    Engine::Sprite* icon = nullptr;
    Engine::Color iconColor = Engine::Color::White();
    Data::ClanFlagId clanFlag; // whose picture it is, to carry the clan's tag
};

// A plus behind its number, before the sign of what it is.
std::string OrMore(std::string amount);

// What a reward says of itself, perhaps with a number in it; empty where the name of its first thing does.
std::string DescriptionOf(const Reward& reward, const std::string& injected = {});

// The picture of a kit or a reward: that of the first element which has one.
Engine::AssetReference PictureOf(Data::KitBundleViewTemplateId id);

// Of the first thing in a list.
Engine::AssetReference PictureOf(Data::KitItemsListId id);

// Onto the pile of its like, or a new one.
void AddToPile(std::vector<KitReward>& piles, const KitReward& reward);

// As one would count what lies there: alike things in one pile, in the order of the interface.
std::vector<KitReward> GetCombinedRewards(const std::vector<KitReward>& rewards);

} // namespace Game::UI
