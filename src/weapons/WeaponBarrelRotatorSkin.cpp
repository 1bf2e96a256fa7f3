/*
 * Spins a part of a weapon's model. Init remembers the weapon and asks for frame updates except on
 * a server; the updates then gain speed while NeedToRotateWeapon agrees, and drag wears it down.
 * The gravity gun's variant replaces just that test.
 */
#include "weapons/WeaponBarrelRotatorSkin.h"

#include "battle_net/NetworkEnviroment.h"
#include "core/util/AngleUtils.h"
#include "engine/graphics/Display.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/special/GravityGunWeapon.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(WeaponBarrelRotatorSkin, WeaponGeometry, FIELD(_angularAcceleration), FIELD(_drag), FIELD(_deltaTime),
        FIELD(_rotator))
REFLECT(GravityGunRotator, WeaponBarrelRotatorSkin)

void WeaponBarrelRotatorSkin::Init(AbstractWeapon& weapon) {
    WeaponGeometry::Init(weapon);
    _weapon = &weapon;
    if (!NetworkEnviroment::IsServer())
        AddEvent(EventType::OnUpdate);
}

void WeaponBarrelRotatorSkin::OnEnable() {
    WeaponGeometry::OnEnable();
    _currentAngularSpeed = 0;
}

bool WeaponBarrelRotatorSkin::NeedToRotateWeapon() const {
    const GameTime last = _weapon->LastShotTiming; // a match begins without one
    return last != GameTime() && NetworkEnviroment::Now() - last <= GameTime::Milliseconds(_deltaTime);
}

void WeaponBarrelRotatorSkin::OnUpdateEvent() {
    // Unwatched, the barrel keeps its angle and speed and goes on from there later.
    if (!Engine::Display::Current().isWatched)
        return;
    if (_weapon && NeedToRotateWeapon())
        _currentAngularSpeed += _angularAcceleration * deltaTime;
    // Drag also works during fire and so limits the speed: with the default figures at 60 frames a
    // second it settles near 9 * 10 / 60 = 1.5 degrees in a frame.
    _currentAngularSpeed *= _drag;
    const float angle = _rotator->LocalRotation().EulerAngles().z + _currentAngularSpeed;
    _rotator->SetLocalRotation(Engine::Quaternion::Euler(0, 0, Utils::AngleUtils::Normalize360(angle)));
}

bool GravityGunRotator::NeedToRotateWeapon() const {
    const auto* gun = dynamic_cast<const GravityGunWeapon*>(_weapon.Get());
    return gun && gun->State() != GravityGunWeapon::PullingState::Idle;
}

} // namespace Game
