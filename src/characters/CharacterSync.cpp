/*
 * Registers five character sync components for reflection and, for weapons, turns an incoming
 * record into real pick-ups and removals on the character.
 */
#include "characters/CharacterSync.h"

namespace Game {

REFLECT(SyncCharacterBasicComponent, Vexnet::AbstractSyncComponent)
REFLECT(SyncCharacterMovementComponent, Vexnet::AbstractSyncComponent)
REFLECT(SyncCharacterWeaponComponent, Vexnet::AbstractSyncComponent)
REFLECT(SyncCharacterAimComponent, Vexnet::AbstractSyncComponent)
REFLECT(SyncCharacterReloadComponent, Vexnet::AbstractSyncComponent)

void SyncCharacterWeaponComponent::Apply(State&, State& to, float) {
    CharacterLogic::WeaponLogic& weapons = *_syncable->weapon;
    const auto take = [&](AbstractWeapon* weapon, const AbstractWeapon* held, bool isPrimary) {
        // A weapon already in hand is left alone, so applying the same record twice changes
        // nothing in the hands.
        if (weapon == held)
            return;
        if (weapon)
            weapons.PickUpWeapon(weapon, isPrimary);
        else
            weapons.RemoveWeapon(isPrimary);
    };
    take(to.primaryWeapon, weapons.PrimaryWeapon(), true);
    take(to.secondaryWeapon, weapons.SecondaryWeapon(), false);
    // Comes last, so the record ends up exactly as received, whatever the calls above did to it.
    weapons.sync = to;
}

} // namespace Game
