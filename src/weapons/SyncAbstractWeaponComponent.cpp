/*
 * Puts a weapon's ammunition, reloads and manual-fire force on the wire. Both ends must agree on
 * its reload limit and firing mode, as these decide which fields are sent.
 */
#include "weapons/SyncAbstractWeaponComponent.h"

namespace Game {

REFLECT(SyncAbstractWeaponComponent, Vexnet::AbstractSyncComponent)

void SyncAbstractWeaponComponent::Fields(Vexnet::SyncWire& wire, AbstractWeapon::SyncData& state) {
    wire.Int(state.ammoAmount, -1, _syncable->ClipCapacity());
    if (_syncable->ReloadCountMax > 0)
        wire.Int(state.reloadCount, -1, _syncable->ReloadCountMax);
    if (_syncable->IsManualShooting())
        wire.Float(state.manualFireForce, 6, 0, 1);
    else
        state.manualFireForce = 0;
}

} // namespace Game
