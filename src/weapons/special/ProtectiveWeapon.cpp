/*
 * Runs a carried shield. ProtectiveWeapon switches its colliders and their material through
 * UpdateProtection, which is called at the start, when protection is toggled and when the settings
 * are replaced. ProtectiveWeaponCollider turns the impulse of a collision into damage to the
 * owner, whom ApplyOwner has to hand on first.
 */
#include "weapons/special/ProtectiveWeapon.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Collision.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/damage/RigidbodyMaterial.h"

#include <utility>

namespace Game {

REFLECT(ProtectiveWeaponCollider, Utils::FastBehaviour, FIELD(_impulseDamageCurve))
REFLECT(ProtectiveWeapon::DamageReductionSettings, Engine::NoBase, FIELD(_shouldDisableColliderOnInactiveProtection),
        FIELD(_activeProtectionDamageMultiplier), FIELD(_inactiveProtectionDamageMultiplier))
REFLECT(ProtectiveWeapon, AbstractWeapon, FIELD(_colliderMaterial), FIELD(_protectiveWeaponCollider),
        FIELD(_activeProtectionCollider), FIELD(_inactiveProtectionCollider, Engine::MayBeMissing),
        FIELD(_damageReductionSettings))

void ProtectiveWeaponCollider::Awake() {
    // Only the host subscribes, so clients don't take the same damage off a second time.
    if (Vexnet::NetworkEnviroment::IsHost())
        AddEvent(EventType::OnCollisionEnter);
}

void ProtectiveWeaponCollider::OnCollisionEnterEvent(const Engine::Collision& collision) {
    if (!_owner || !collision.rigidbody ||
        collision.relativeVelocity.Magnitude() <= HP_DAMAGE_RELATIVE_VELOCITY_TRESHOLD)
        return;
    // As without a shield: a mate's car or ball does him no harm, and an enemy's is its driver's doing.
    const ImpactDealer dealer = RigidbodyExtensions::GetImpactDealer(collision.rigidbody);
    // A thing with no character behind it passes this test and does hurt.
    if (dealer.character && dealer.character->Team() == _owner->Team())
        return;
    const float impulse = collision.impulse.Magnitude();
    Game::Health& health = *_owner->Health();
    // The curve gives a share of the full health: 0.25 of 200 is 50 points. The cast drops
    // fractions, so a weak hit may cost nothing.
    const auto damage =
        static_cast<int>(_impulseDamageCurve.Evaluate(impulse) * static_cast<float>(health.GetMaxValue()));
    health.SetValue(health.GetValue() - damage, dealer);
}

void ProtectiveWeapon::Awake() {
    AbstractWeapon::Awake();
    UpdateProtection();
}

void ProtectiveWeapon::SetProtectionEnabled(bool value) {
    // Works only on a real change; the first state is set by Awake.
    if (std::exchange(_isProtectionEnabled, value) != value)
        UpdateProtection();
}

void ProtectiveWeapon::OverrideDamageReductionSettings(const DamageReductionSettings& settings) {
    _damageReductionSettings = settings;
    UpdateProtection();
}

void ProtectiveWeapon::UpdateProtection() {
    const bool keepsInactive = !_damageReductionSettings.ShouldDisableColliderOnInactiveProtection();
    // The material is on only while a collider serves the current state.
    _colliderMaterial->SetEnabled(_isProtectionEnabled ? _activeProtectionCollider != nullptr
                                                       : _inactiveProtectionCollider && keepsInactive);
    // With one collider for both states, the second call below would switch it off again just when
    // the shield is raised.
    if (_activeProtectionCollider == _inactiveProtectionCollider)
        return;
    if (_activeProtectionCollider)
        _activeProtectionCollider->SetEnabled(_isProtectionEnabled);
    if (_inactiveProtectionCollider)
        _inactiveProtectionCollider->SetEnabled(!_isProtectionEnabled && keepsInactive);
}

void ProtectiveWeapon::ApplyOwner(Character* owner, bool onSpawn) {
    AbstractWeapon::ApplyOwner(owner, onSpawn);
    _colliderMaterial->character = owner;
    // Without an owner the health is cleared too, so the material doesn't keep that of the last
    // one.
    _colliderMaterial->SetHealth(owner ? owner->Health() : nullptr); // some of it may get through
    if (_protectiveWeaponCollider)
        _protectiveWeaponCollider->ApplyOwner(owner);
}

} // namespace Game
