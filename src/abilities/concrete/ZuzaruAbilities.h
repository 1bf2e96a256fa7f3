/*
 * Declares two abilities, one that explodes around its owner and one that reflects part of the
 * bullets hitting him. Each overrides only its own steps of a base ability. The second has its
 * chance scaled by modifiers and returns to a stored base on reset.
 */
#pragma once

#include "abilities/concrete/ChanceAbility.h"
#include "abilities/concrete/ReflectingAbility.h"

namespace Game {

class Explodable;
class TriggerExplodableComponent;

// A blast around its owner.
class ZuzaruEmitter : public ChanceAbility {
    REFLECTED(ZuzaruEmitter)

public:
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;

protected:
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;
    bool HasReasonForAI(const Character& owner) const override;

private:
    // Used together with _explosion, both when listening is set up and when the blast goes off.
    TriggerExplodableComponent* _trigger = nullptr;
    Explodable* _explosion = nullptr;
    Engine::Vector3 _offset;    // along the world's axes
    float _distanceToEnemy = 7; // at which bots use it
};

// Some of the bullets that hit its owner fly back.
class ZuzaruTransformerAbility : public ReflectingAbility {
    REFLECTED(ZuzaruTransformerAbility)

public:
    float ReflectionChance() const override { return _bulletReflectChance; }
    Engine::Sprite* GetActionButtonIcon() const override { return _useIcon; }
    // Lets AddAbilityModificator grant this ability, since its content check refuses those that
    // need a press.
    bool WorksByItself() const override { return true; }

protected:
    void SetOwner(Character& owner) override;
    void OnBulletReflection(const Engine::Vector3& hitPosition, const Engine::Vector3& targetPosition,
                            ProjectileWeapon* weapon) override;
    void InitializeBaseModifiableData() override;
    void ResetModifiers() override;
    void Modify(const Modifiers& modifiers) override;

private:
    float _bulletReflectChance = 0;
    Engine::Sprite* _useIcon = nullptr;

    // Not reflected: it is filled from _bulletReflectChance by InitializeBaseModifiableData and
    // read by ResetModifiers.
    float _bulletReflectChanceBase = 0;
};

} // namespace Game
