// What the content tool compares of weapons and abilities besides the figures on their cards.

#include "abilities/concrete/FadeAbility.h"
#include "abilities/concrete/SelfAbilities.h"
#include "abilities/concrete/SetAndUseWeaponAbility.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/components/SyncObjectComponents.h"
#include "characters/Character.h"
#include "characters/CharacterRelations.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/buffs/BuffData.h"
#include "content/weapons/WeaponData.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/scene/SceneObject.h"
#include "weapons/Explodable.h"
#include "weapons/WeaponTriggers.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/missiles/AirStrikeWeapon.h"
#include "weapons/missiles/MissileWeapon.h"
#include "weapons/missiles/Obstacles.h"
#include "weapons/special/AdrenalineWeapon.h"
#include "weapons/special/GravitronWeapon.h"
#include "weapons/special/HookWeapon.h"
#include "weapons/special/LaserWeapon.h"
#include "weapons/special/ProtectiveWeapon.h"

#include <algorithm>
#include <cmath>

namespace Game {

namespace {

// Reads a reflected field by its name as written in the class. The cast from void* checks nothing,
// so T must be exactly the field's type, and the result of FindField is used at once, so Owner's
// own type must know the name. Renaming a field means changing the string here too.
template <class T, class Owner>
T FieldOf(const Owner& owner, std::string_view name) {
    return *static_cast<const T*>(Owner::StaticType.FindField(name)->In(static_cast<const void*>(&owner)));
}

// An explosion hurts and pushes everybody whom it looks for, perhaps also those at the edge much, and dazzles no
// farther.
bool AreRadiiRight(const Engine::Component* root, std::string& message) {
    if (!root)
        return true;
    for (const Explodable* explosion : root->GetSceneObject().GetComponentsInChildren<Explodable>(true)) {
        const auto radius = FieldOf<float>(*explosion, "_radius"), reach = FieldOf<float>(*explosion, "_castRadius");
        const bool dazzles = dynamic_cast<const BlindingFlashExplosion*>(explosion);
        const float sight = dazzles ? explosion->CastRadius() : reach;
        // Written before the test, so that on failure it names the explosion at which the loop
        // stopped.
        message = Engine::Format("the explosion of {0} needs a _castRadius ({1}) as large as the radius of its target "
                                 "selector ({2}) and no larger than its _radius ({3})",
                                 explosion->GetSceneObject().name, reach, sight, radius);
        // With _radius 5 and _castRadius 4 an ordinary explosion passes, as sight is then the same
        // as reach. A dazzling one whose CastRadius() is 6 fails, because 4 is not 6.
        if (radius < reach || reach != sight)
            return false;
    }
    return true;
}

// As in the other checks here, true means that the content is right, and message counts when the
// answer is false. The missile is looked at after the weapon has passed, so its text can't replace
// that of a failure in the weapon.
const Data::ContentCheck weaponExplosions(+[](const WeaponData& weapon, std::string& message) {
    return AreRadiiRight(weapon.asset, message) &&
           AreRadiiRight(weapon.asset ? weapon.asset->MissileTemplate() : nullptr, message);
});
const Data::ContentCheck abilityExplosions(+[](const AbilityData& ability, std::string& message) {
    return AreRadiiRight(ability.asset, message);
});

const Data::ContentCheck missiles(+[](const WeaponData& weapon, std::string& message) {
    const AbstractMissile* missile = weapon.asset ? weapon.asset->MissileTemplate() : nullptr;
    if (!missile)
        return true;
    message = "the missile hurts, so it needs _canBeDetectedByMissileDefense";
    if (missile->Explodable()->Damage() > 0 && !missile->CanBeDetectedByMissileDefense())
        return false;
    message = "the missile's cloud and its logic effect must be as wide and last as long as each other";
    // A radius of 0 means that the missile lacks that part, and then there is nothing to compare.
    // With both present, radii of 4 and 4 still fail if one lasts 6 and the other 5.
    const float cover = missile->ExplodableLogicRadius(), cloud = missile->GasCloudRadius();
    return cover == 0 || cloud == 0 ||
           (cover == cloud && missile->ExplodableLogicDuration() == missile->GasCloudDuration());
});

// Else the match breaks off, or others see nothing of it.
const Data::ContentCheck weaponParts(+[](const WeaponData& data, std::string& message) {
    if (!data.asset)
        return true;
    const AbstractMissile* missile = data.asset->MissileTemplate();
    message = "the template needs a Vexnet::NetworkIdentity";
    if (!data.asset->GetComponent<Vexnet::NetworkIdentity>())
        return false;
    message = "the missile needs a Vexnet::NetworkIdentity, an Engine::Rigidbody, a Vexnet::SyncEnabledComponent and a "
              "Game::TriggerExplodableComponent";
    // A weapon without a missile passes this step; one that has a missile needs all four parts on
    // it.
    if (missile && (!missile->NetworkIdentity() || !missile->Rigidbody() ||
                    !missile->GetComponent<Vexnet::SyncEnabledComponent>() ||
                    !missile->GetComponent<TriggerExplodableComponent>()))
        return false;
    // Gives the data of the weapon that the given one names for melee, or null if the id leads to
    // none.
    const auto meleeOf = [](const AbstractWeapon& weapon) {
        return WeaponIdExtensions::GetData(FieldOf<Data::WeaponId>(weapon, "_meleeWeaponId"));
    };
    const WeaponData* melee = meleeOf(*data.asset);
    message = "the weapon of _meleeWeaponId must not have one itself";
    // Looks one step further and no more: a rifle that names a knife passes, but not if the knife
    // names an axe. A melee weapon without a template can't be asked and passes.
    return !melee || !melee->asset || !meleeOf(*melee->asset);
});

// What comes with a missile and has an id of its own.
int CompanionsOf(const AbstractMissile& missile, const AbstractWeapon& weapon) {
    const bool hasCloud = missile.GasCloudRadius() > 0,
               hasWarning = FieldOf<DelayedExplosionEffect*>(missile, "_delayedExplosionEffectInstance"),
               hasField = dynamic_cast<const AntigravityFieldEmitter*>(&missile),
               hasMark = dynamic_cast<const AirStrikeWeapon*>(&weapon);
    // The bools add up as 0 or 1, so a missile with a cloud and a warning gives 2, and 4 is the
    // most. A new kind of companion must be added here, or reservedIds will count too few.
    return hasCloud + hasWarning + hasField + hasMark;
}

// Else it throws nothing, or two things share an id.
const Data::ContentCheck reservedIds(+[](const WeaponData& data, std::string& message) {
    const auto* identity = data.asset ? data.asset->GetComponent<Vexnet::NetworkIdentity>() : nullptr;
    if (!identity)
        return true;
    // Ids that the weapon needs for itself when it throws no networked missile. A missile with an
    // identity replaces this figure below instead of adding to it.
    int needed = dynamic_cast<const HookWeapon*>(data.asset)        ? 1
                 : dynamic_cast<const GravitronWeapon*>(data.asset) ? 2
                                                                    : 0;
    const AbstractMissile* missile = data.asset->MissileTemplate();
    if (missile && missile->NetworkIdentity()) {
        const int reserved = missile->NetworkIdentity()->reservedIdsCount,
                  companions = CompanionsOf(*missile, *data.asset);
        message = Engine::Format("the missile's reservedIdsCount is {0}, but what comes with it takes {1}", reserved,
                                 companions);
        // Tested before the total, as the total is reckoned from what the missile reserves: too
        // small a reserve would make that too small as well.
        if (reserved < companions)
            return false;
        const auto* strike = dynamic_cast<const AirStrikeWeapon*>(data.asset);
        // All of a magazine may be in the air at once, also of one that a talent and a module make bigger.
        constexpr float biggest = 1.5f;
        // The cast drops the fraction: a clip of 5 gives 7, not 7.5.
        const int magazine = static_cast<int>(biggest * static_cast<float>(data.asset->ClipCapacity()));
        // A missile takes its own id and its whole reserve, used or not. With a reserve of 1 and a
        // magazine of 7 that is 2 * 7 = 14; an air strike of 10 missiles a shot needs 2 * 10 = 20
        // instead.
        needed = (1 + reserved) * std::max(strike ? strike->MissilesPerShot() : 1, magazine);
    }
    message = Engine::Format("reservedIdsCount is {0} in the template, but its missiles take {1}",
                             identity->reservedIdsCount, needed);
    return identity->reservedIdsCount >= needed;
});

// Networked parts of abilities, and what some of them bring along, go by ids behind the ability's own.
const Data::ContentCheck abilityIds(+[](const AbilityData& data, std::string& message) {
    // Adds up the ids of a whole tree of objects, one for an identity and its reserve on top. Null
    // counts as 0, so an absent template costs nothing.
    const auto countIds = [](const Engine::Component* root) {
        int ids = 0;
        if (root)
            for (const auto* part : root->GetSceneObject().GetComponentsInChildren<Vexnet::NetworkIdentity>(true))
                ids += 1 + part->reservedIdsCount;
        return ids;
    };
    const auto* identity = data.asset ? data.asset->NetworkIdentity() : nullptr;
    if (!identity)
        return true;
    // The count takes in the ability's own identity, which must come off again with its reserve.
    // If that reserves 3 and a child reserves 1, the sum is 4 + 2 = 6, and 6 - 1 - 3 leaves 2 to
    // be covered.
    int needed = countIds(data.asset) - 1 - identity->reservedIdsCount;
    // Looked up in the object's actual type, so abilities that lack a field of that name skip it.
    // A template under another name isn't counted until it is listed here.
    for (const char* name : {"_mineTemplate", "_gasCloudTemplate", "_controllableTemplate"})
        if (const Engine::Field* field = data.asset->GetType().FindField(name)) {
            // The dynamic_cast to void gives the start of the complete object, which belongs with
            // a field found through GetType(); a plain conversion could point at a base within it.
            void* brought = field->type->holder->get(field->In(dynamic_cast<const void*>(data.asset)));
            // The pointer comes without a type, so it goes back to Engine::Object first; these
            // fields must therefore hold engine objects.
            needed += countIds(dynamic_cast<Engine::Component*>(static_cast<Engine::Object*>(brought)));
        }
    message = Engine::Format("reservedIdsCount is {0} in the template, but what the ability makes takes {1}",
                             identity->reservedIdsCount, needed);
    return identity->reservedIdsCount >= needed;
});

// Their buttons show the time that the buff has left.
const Data::ContentCheck ownBuffs(+[](const AbilityData& data, std::string& message) {
    // Stays empty for abilities of other kinds, and the test below then passes.
    std::vector<Data::BuffId> buffs;
    float duration = 0;
    if (const auto* fade = dynamic_cast<const FadeAbility*>(data.asset)) {
        buffs = FieldOf<std::vector<Data::BuffId>>(*fade, "_buffsToApply");
        duration = FieldOf<float>(*fade, "_duration");
    } else if (const auto* change = dynamic_cast<const LimitedTimeWeaponSwitchAbility*>(data.asset)) {
        buffs = {change->GetBuff()};
        duration = FieldOf<float>(*change, "_duration");
    }
    // Stops at the first buff that fails, so message keeps that one's id.
    return std::ranges::all_of(buffs, [&](Data::BuffId id) {
        const BuffData* buff = BuffIdExtensions::GetData(id);
        message = Engine::Format("buff {0} must last {1} s, as the ability does", id.Value(), duration);
        // The times must be exactly equal, not just close. An id without data passes.
        return !buff || buff->duration == duration;
    });
});

const Data::ContentCheck throwAngles(+[](const WeaponData& data, std::string& message) {
    const auto* weapon = dynamic_cast<const MissileWeapon*>(data.asset);
    message = "_angleStep must be more than 0, or the search for an angle never ends";
    // Zero and negative steps fail; a weapon of another kind, or none at all, passes.
    return !weapon || FieldOf<float>(*weapon, "_angleStep") > 0;
});

// Whoever makes his smoke wider sees that.
const Data::ContentCheck widerClouds(+[](const AbilityData& ability, std::string& message) {
    using enum AbilityData::UpgradeModifier::Type;
    message = "an upgrade must widen the missile's cloud and its logic effect alike";
    const MissileFigures missile = ability.asset ? ability.asset->Missile() : MissileFigures();
    // Without both a cloud and a logic effect there is no pair that could drift apart.
    if (missile.MissileExplodableLogicRadius == 0 || missile.MissileGasCloudRadius == 0)
        return true;
    return std::ranges::all_of(ability.upgrades, [](const AbilityData::Upgrade& upgrade) {
        return std::ranges::all_of(upgrade.levels, [](const AbilityData::Upgrade::Level& level) {
            // Modifiers of one level multiply, starting from 1, so a level that touches neither
            // radius passes. One that widens the cloud by 1.2 and leaves the cover at 1 fails.
            float cover = 1, cloud = 1;
            for (const auto& modifier : level.modificators)
                if (modifier->type == MissileExplodableLogicRadiusMult)
                    cover *= modifier->mult;
                else if (modifier->type == MissileGasCloudRadiusMult)
                    cloud *= modifier->mult;
            // Compared exactly, so give both the same factors: the same growth split up
            // differently may miss by a rounding error.
            return cover == cloud;
        });
    });
});

// It begins to count while its owner still takes it.
const Data::ContentCheck mountTimes(+[](const AbilityData& data, std::string& message) {
    const auto* ability = dynamic_cast<const SetAndUseWeaponAbility*>(data.asset);
    message = "the template's _mountPreparationTime must be more than its _activationDelay";
    // Equal times fail too: a preparation of 0.5 with a delay of 0.5 is not enough.
    return !ability || ability->WeaponPreparationTime() > FieldOf<float>(*ability, "_activationDelay");
});

const Data::ContentCheck shotSounds(+[](const WeaponData& weapon, std::string& message) {
    message = "nobody hears the weapon: its template needs an _audioPlayer";
    const bool hasOwnSound = dynamic_cast<const LaserWeapon*>(weapon.asset); // it hums as long as it burns
    // The order matters: the field can be read only once the template is known to exist. Auxiliary
    // weapons and lasers need no player.
    return !weapon.asset || weapon.isAuxiliary || hasOwnSound ||
           FieldOf<Utils::AudioClipPlayer*>(*weapon.asset, "_audioPlayer");
});

// What an ability does to others is heard. Its owner's shield and his buffs have sounds of their own.
const Data::ContentCheck abilitySounds(+[](const AbilityData& ability, std::string& message) {
    const AbstractWeapon* weapon = ability.asset ? ability.asset->WeaponTemplate() : nullptr;
    // Accepts null, as an ability's weapon may have no missile, and searches the part's children
    // too.
    const auto isHeard = [](const Engine::Component* part) {
        return part && part->GetSceneObject().GetComponentInChildren<Utils::AudioClipPlayer>(true);
    };
    message = "nobody hears it: its weapon's template needs an _audioPlayer";
    // One player on the ability, its weapon or the missile is enough. An ability without a weapon
    // passes, as do the two kinds of weapon exempted by type.
    return !weapon || dynamic_cast<const ProtectiveWeapon*>(weapon) || dynamic_cast<const AdrenalineWeapon*>(weapon) ||
           isHeard(ability.asset) || isHeard(weapon) || isHeard(weapon->MissileTemplate());
});

} // namespace

} // namespace Game
