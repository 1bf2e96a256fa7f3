#pragma once

#include "abilities/buffs/BuffApplicator.h"
#include "content/battle/DamageType.h"
#include "engine/object/Ref.h"

#include <vector>

namespace Utils {
class AudioClipPlayer;
class SurfaceMark;
} // namespace Utils

namespace Game {

class AbstractAbility;
class AbstractWeapon;
class ColliderMaterial;
class WeaponModificators;

// An explosion that can go off again and again. Where the match is decided it hurts and pushes what is near, each body
// once; where the match is shown it is seen and heard. What lingers afterwards is the logic effect.
class Explodable : public Engine::Component {
    REFLECTED(Explodable)

public:
    // Whom it reaches, as bits.
    enum class TriggerTargetType : std::uint8_t { None = 0, Character = 1, DynamicObject = 2 };
    static constexpr std::size_t MAX_COLLIDERS_COUNT = 2048;

    // The owner is who gets the credit; none for things that belong to nobody.
    virtual void Explode(const Engine::Vector3& position, const Engine::Quaternion& rotation, Character* owner);
    // Makes the effects for later use, or hides them again.
    virtual void Init();
    // Takes over the ability's upgrades: those of its missiles, or those of the shots of its weapon.
    virtual void SetAbilityOwner(const AbstractAbility* abilityOwner, bool isMissile);
    void ApplyWeaponModificators(const WeaponModificators& modificators);
    virtual void ApplyRadiusModificator(float mult);
    void SetWeaponOwner(const AbstractWeapon* weapon) { _weaponOwner = weapon; }

    // Empty where the match is not decided.
    Engine::BriefList<Engine::Collider*> GetValidTargetsInExplosionRadius(const Character* owner,
                                                                          TriggerTargetType targetTypesMask) const {
        return TargetsInRadius(owner, targetTypesMask, false);
    }

    virtual float CastRadius() const { return _castRadius; }
    float ExplosionRadius() const { return _castRadius * RadiusMult; }
    Game::DamageType DamageType() const { return _damageType; }
    int Damage() const { return _damage; }
    float Force() const { return _force; }
    float LogicEffectRadius() const;
    float LogicEffectDuration() const; // seconds
    bool IsInited() const { return _isInited; }

    void Awake() override { Init(); }

    float RadiusMult = 1; // for the next explosion

protected:
    static bool IsDecidedHere(const Character* owner);

private:
    void MakeVisualEffect();
    void MakeLogicEffect();
    void DealDamage(Character* owner, float upgrade) const;
    void DealForce(Character* owner) const;
    Engine::BriefList<Engine::Collider*> TargetsInRadius(const Character* owner, TriggerTargetType targetTypesMask,
                                                         bool extras) const;
    int DamageFor(const Character* target, const Character* owner) const;
    bool IsSpared(const ColliderMaterial& material, TriggerTargetType targetTypesMask) const;
    void PlaceLogicEffect(Character* owner) const;
    void Show(const Engine::Vector3& position, const Engine::Quaternion& rotation) const;
    void PlaceDecal() const;

    Game::DamageType _damageType = Game::DamageType::FragGrenade;
    int _damage = 0; // below 0 it heals
    bool _useDamageCurve = true;
    bool _canKnock = true;
    bool _forceKnock = false;
    float _knockDuration = 1;
    bool _damageAllies = true;
    bool _fallAllies = true;
    float _forceForAllies = 0; // when they don't fall
    float _force = 0;
    float _upwardsModifier = 0;
    Engine::Vector3 _explosionCenter; // of damage and force
    float _radius = 0;                // at which both have gone down to nothing
    int _mask = -1;
    Engine::SceneObject* _explosionEffectTemplate = nullptr;
    Utils::SurfaceMark* _explosionDecalTemplate = nullptr;
    int _decalsLayerMask = 0;
    float _rayStartOffset = 0.2f;
    float _rayLength = 0.5f;
    bool _customGrassDeform = false;
    bool _lockRotation = false;
    Engine::SceneObject* _logicEffectTemplate = nullptr;
    float _cameraShakePower = 1;
    Utils::AudioClipPlayer* _audioPlayer = nullptr;
    Engine::Vector3 _castCenter; // of the search for targets
    float _castRadius = 0;
    bool _canAffectOwner = true;
    bool _constantForceInRadius = false;
    TriggerTargetType _triggerTargetTypesMask = static_cast<TriggerTargetType>(3);

    bool _isInited = false;
    Engine::Ref<Engine::SceneObject> _visualEffectInstance;
    Engine::Ref<Engine::SceneObject> _logicEffectInstance;
    Engine::Ref<Engine::SceneObject> _decalInsntance;
    bool _deformsGrass = false;
    const AbstractAbility* _abilityOwner = nullptr;
    const AbstractWeapon* _weaponOwner = nullptr;
};

// Gives its buffs to all whom it reaches, whatever these do: dazzles, slows, reveals.
class BlindingFlashExplosion : public Explodable {
    REFLECTED(BlindingFlashExplosion)

public:
    void Explode(const Engine::Vector3& position, const Engine::Quaternion& rotation, Character* owner) override;
    void Init() override;
    void SetAbilityOwner(const AbstractAbility* abilityOwner, bool isMissile) override;
    void ApplyRadiusModificator(float mult) override;
    float CastRadius() const override { return _blindingFlashProcessor.CastMagnitude(); }

private:
    BuffApplicator _blindingFlashProcessor;
};

} // namespace Game
