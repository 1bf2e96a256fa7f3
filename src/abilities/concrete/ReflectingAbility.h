/*
 * Declares the ability that gives its owner bullet reflection and the trigger through which
 * reflections are shown. Logic and display meet only in that trigger's fields.
 */
#pragma once

#include "abilities/AbstractAbility.h"
#include "engine/math/Color.h"
#include "weapons/damage/ColliderMaterial.h"

namespace Vexnet {
class AbstractTriggerMessage;
}

namespace Game {

class ProjectileWeapon;
class TriggerBulletReflectComponent;

// Turns bullets away from its owner, which everybody sees.
class ReflectingAbility : public AbstractAbility {
    REFLECTED(ReflectingAbility)

protected:
    void SetOwner(Character& owner) override;
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;
    // SetOwner binds this through a member pointer, so an override in a derived class is the one
    // that gets called.
    virtual void OnBulletReflection(const Engine::Vector3& hitPosition, const Engine::Vector3& targetPosition,
                                    ProjectileWeapon* weapon);

    // Null until SetOwner; nothing is shown before that.
    Engine::Ref<Character> _owner;

private:
    void ShowReflectedBullet(Vexnet::AbstractTriggerMessage& message);

    TriggerBulletReflectComponent* _bulletReflectTrigger = nullptr;
    float _bulletReflectAngle = 0; // degrees
    float _bulletReflectRangeMult = 1;
    ColliderMaterialPreset::BulletHitEffect _bulletReflectEffect;
    Engine::Color _reflectedBulletTrailColor{0, 0, 0, 0};
};

} // namespace Game
