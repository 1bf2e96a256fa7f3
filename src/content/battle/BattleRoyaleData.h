#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/loadout/CharacterSpawnData.h"
#include "meta/ItemRarity.h"
#include "progression/schedule/Schedule.h"

namespace Engine {
class SceneObject;
}

namespace Game {

class Perk;

// All that varies between seasons of the battle royale.
class BattleRoyaleData : public Data::AbstractData, public ISchedulable {
    REFLECTED(BattleRoyaleData)

public:
    // How often a weapon can be reloaded.
    struct WeaponUsageSettings {
        REFLECTED_RECORD(WeaponUsageSettings)

        Data::WeaponId weaponId;
        int startReloads = 1;
        int maxReloads = 5;
    };
    // The zone shrinks to its next size, and hurts whoever stays outside, by a share of his health or by a number.
    struct PhaseSettings {
        REFLECTED_RECORD(PhaseSettings)

        float duration = 0;         // seconds in which it does
        float targetZoneRadius = 0; // metres
        bool usePercentDamage = false;
        float zoneDamagePercent = 0; // per second
        float zoneDPS = 0;           // per second
    };
    // What drops in matches without the meta server: HeroRollSetting, AbilityDropSetting and WeaponDropSetting.
    struct HeroRollSetting {
        REFLECTED_RECORD(HeroRollSetting)

        Data::HeroId hero;
        int weight = 0;
    };
    struct AbilityDropSetting {
        REFLECTED_RECORD(AbilityDropSetting)

        std::vector<Data::AbilityId> ids;
        int count = 0;
    };
    struct WeaponDropSetting {
        REFLECTED_RECORD(WeaponDropSetting)

        struct GradeCountPair {
            REFLECTED_RECORD(GradeCountPair)

            int grade = 0; // of weapons
            int count = 0;
        };

        std::vector<GradeCountPair> gradeSettings;
        Meta::ItemRarity heroRarity = Meta::ItemRarity::Common;
    };

    Data::BattleRoyaleDataId BattleRoyaleDataId() const { return Data::BattleRoyaleDataId(id); }
    // Null for a weapon without any of its own.
    const WeaponUsageSettings* GetWeaponUsageSettings(Data::WeaponId id) const;
    float CenterZoneRadius() const { return _centerZoneRadius; }
    const std::vector<Data::QuestsPoolId>& QuestsPoolIds() const { return _questsPoolIds; }

    std::vector<PhaseSettings> phases;
    Data::LootDropListId lootDropList;
    Engine::SceneObject* lootBoxTemplate = nullptr;
    int lootBoxesCount = 0;
    Engine::SceneObject* uncommonLootBoxTemplate = nullptr;
    int uncommonLootBoxesCount = 0;
    Engine::SceneObject* rareLootBoxTemplate = nullptr;
    int rareLootBoxesCount = 0;
    Engine::SceneObject* postMortemBoxTemplate = nullptr; // what a fallen character leaves
    Data::LootId medpackLootId;
    float botLootTime = 2;         // seconds
    Perk* characterPerk = nullptr; // everybody's
    CharacterSpawnData::Weapon primaryWeapon;
    CharacterSpawnData::Weapon secondaryWeapon;
    CharacterSpawnData::Ability firstAbility;
    CharacterSpawnData::Ability secondAbility;
    std::vector<HeroRollSetting> heroes;
    AbilityDropSetting abilities;
    std::vector<WeaponDropSetting> weapons;
    Data::RouletteId rouletteId;

private:
    std::vector<WeaponUsageSettings> _weaponUsageSettings;
    WeaponUsageSettings _defaultWeaponUsageSettings;
    float _centerZoneRadius = 15; // metres, on the compass
    std::vector<Data::QuestsPoolId> _questsPoolIds;
};

class BattleRoyaleDataCollection : public Data::DataCollection<BattleRoyaleDataCollection> {
    REFLECTED(BattleRoyaleDataCollection)
};

} // namespace Game
