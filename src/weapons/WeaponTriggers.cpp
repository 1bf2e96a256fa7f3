/*
 * Describes once, for writing and reading alike, what each trigger puts on the wire, so the order
 * of the calls is the format and both ends must keep to it.
 */
#include "weapons/WeaponTriggers.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/WirePlace.h"
#include "battle_net/sync/WorldState.h"
#include "weapons/ProjectileWeapon.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(TriggerWeaponShotComponent, Vexnet::AbstractTriggerComponent, FIELD(_syncTargetPos),
        FIELD(_bitsPerPositionFraction))
REFLECT(TriggerExplodableComponent, Vexnet::AbstractTriggerComponent)
REFLECT(TriggerDestroyComponent, Vexnet::AbstractTriggerComponent)
REFLECT(TriggerExplosionAlertComponent, Vexnet::AbstractTriggerComponent)
REFLECT(TriggerBulletReflectComponent, Vexnet::AbstractTriggerComponent, FIELD(_bitsPerPositionFraction))

void TriggerWeaponShotComponent::Fields(Vexnet::Wire& wire, ShotEvent&) {
    // The flag isn't sent, so both ends need the same setting; if they differed, the reader would
    // take the following data for a place.
    if (_syncTargetPos)
        Vexnet::Place(wire, targetPos, _bitsPerPositionFraction);
}

template <class Derived>
void TriggerPoseComponent<Derived>::Fields(Vexnet::Wire& wire, PoseEvent& event) {
    Vexnet::Place(wire, event.position, 6);
    wire.Rotation(event.rotation, 8);
}

// The template's body is not in the header, so each class that uses it has to be named here.
template class TriggerPoseComponent<TriggerExplodableComponent>;
template class TriggerPoseComponent<TriggerDestroyComponent>;
template class TriggerPoseComponent<TriggerExplosionAlertComponent>;

void TriggerBulletReflectComponent::Fields(Vexnet::Wire& wire, BulletReflectEvent&) {
    // Sent first, so the reader knows whether an id follows.
    bool hasWeapon = weapon != nullptr;
    wire.Bool(hasWeapon);
    // While reading, 0 just holds the place for the id that comes.
    int id = wire.IsWriting() && weapon ? weapon->NetworkIdentity()->objectId : 0;
    if (hasWeapon)
        wire.ObjectId(id);
    if (wire.IsReading())
        weapon = hasWeapon ? NetworkEnviroment::World().GetObject<ProjectileWeapon>(id) : nullptr;
    Vexnet::Place(wire, hitPos, _bitsPerPositionFraction);
    Vexnet::Place(wire, targetPos, _bitsPerPositionFraction);
}

} // namespace Game
