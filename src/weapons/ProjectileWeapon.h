#pragma once

#include "abilities/buffs/BuffApplicator.h"
#include "engine/physics/Physics.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/damage/DamageSettings.h"

#include <map>
#include <optional>

namespace Game {

class BulletTrailsSystem;
class ColliderMaterial;
class ProjectileBulletExplodable;

// A gun whose bullets arrive at once. Each shot draws its bullets from a generator that starts anew from the shot's
// time, so that every device sees the same ones. Where the match is decided, a first pass over them does the damage and
// a second one moves and shows.
class ProjectileWeapon : public AbstractWeapon {
    REFLECTED(ProjectileWeapon)

public:
    // A look of the bullets' ways.
    struct TrailTemplateSettings {
        REFLECTED_RECORD(TrailTemplateSettings)
        BulletTrailsSystem* trailTemplate = nullptr; // "template" in content files
        float propability = 1;                       // the share of bullets that leave it
        Engine::Ref<BulletTrailsSystem> instance;
    };

    Utils::EllipticCone* FireCone() const { return _fireCone; }
    ProjectileBulletExplodable* BulletExplodable() const { return _bulletExplodable; }

    void Aim(const Engine::Vector3& point) override { _fireCone->LookAt(point); }
    const std::vector<Data::BuffId>& WeaponBuffs() const { return _weaponBuffs; }
    virtual float LaserBeamScale() const { return _laserBeamScale; }
    void ResetModifiedValues() override;
    void ApplyOwner(Character* owner, bool onSpawn) override;
    void Awake() override;
    void OnLateUpdateEvent() override;

    // The first thing that stops a shot: it passes through the owner's team.
    static std::optional<Engine::RaycastHit> Raycast(const Character* owner, Engine::Vector3 origin,
                                                     const Engine::Vector3& direction, float maxDistance,
                                                     const Engine::PhysicsFilter& filter);

    // Draws the way of a bullet that went on elsewhere, such as one that a shield threw back.
    void SpawnBulletTrail(const Engine::Vector3& startPosition, const Engine::Vector3& endPosition,
                          const Engine::Color& startColor) const;

protected:
    void MakeAttack(Character* owner, GameTime time) override;
    void OnSpawn(const Order& order, const Game::WeaponData& data) override;
    void TriggerTrigger() override;
    Engine::Transform* LaserBeam() const { return _laserBeam; } // null until there is one
    bool IsLaserBeamShown() const;

private:
    enum class Pass { Logic, Show };

    void ApplyBuffs(Character& target, Character& owner) const;
    void MakeShots(const ProjectileWeaponSettings* settings, Character* owner, GameTime time, Pass pass);
    Engine::Vector3 DrawTarget(const ProjectileWeaponSettings* settings, const Character* owner, float column,
                               Engine::Random& random) const;
    int GetDamage(const ProjectileWeaponSettings* settings, const Health& health, int bulletsCount) const;
    void ThrowBack(const ColliderMaterial& material, const Engine::RaycastHit& hit, const Engine::Vector3& direction);
    void ShowBulletTrail(const Character* owner) const;

    DamageSettings _damageSettings;
    Utils::EllipticCone* _fireCone = nullptr;
    Engine::Transform* _bulletStart = nullptr;
    ProjectileBulletExplodable* _bulletExplodable = nullptr; // goes off where a bullet ends
    int _minBulletsPerShotCount = 1;
    int _maxBulletsPerShotCount = 1; // not reached, unless both are the same
    bool _evenDistribution = false;
    float _bulletHitForceImpact = 0;
    BuffUpgrades _buffUpgrades;             // of its ability
    std::vector<Data::BuffId> _weaponBuffs; // for everybody whom a bullet hurts
    std::vector<TrailTemplateSettings> _bulletTrails;
    std::vector<TrailTemplateSettings> _localCharacterBulletTrails; // in their place for the player's own eyes
    Engine::SceneObject* _laserBeamTemplate = nullptr;              // one metre long
    float _laserBeamScale = 2;                                      // how wide and high
    float _laserBeamMaxAngle = 15; // degrees by which it may leave the barrel's direction
    bool _isLaserVisibleLocalOnly = true;
    int _laserBeamLayerMask = 0; // what stops it
    int _maxBulletHitsCount = 1; // that are heard
    Engine::Vector3 _bulletFinalPosition;
    Engine::Transform* _laserBeam = nullptr;
    Engine::Ref<Character> _owner; // whose aim the beam shows
    int _randomSeed = -1;
};

} // namespace Game
