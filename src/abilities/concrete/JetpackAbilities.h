#pragma once

#include "abilities/concrete/ChanceAbility.h"
#include "engine/math/AnimationCurve.h"

namespace Engine {
class SceneObject;
}
namespace Utils {
class AudioClipPlayer;
}
namespace Vexnet {
class AbstractTriggerMessage;
class SyncBoolVarComponent;
class TriggerEmptyComponent;
} // namespace Vexnet

namespace Game {

class Explodable;
class TriggerExplodableComponent;

// Pushes its owner for a while. Everybody hears that, and knows how long it lasts.
class AbstractThrustAbility : public ChanceAbility {
    REFLECTED(AbstractThrustAbility)

public:
    bool IsThrusting() const;

    void UpdateVisual(Character& owner) override;
    void OnDisable() override;

protected:
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;
    void SetThrusting(bool value);
    void PlaySound();
    // In the owner's direction, once in a fixed step.
    static void Push(Character& owner, const Engine::Vector3& impulse);

private:
    void OnSound(Vexnet::AbstractTriggerMessage& message) { PlaySound(); }

    Vexnet::SyncBoolVarComponent* _syncBoolVar = nullptr; // its first variable
    Vexnet::TriggerEmptyComponent* _soundTrigger = nullptr;
    Utils::AudioClipPlayer* _soundPlayer = nullptr;
};

// A leap with a bang where it begins and one where it ends. The device on the owner's back is a detonator.
class Jetpack : public AbstractThrustAbility {
    REFLECTED(Jetpack)

public:
    const AbstractWeapon* WeaponTemplate() const override { return TemplateOf(_detonatorWeaponId); }
    void UpdateVisual(Character& owner) override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void OnDisable() override;

protected:
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;

private:
    Engine::Routine Thrust(Engine::Ref<Character> owner);
    Engine::Vector3 Direction(const Character& owner) const;

    Data::WeaponId _detonatorWeaponId;
    int _spineWeaponHolderIndex = 0;
    Engine::Vector3 _jumpDirection{0, 1, 1}; // how much of the force goes up (y) and ahead (z)
    float _jumpForce = 1000;
    float _jumpTime = 0.3f;            // seconds
    Engine::AnimationCurve _jumpCurve; // of the force over the time, as shares
    Engine::SceneObject* _jumpFireTemplate = nullptr;
    Engine::SceneObject* _slideFireTemplate = nullptr;
    TriggerExplodableComponent* _jumpExlosionTrigger = nullptr;
    Explodable* _jumpExplosion = nullptr;
    TriggerExplodableComponent* _groundingExplosionTrigger = nullptr;
    Explodable* _groundingExplosion = nullptr;
    bool _horizontalForceDependsOnMovementVelocity = true; // else it always goes ahead, or back, with full force

    Engine::Ref<AbstractWeapon> _detonatorWeapon;
    Engine::Ref<Engine::SceneObject> _jumpFire;
    Engine::Ref<Engine::SceneObject> _slideFire;
};

// In the place of the dash: its owner slides on over the ground, crouching.
class JetpackSlide : public AbstractThrustAbility {
    REFLECTED(JetpackSlide)

public:
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void OnDisable() override;

private:
    Engine::Routine Slide(Engine::Ref<Character> owner);
    void StandUp();

    float _slideForce = 5;
    float _slideDuration = 1;           // seconds
    float _crouchExtraDelay = 0.3f;     // afterwards
    Engine::AnimationCurve _slideCurve; // of the force over the time, as shares
    Engine::Vector3 _startSlideJump{0, 100, 0};

    Engine::Ref<Character> _sliding;
};

} // namespace Game
