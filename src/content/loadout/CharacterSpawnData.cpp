#include "content/loadout/CharacterSpawnData.h"

#include "characters/PickableItem.h"
#include "characters/input/CharacterInputSequence.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"
#include "progression/ProgressionConfigs.h"

#include <algorithm>

namespace Game {

REFLECT(CharacterSpawnData::Weapon, Engine::NoBase, FIELD(id), FIELD(level), FIELD(skinId), FIELD(collectibleWeaponId),
        FIELD(modulesIds))
REFLECT(CharacterSpawnData::Hero, Engine::NoBase, FIELD(id), FIELD(level), FIELD(talents), FIELD(skinId), FIELD(hatId))
REFLECT(CharacterSpawnData::Ability::Upgrade, Engine::NoBase, FIELD(id), FIELD(level), FIELD(parentId))
REFLECT(CharacterSpawnData::Ability, Engine::NoBase, FIELD(id), FIELD(upgrades))
REFLECT(CharacterSpawnData, Engine::NoBase, FIELD(customName), FIELD(primaryWeapon), FIELD(secondaryWeapon),
        FIELD(hero), FIELD(firstAbility), FIELD(secondAbility), FIELD(items), FIELD(inputSequence),
        FIELD(overrideInputSequence), FIELD(inputDelayMs))

namespace {

int HighestLevel() {
    const AccountLimitationsConfig* config = AccountLimitationsConfig::Instance();
    return config ? config->maximumItemUpgradesCount : 0;
}

} // namespace

void CharacterSpawnData::Weapon::Fields(Vexnet::Wire& wire) {
    wire.DataId(id);
    wire.Int(level, 0, HighestLevel());
    wire.DataId(skinId);
    wire.DataId(collectibleWeaponId);
    wire.Elements(modulesIds, 7, [&](Data::ModuleId& module) { wire.DataId(module); });
}

bool CharacterSpawnData::Weapon::NotNone() const {
    return WeaponIdExtensions::IsValidValue(id);
}

int CharacterSpawnData::Weapon::GetGearScore() const {
    const WeaponData* weapon = WeaponIdExtensions::GetData(id);
    if (!weapon || weapon->upgrades.empty())
        return 0;
    const auto entry = std::min(static_cast<std::size_t>(std::max(0, level - 1)), weapon->upgrades.size() - 1);
    int score = weapon->upgrades[entry].gearScore;
    for (const Data::ModuleId module : modulesIds)
        if (const ModuleData* data = ModuleIdExtensions::GetData(module))
            score += data->gearScore;
    return score;
}

void CharacterSpawnData::Hero::Fields(Vexnet::Wire& wire) {
    wire.DataId(id);
    wire.Int(level, 0, HighestLevel());
    const TalentTreesDataCollection* trees = TalentTreesDataCollection::Instance();
    const int lastTalent = trees ? std::max(0, trees->TalentsPerNodeLimit() - 1) : 0;
    wire.Elements(talents, 63, [&](int& talent) { wire.Int(talent, 0, lastTalent); });
    wire.DataId(skinId);
    wire.DataId(hatId);
}

void CharacterSpawnData::Ability::Fields(Vexnet::Wire& wire) {
    wire.DataId(id);
    if (!id.IsValidValue())
        return;
    const AbilityData* data = AbilityIdExtensions::GetData(id);
    wire.Elements(upgrades, (data ? static_cast<int>(data->upgrades.size()) : 0) + 1, [&](Upgrade& upgrade) {
        wire.Bits(upgrade.id, 8);
        wire.Bits(upgrade.level, 8);
        if (wire.IsReading())
            upgrade.parentId = {};
    });
}

} // namespace Game
