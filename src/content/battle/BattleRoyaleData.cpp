#include "content/battle/BattleRoyaleData.h"

#include "abilities/modificators/AbstractModificator.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

DATA_ID_SOURCE(BattleRoyaleDataId, BattleRoyaleDataCollection)

namespace Game {

using Engine::NoBase, Engine::NoPatch;

REFLECT(BattleRoyaleData::WeaponUsageSettings, NoBase, FIELD(weaponId), FIELD(startReloads), FIELD(maxReloads))
REFLECT(BattleRoyaleData::PhaseSettings, NoBase, FIELD(duration), FIELD(targetZoneRadius), FIELD(usePercentDamage),
        FIELD(zoneDamagePercent), FIELD(zoneDPS))
REFLECT(BattleRoyaleData::HeroRollSetting, NoBase, FIELD(hero), FIELD(weight))
REFLECT(BattleRoyaleData::AbilityDropSetting, NoBase, FIELD(ids), FIELD(count))
REFLECT(BattleRoyaleData::WeaponDropSetting::GradeCountPair, NoBase, FIELD(grade), FIELD(count))
REFLECT(BattleRoyaleData::WeaponDropSetting, NoBase, FIELD(gradeSettings), FIELD(heroRarity))
REFLECT(BattleRoyaleData, Data::AbstractData, FIELD(_weaponUsageSettings), FIELD(_defaultWeaponUsageSettings),
        FIELD(phases), FIELD(_centerZoneRadius), FIELD(lootDropList, Engine::Needed),
        FIELD(lootBoxTemplate, Engine::Needed), FIELD(lootBoxesCount), FIELD(uncommonLootBoxTemplate),
        FIELD(uncommonLootBoxesCount), FIELD(rareLootBoxTemplate), FIELD(rareLootBoxesCount),
        FIELD(postMortemBoxTemplate, Engine::Needed), FIELD(medpackLootId), FIELD(botLootTime), FIELD(characterPerk),
        FIELD(primaryWeapon), FIELD(secondaryWeapon), FIELD(firstAbility), FIELD(secondAbility),
        FIELD(heroes, NoPatch | Engine::Needed), FIELD(abilities, NoPatch), FIELD(weapons, NoPatch),
        FIELD(_questsPoolIds), FIELD(rouletteId))
REFLECT(BattleRoyaleDataCollection, Data::AbstractDataCollection)

namespace {

const Data::ContentCheck boxesCheck(+[](const BattleRoyaleData& royale, std::string& message) {
    message = "boxes that lie on the island need a template";
    return (royale.uncommonLootBoxTemplate || royale.uncommonLootBoxesCount == 0) &&
           (royale.rareLootBoxTemplate || royale.rareLootBoxesCount == 0);
});

const Data::ContentCheck boxCountsCheck(+[](const BattleRoyaleData& royale, std::string& message) {
    constexpr int most = 100;
    message = Engine::Format("no island has places for more than {0} boxes of a kind", most);
    return std::max({royale.lootBoxesCount, royale.uncommonLootBoxesCount, royale.rareLootBoxesCount}) <= most;
});

const Data::ContentCheck phasesCheck(+[](const BattleRoyaleData& season, std::string& message) {
    message = season.phases.empty() ? "the zone needs a phase" : "the zone can't grow again";
    return !season.phases.empty() &&
           std::ranges::is_sorted(season.phases, std::greater(), &BattleRoyaleData::PhaseSettings::targetZoneRadius);
});

} // namespace

const BattleRoyaleData::WeaponUsageSettings* BattleRoyaleData::GetWeaponUsageSettings(Data::WeaponId id) const {
    const auto found = std::ranges::find(_weaponUsageSettings, id, &WeaponUsageSettings::weaponId);
    return found == _weaponUsageSettings.end() ? nullptr : &*found;
}

} // namespace Game
