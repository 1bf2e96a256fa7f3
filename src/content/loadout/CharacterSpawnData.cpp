#include "content/loadout/CharacterSpawnData.h"

#include "characters/PickableItem.h"
#include "characters/input/CharacterInputSequence.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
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
    return AccountLimitationsConfig::Instance().maximumItemUpgradesCount;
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

Engine::Json CharacterSpawnData::Weapon::ExportData() const {
    // The server fits out the weapons of bots by itself.
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id.Value());
    json.Set("level", level);
    json.Set("skin_id", skinId.Value());
    json.Set("collectible_id", 0);
    json.Set("module_ids", Engine::Json::Array());
    return json;
}

bool CharacterSpawnData::Weapon::ValidateWeaponId(Data::WeaponId id) {
    // The empty weapon included.
    return id.IsValidValue();
}

bool CharacterSpawnData::Weapon::ValidateLevel(std::string& message) const {
    const WeaponData* weapon = WeaponIdExtensions::GetData(id);
    if (!weapon || level <= static_cast<int>(weapon->upgrades.size()))
        return true;
    message = "Weapon level is higher than it upgrades level";
    return false;
}

void CharacterSpawnData::Hero::Fields(Vexnet::Wire& wire) {
    wire.DataId(id);
    wire.Int(level, 0, HighestLevel());
    const auto& trees = TalentTreesDataCollection::Instance();
    const int lastTalent = std::max(0, trees.TalentsPerNodeLimit() - 1);
    wire.Elements(talents, 63, [&](int& talent) { wire.Int(talent, 0, lastTalent); });
    wire.DataId(skinId);
    wire.DataId(hatId);
}

Engine::Json CharacterSpawnData::Hero::ExportData() const {
    Engine::Json picks = Engine::Json::Array();
    for (const int talent : talents)
        picks.Add(talent);
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id.Value());
    json.Set("level", level);
    json.Set("talents", std::move(picks));
    json.Set("skin_id", skinId.Value());
    json.Set("hat_id", 0);
    return json;
}

bool CharacterSpawnData::Hero::ValidateLevel(std::string& message) const {
    const HeroData* hero = HeroIdExtensions::GetData(id);
    const int highest = hero ? static_cast<int>(hero->upgrades.size()) : level;
    if (level <= highest)
        return true;
    message = Engine::Format("hero level ({0}) is higher than it max level ({1})", level, highest);
    return false;
}

bool CharacterSpawnData::Hero::ValidateSkinId() const {
    const HeroData* hero = HeroIdExtensions::GetData(id);
    return !hero || hero->skins.empty() || hero->CanUseSkin(skinId);
}

void CharacterSpawnData::Ability::Fields(Vexnet::Wire& wire) {
    wire.DataId(id);
    if (!id.IsValidValue())
        return;
    // The range of the count follows from the record, so nothing behind an unknown ability can be read.
    const AbilityData* data = AbilityIdExtensions::GetData(id);
    if (!data)
        return wire.Fail();
    wire.Elements(upgrades, static_cast<int>(data->upgrades.size()) + 1, [&](Upgrade& upgrade) {
        wire.Bits(upgrade.id, 8);
        wire.Bits(upgrade.level, 8);
        if (wire.IsReading())
            upgrade.parentId = {};
    });
}

Engine::Json CharacterSpawnData::Ability::ExportData() const {
    Engine::Json list = Engine::Json::Array();
    for (const Upgrade& upgrade : upgrades) {
        Engine::Json& entry = list.Add(Engine::Json::Object());
        entry.Set("id", upgrade.id);
        entry.Set("level", upgrade.level);
    }
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id.Value());
    json.Set("upgrades", std::move(list));
    return json;
}

void CharacterSpawnData::Fields(Vexnet::Wire& wire) {
    primaryWeapon.Fields(wire);
    secondaryWeapon.Fields(wire);
    hero.Fields(wire);
    firstAbility.Fields(wire);
    secondAbility.Fields(wire);
}

namespace {

const Data::ContentCheck spawnWeaponCheck(+[](const CharacterSpawnData::Weapon& weapon, std::string& message) {
    message = "a weapon is missing; the empty weapon stands for none";
    return CharacterSpawnData::Weapon::ValidateWeaponId(weapon.id) && weapon.ValidateLevel(message);
});
const Data::ContentCheck heroCheck(+[](const CharacterSpawnData::Hero& hero, std::string& message) {
    message = "the hero can't wear the skin";
    return hero.ValidateSkinId() && hero.ValidateLevel(message);
});

} // namespace

} // namespace Game
