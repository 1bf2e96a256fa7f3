/*
 * Holds the state of a character's bullet shield and the settings for turning bullets back, and
 * tells listeners through events when the shield breaks or a bullet is reflected. Having a shield,
 * its being enabled and its having points left are three separate things.
 */
#pragma once

#include "characters/AbstractLogic.h"
#include "weapons/damage/ColliderMaterial.h"

namespace Game {
class ProjectileWeapon;
}

namespace Game::CharacterLogic {

// What protects the character from bullets: they may be turned back, or end in a shield.
class IncomingLogic : public AbstractLogic {
    REFLECTED(IncomingLogic)

public:
    struct BulletShieldSettings {
        REFLECTED_RECORD(BulletShieldSettings)
        float ShieldAmount() const { return _shieldAmount; }
        void SetShieldAmount(float value) { _shieldAmount = value; }
        float RestorationTime() const { return _restorationTime; }
        float RestorationPause() const { return _restorationPause; }

        float _shieldAmount = 0; // as a share of the character's health
        float _restorationTime = 0;
        float _restorationPause = 0; // seconds after a hit
        std::vector<DamageType> _ignoreDamage;
    };

    bool HasBulletShield() const { return _hasBulletShield; }
    // Looks at the points left, not at IsBulletShieldEnabled. A shield that was shot down is still
    // had, and can be charged again.
    bool IsBulletShieldActive() const { return _hasBulletShield && _bulletShieldRemaining > 0; }
    float BulletShieldRemaining() const { return _bulletShieldRemaining; }
    // Sets the amount as it is, without limiting it to the maximum or raising OnBulletShieldEnd.
    void SetBulletShieldRemaining(float value) { _bulletShieldRemaining = value; }
    void SetBulletShield(const BulletShieldSettings& settings);
    void ChargeBulletShield();
    // The settings and points stay, but ChargeBulletShield then does nothing until SetBulletShield
    // is called again.
    void RemoveBulletShield() { _hasBulletShield = IsBulletShieldEnabled = false; }
    void HandleBulletHit(int damage);
    // Changes nothing here: the reflection is passed on to whoever listens.
    void HandleBulletReflection(const Engine::Vector3& hitPosition, const Engine::Vector3& targetPosition,
                                ProjectileWeapon* weapon) {
        OnBulletReflection.Raise(hitPosition, targetPosition, weapon);
    }
    bool CanReflectDamage(DamageType type) const;

    void ServerUpdate(bool fullUpdate) override;
    void OnRevive() override;

    Engine::Event<> OnBulletShieldEnd;
    Engine::Event<const Engine::Vector3&, const Engine::Vector3&, ProjectileWeapon*> OnBulletReflection;

    float BulletReflectChance = 0;
    float BulletReflectAngle = 10; // degrees, as below
    float BulletShieldReflectAngle = 10;
    float BulletReflectRangeMult = 1;
    ColliderMaterialPreset::BulletHitEffect BulletReflectEffect;
    // Here it decides whether the shield restores itself; charging turns it on again.
    bool IsBulletShieldEnabled = false;

private:
    bool _hasBulletShield = false;
    BulletShieldSettings _bulletShieldSettings;
    float _bulletShieldMax = 0;
    float _bulletShieldRemaining = 0;
    GameTime _bulletShieldLastHitTime;
};

} // namespace Game::CharacterLogic
