#pragma once

#include "servers/meta/operations/Goods.h"

#include <optional>
#include <vector>

namespace Game {
class BonusProduct;
class SalePass;
class StarterKit;
} // namespace Game

// What the shop has for a player, by what he has bought and owns.
namespace Goods {

Meta::Account::ProductPlacement& Bought(ServedPlayer& player, Data::PPID id);

// What a shop gives once to who has reached enough; false when he hasn't, or has had it.
bool TakeOnce(ServedPlayer& player, const Game::SalePass& pass);
bool TakeOnce(ServedPlayer& player, const Game::BonusProduct& bonus);

// What he may choose of each kind, as he lacks it; none of a kind that isn't part of the kit.
struct KitChoices {
    std::optional<std::vector<Data::HeroId>> heroes;
    std::optional<std::vector<Data::WeaponId>> weapons;
    std::optional<std::vector<Data::WeaponSkinId>> weaponSkins;
    std::optional<std::vector<Data::AvatarId>> avatars;
};
KitChoices ChoicesOf(ServedPlayer& player, const Game::StarterKit& kit);

} // namespace Goods
