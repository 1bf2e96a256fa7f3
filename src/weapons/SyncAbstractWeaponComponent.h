#pragma once

#include "battle_net/LogicSyncComponent.h"
#include "weapons/AbstractWeapon.h"

namespace Game {

// Tells other devices what is left in a weapon.
class SyncAbstractWeaponComponent
    : public LogicSyncComponent<SyncAbstractWeaponComponent, AbstractWeapon::SyncData, AbstractWeapon> {
    REFLECTED(SyncAbstractWeaponComponent)

public:
    static int Number();
    AbstractWeapon::SyncData& Record() const { return _syncable->syncData; }
    void Fields(Vexnet::SyncWire& wire, AbstractWeapon::SyncData& state);
};

} // namespace Game
