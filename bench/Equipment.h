#pragma once

#include "content/abilities/AbilityData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"

#include <algorithm>
#include <string>
#include <vector>

inline std::string NameOf(const Game::WeaponData& weapon) {
    return Game::TextsManager::GetText(weapon.firstName);
}
inline std::string NameOf(const Game::AbilityData& ability) {
    return Game::TextsManager::GetText(ability.name);
}

// What heroes bring along: all of it, or what has one of the words in its name. Belongs to the world it was made in.
struct Equipment {
    Equipment(int count, char** words) {
        const auto isAskedFor = [&](const std::string& name) {
            return count == 1 || std::any_of(words + 1, words + count,
                                             [&](const char* word) { return name.find(word) != name.npos; });
        };
        for (const Game::WeaponData* weapon : Game::WeaponsDataCollection::Instance().GetItems())
            if (!weapon->upgrades.empty() && isAskedFor(NameOf(*weapon)))
                weapons.push_back(weapon);
        for (const Game::AbilityData* ability : Game::AbilitiesDataCollection::Instance().GetItems())
            if (ability->asset && isAskedFor(NameOf(*ability)))
                abilities.push_back(ability);
    }

    std::vector<const Game::WeaponData*> weapons;
    std::vector<const Game::AbilityData*> abilities;
};
