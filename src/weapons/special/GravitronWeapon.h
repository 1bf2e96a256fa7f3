#pragma once

#include "characters/CharacterRelations.h"
#include "engine/math/AnimationCurve.h"
#include "weapons/AbstractWeapon.h"

namespace Engine {
class Rigidbody;
}

namespace Utils {
class Box;
}

namespace Game {

// Everything in a box before the character.
class GravitronTargetsSelector : public AbstractTargetSelector<std::vector<Engine::Collider*>, Character> {
    REFLECTED(GravitronTargetsSelector)

public:
    Engine::Vector3 Size() const override;
    std::vector<Engine::Collider*> Select(const Character* initiator) const override;
    float Distance() const { return GetTransform().LocalPosition().x; } // of the middle

private:
    Utils::Box* _box = nullptr;
    int _targetsSelectorLayerMask = 0;
    int _maxAffectedEntitiesAmount = 0;
};

// What is seen of the wave before it pushes.
class GravitronEffect : public Utils::FastBehaviour {
    REFLECTED(GravitronEffect)

public:
    void RegisterObject(int networkId);
};

// Throws what is before its owner towards his line of fire, and disperses gas.
class GravitronWeapon : public AbstractWeapon {
    REFLECTED(GravitronWeapon)

public:
    float MuzzleFlashDelay() const override { return AbstractWeapon::MuzzleFlashDelay() + _forceActivationDelay; }
    Engine::Vector3 TargetsSelectorSize() const { return _targetsSelector->Size(); }

protected:
    void MakeAttack(Character* owner, GameTime time) override;
    void OnSpawn(const Order& order, const Game::WeaponData& data) override;

private:
    Engine::Routine AttackRoutine(Character* owner);
    void ProcessAttack(Character& owner) const;
    void Throw(const Character& owner, Engine::Rigidbody& body, const Engine::Vector3& velocity,
               const Engine::Vector3& spin) const;
    Engine::Vector3 VelocityFor(const Engine::Vector3& target, const Engine::Transform& owner) const;

    GravitronEffect* _visualEffectTemplate = nullptr;
    GravitronTargetsSelector* _targetsSelector = nullptr;
    float _visualActivationDelay = 0;           // seconds
    float _forceActivationDelay = 0;            // seconds
    float _force = 0;                           // metres per second
    Engine::Vector2 _forceDirectionModifier;    // degrees about the owner's forward and up axes
    Engine::AnimationCurve _forceDistanceCurve; // over the distance from the line of fire, 1 at the box's side
    bool _applyRandomTorque = false;
    Engine::Vector3 _randomTorque; // the whole range of each axis
    bool _affectGas = true;
    float _knockDuration = 0; // seconds that enemies lie on the ground; 0: they stay on their feet

    Engine::Ref<GravitronEffect> _visualEffectInstance;
};

} // namespace Game
