/*
 * Gives a character what its hero brings when it starts: health summed over the levels, then
 * modificators from the perk, the match's mode and the talents. The modificators are applied in
 * two passes, OnStart and OnPostStart, through one shared method that tells the sources which pass
 * it is. The spawn data in battleLogic has to be filled before, as the hero's id and level are
 * read from it; without hero data both passes do nothing.
 */
#include "characters/HeroLogic.h"

#include "battle/rules/AbstractGameLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"

#include <algorithm>
#include <span>

namespace Game::CharacterLogic {

REFLECT(HeroLogic, AbstractLogic)

void HeroLogic::OnStart(int& freeNetworkId) {
    const CharacterSpawnData::Hero& spawnHero = _c->battleLogic->spawnData.hero;
    const HeroData* hero = HeroIdExtensions::GetData(spawnHero.id);
    if (!hero)
        return;
    if (!hero->upgrades.empty() && !_c->IsClientBehaviour()) {
        // Levels count from 0, so level 0 takes the first entry. With modifiers of 1000, 100 and
        // 100, level 2 sums to 1200. A level beyond the list takes the whole list.
        const auto count = std::min<std::size_t>(spawnHero.level + 1, hero->upgrades.size());
        int health = 0;
        for (const HeroData::UpgradeData& upgrade : std::span(hero->upgrades).first(count))
            health += upgrade.healthModifier;
        // The maximum starts at 1, so it is raised before the value. Both are set before the
        // modificators, which then find the hero's full health.
        _c->Health()->SetMaxValue(health);
        _c->Health()->SetValue(health, {});
    }
    ApplyModificators(ModificatorApplicability::OnStart, freeNetworkId);
}

void HeroLogic::OnPostStart(int& freeNetworkId) {
    ApplyModificators(ModificatorApplicability::OnPostStart, freeNetworkId);
}

// The id counter goes by reference through perk, mode and talents in this order, so changing the
// order may change which ids they get.
void HeroLogic::ApplyModificators(ModificatorApplicability applicability, int& freeNetworkId) {
    const HeroData* hero = HeroIdExtensions::GetData(_c->battleLogic->spawnData.hero.id);
    if (!hero)
        return;
    if (hero->perk)
        hero->perk->ApplyModificators(*_c, applicability, freeNetworkId);
    if (const Perk* perk = BattleManager::Instance()->GameLogic()->SpecificPerk())
        perk->ApplyModificators(*_c, applicability, freeNetworkId);
    if (const TalentTreeData* talents = TalentTreeIdExtensions::GetData(hero->TalentTree()))
        talents->ApplyModificators(*_c, applicability, freeNetworkId);
}

} // namespace Game::CharacterLogic
