#pragma once

#include "weapons/WeaponGeometry.h"

namespace Game {

class GravityGunWeapon;

// A model whose barrel spins while the weapon fires.
class WeaponBarrelRotatorSkin : public WeaponGeometry {
    REFLECTED(WeaponBarrelRotatorSkin)

public:
    void Init(AbstractWeapon& weapon) override;
    void OnEnable() override;
    void OnUpdateEvent() override;

protected:
    virtual bool NeedToRotateWeapon() const;

    Engine::Ref<AbstractWeapon> _weapon;

private:
    float _angularAcceleration = 10; // gained in a second of fire
    float _drag = 0.9f;              // what is left of the speed after a frame
    int _deltaTime = 100;            // ms of game time after a shot in which it still speeds up
    Engine::Transform* _rotator = nullptr;

    float _currentAngularSpeed = 0; // degrees in a frame
};

// Spins while the gun holds something.
class GravityGunRotator : public WeaponBarrelRotatorSkin {
    REFLECTED(GravityGunRotator)

protected:
    bool NeedToRotateWeapon() const override;
};

} // namespace Game
