/*
 * Registers the display orders and checks that they are complete: each playable hero and each
 * primary or secondary weapon must be listed.
 */
#include "content/look/DisplayOrderConfig.h"

#include "config/model/ContentCheck.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "engine/base/Format.h"

namespace Game {

REFLECT(DisplayOrderConfig, Engine::ConfigAsset, FIELD(kelmManProfiles, Engine::NoPatch), FIELD(heroes), FIELD(weapons),
        FIELD(weaponClasses), FIELD(abilities), FIELD(patches), FIELD(rewardTypes))

namespace {

const Data::ContentCheck completeCheck(+[](const DisplayOrderConfig& order, std::string& message) {
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        if (DisplayOrderConfig::PositionIn(order.heroes, hero->HeroId()) < 0)
            message = Engine::Format("hero {0} has no place among the heroes", hero->id);
    // Weapons of other slots may be missing; PositionIn then gives -1 and Sort puts them first.
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetItems())
        if ((weapon->slot == WeaponSlot::Primary || weapon->slot == WeaponSlot::Secondary) &&
            DisplayOrderConfig::PositionIn(order.weapons, weapon->WeaponId()) < 0)
            message = Engine::Format("weapon {0} has no place among the weapons", weapon->id);
    // The message doubles as the result, so it must come in empty. Of several gaps the last one
    // found is named, a weapon before a hero.
    return message.empty();
});

} // namespace

} // namespace Game
