#pragma once

#include "battle_net/WireRecord.h"
#include "config/ids/Ids.h"

#include <algorithm>
#include <string>
#include <vector>

namespace Engine {
class Json;
}

namespace Game {

class CharacterInputSequence;
class PickableItem;

// What one character comes into the battle with.
struct CharacterSpawnData : Vexnet::WireRecord<CharacterSpawnData> {
    REFLECTED_RECORD(CharacterSpawnData)

    struct Weapon : Vexnet::WireRecord<Weapon> {
        REFLECTED_RECORD(Weapon)

        void Fields(Vexnet::Wire& wire);
        bool NotNone() const;
        int GetGearScore() const;
        Engine::Json ExportData() const;
        // Authoring checks.
        static bool ValidateWeaponId(Data::WeaponId id);
        bool ValidateLevel(std::string& message) const;
        bool operator==(const Weapon&) const = default;

        Data::WeaponId id;
        int level = 0;
        Data::WeaponSkinId skinId;
        Data::CollectibleWeaponId collectibleWeaponId;
        std::vector<Data::ModuleId> modulesIds; // at most 7
    };

    struct Hero : Vexnet::WireRecord<Hero> {
        REFLECTED_RECORD(Hero)

        void Fields(Vexnet::Wire& wire);
        bool NotNone() const { return id.IsValidValue(); }
        Engine::Json ExportData() const;
        // Authoring checks.
        bool ValidateLevel(std::string& message) const;
        bool ValidateSkinId() const;
        bool operator==(const Hero&) const = default;

        Data::HeroId id;
        int level = 0;
        std::vector<int> talents; // the chosen one of each node; at most 63
        Data::HeroSkinId skinId;
        Data::HatId hatId;
    };

    struct Ability : Vexnet::WireRecord<Ability> {
        REFLECTED_RECORD(Ability)

        struct Upgrade {
            REFLECTED_RECORD(Upgrade)
            bool operator==(const Upgrade&) const = default;

            int id = 0;
            int level = 0; // from 1
            Data::AbilityId parentId;
        };

        void Fields(Vexnet::Wire& wire);
        bool NotNone() const { return id.IsValidValue(); }
        Engine::Json ExportData() const;
        bool operator==(const Ability&) const = default;

        Data::AbilityId id;
        std::vector<Upgrade> upgrades;
    };

    // Players count levels from 1. What is made for a battle counts them from 0.
    static int LevelInBattle(int level) { return std::max(0, level - 1); }

    // What the character can do; the rest is not sent.
    void Fields(Vexnet::Wire& wire);

    std::string customName; // none: the loadout's
    Weapon primaryWeapon;
    Weapon secondaryWeapon;
    Hero hero;
    Ability firstAbility;
    Ability secondAbility;
    std::vector<PickableItem*> items;
    CharacterInputSequence* inputSequence = nullptr;
    bool overrideInputSequence = false; // record into the sequence instead of replaying it
    int inputDelayMs = 0;
};

} // namespace Game
