#pragma once

#include "engine/scene/Component.h"
#include "weapons/damage/DamageType.h"

namespace Game {

// What a character can do besides shooting. Its template says how; the records of the catalog name the template.
class AbstractAbility : public Engine::Component {
    REFLECTED(AbstractAbility)

public:
    virtual Game::DamageType DamageType() const { return Game::DamageType::None; }

    // The values that upgrades change, as the interface shows them. An ability overrides those that it has.
    virtual float StackCooldown() const { return _stackCooldown; }
    virtual int MissilesCount() const { return 0; }
    virtual float MissileExplodableRadius() const { return 0; }
    virtual float MissileExplodableForce() const { return 0; }
    virtual float MissileExplodableDamage() const { return 0; }
    virtual float MissileActivationRadius() const { return 0; }
    virtual float MissileLiveDuration() const { return 0; }
    virtual float MissileExplodableLogicRadius() const { return 0; }
    virtual float MissileExplodableLogicDuration() const { return 0; }
    virtual int MissileShotsCount() const { return 0; }
    virtual float WeaponExplodableRadius() const { return 0; }
    virtual float WeaponExplodableForce() const { return 0; }
    virtual float WeaponExplodableDamage() const { return 0; }
    virtual float WeaponPreparationTime() const { return 0; }
    virtual float AfterDeathExplosionDelay() const { return 0; }
    virtual float Duration() const { return 0; }
    virtual float MissileGasCloudDuration() const { return 0; }
    virtual float MissileGasCloudRadius() const { return 0; }
    virtual float DrivenObjectChargeTime() const { return 0; }
    virtual float DrivenObjectMaxXZSpeed() const { return 0; }
    virtual float DetectionRadius() const { return 0; }
    virtual float WeaponRange() const { return 0; }
    virtual float IncomingDamageMultiplier() const { return 0; }
    virtual float RangeWidthMultiplier() const { return 0; }
    virtual float RangeDistanceMultiplier() const { return 0; }
    virtual float ReflectionChance() const { return 0; }

    float _cooldown = 1; // in seconds, after each use
    int _stackCount = 1; // charges
    int _initalStackCount = 1;
    float _stackCooldown = 10; // to regain a charge
};

} // namespace Game
