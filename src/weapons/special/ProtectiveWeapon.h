#pragma once

#include "engine/math/AnimationCurve.h"
#include "weapons/AbstractWeapon.h"

namespace Game {

class ColliderMaterial;

// Lets heavy things that hit a shield hurt the one behind it.
class ProtectiveWeaponCollider : public Utils::FastBehaviour {
    REFLECTED(ProtectiveWeaponCollider)

public:
    static constexpr float HP_DAMAGE_RELATIVE_VELOCITY_TRESHOLD = 0.1f;

    void ApplyOwner(Character* owner) { _owner = owner; }

    void Awake() override;
    void OnCollisionEnterEvent(const Engine::Collision& collision) override;

private:
    Engine::AnimationCurve _impulseDamageCurve; // the share of the whole health by the impulse
    Engine::Ref<Character> _owner;
};

// A shield that is carried. It never attacks. Raised, it covers with one collider, lowered with another one or not at
// all.
class ProtectiveWeapon : public AbstractWeapon {
    REFLECTED(ProtectiveWeapon)

public:
    class DamageReductionSettings {
    public:
        REFLECTED_RECORD(DamageReductionSettings)

        DamageReductionSettings() = default;
        DamageReductionSettings(bool shouldDisableCollider, float activeMultiplier, float inactiveMultiplier)
            : _shouldDisableColliderOnInactiveProtection(shouldDisableCollider),
              _activeProtectionDamageMultiplier(activeMultiplier),
              _inactiveProtectionDamageMultiplier(inactiveMultiplier) {}

        bool ShouldDisableColliderOnInactiveProtection() const { return _shouldDisableColliderOnInactiveProtection; }
        float ActiveProtectionDamageMultiplier() const { return _activeProtectionDamageMultiplier; }
        float InactiveProtectionDamageMultiplier() const { return _inactiveProtectionDamageMultiplier; }

    private:
        bool _shouldDisableColliderOnInactiveProtection = false;
        float _activeProtectionDamageMultiplier = 0;
        float _inactiveProtectionDamageMultiplier = 0;
    };

    bool IsProtectionEnabled() const { return _isProtectionEnabled; }
    void SetProtectionEnabled(bool value);
    void OverrideDamageReductionSettings(const DamageReductionSettings& settings);

    void ApplyOwner(Character* owner, bool onSpawn) override;
    void UpdateViewCones(const Character&, AbstractWeaponSettings&) override {}
    void ResetAmmo(const Character*) override {}
    void Awake() override;

protected:
    void MakeAttack(Character*, GameTime) override {}
    bool CheckCanAttack(const Character*) override { return false; }
    void TriggerTrigger() override {}

private:
    void UpdateProtection();

    ColliderMaterial* _colliderMaterial = nullptr;
    ProtectiveWeaponCollider* _protectiveWeaponCollider = nullptr;
    Engine::Collider* _activeProtectionCollider = nullptr; // may be the same as the inactive one
    Engine::Collider* _inactiveProtectionCollider = nullptr;
    DamageReductionSettings _damageReductionSettings;
    bool _isProtectionEnabled = false;
};

} // namespace Game
