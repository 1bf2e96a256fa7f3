#pragma once

#include "abilities/concrete/ChanceAbility.h"

namespace Game {

class MissileWeapon;

// The character takes the ability's weapon for some shots: it throws grenades, fires a rocket, calls an air strike.
class UseWeaponAbility : public ChanceAbility {
    REFLECTED(UseWeaponAbility)

public:
    const AbstractWeapon* WeaponTemplate() const override { return TemplateOf(_weaponId); }
    int MissilesCount() const override;
    float Duration() const override;
    // Missiles that don't lie or fly around.
    bool HasAbilityCounter() const override { return _hasAbilityCounter; }
    int AbilityCount() const override;
    int AbilityCountMax() const override;
    bool IsUsableInControllables() const override { return _checkForControllable; }
    bool IsAnimationless(const Character& owner) const override;
    void UpdateLogic(Character& owner) override;
    bool CanUse(const Character& owner) const override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;

protected:
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;
    bool HasReasonForAI(const Character& owner) const override;
    MissileWeapon* WeaponOfMissiles() const; // null when it is of another kind

private:
    bool IsTargetForAI(const Character& owner, const Character& other) const;

    Data::WeaponId _weaponId;
    int _shotsCount = 1;
    bool _hasAbilityCounter = false;
    bool _checkForControllable = false; // it works from within a vehicle, too
    // When bots use it: for somebody in a sector before them, and perhaps only in the middle of the level.
    bool _shouldCheckOtherCharacters = true;
    float _activationAngle = 0; // degrees to either side
    float _minUseRadius = 0;
    float _maxUseDistance = 0;
    bool _useOnFellCharacters = true;
    bool _useOnEnemies = true; // otherwise for the own side
    bool _aimForHeal = false;
    float _freeWay = 0; // metres ahead without a wall, for what is thrown or flies there
    bool _useCenterMapDistanceCheck = false;
    float _centerMapDistance = 40;

    Engine::Ref<AbstractWeapon> _weaponInstance;
};

// Shows how many of its interceptors are left.
class MissileDefenseAbility : public UseWeaponAbility {
    REFLECTED(MissileDefenseAbility)

public:
    bool HasAbilityCounter() const override { return true; }
    int AbilityCountMax() const override;
};

// Rockets that home in on the nearest enemy. Without one in reach they stay where they are.
class RocketsUlt : public UseWeaponAbility {
    REFLECTED(RocketsUlt)

public:
    // It also points the rockets at their target.
    bool CanUse(const Character& owner) const override;

private:
    Character* FindTarget(const Character& owner) const;

    float _useRadius = 10;
};

} // namespace Game
