#pragma once

#include "battle_net/sync/AbstractSyncComponent.h"
#include "characters/AbstractLogic.h"
#include "characters/geometry/EllipticCone.h"
#include "engine/object/Ref.h"

namespace Game {
class AbstractWeapon;
class AimWeaponSettings;
class BattleEntity;
} // namespace Game

namespace Game::CharacterLogic {

// Finds what the character shoots at, and where.
class AimLogic : public AbstractLogic {
    REFLECTED(AimLogic)

public:
    static constexpr int MAX_AIM_TARGET_INDEX = 7;

    // Each number is a part of its own on the wire.
    struct SyncData {
        static constexpr int PartsCount = 6;
        // Takes over what changed.
        void ApplyCurrentState(const SyncData& other, Vexnet::SyncChanges& changes);
        void Fields(Vexnet::SyncWire& wire);

        float aimProgress = 0;
        float aimedTime = 0; // seconds since the weapon is fully raised at the target
        Engine::Ref<Game::BattleEntity> aimTarget;
        int aimTargetIndex = 0;
        float fireSettingsPower = 0; // how much the weapon's own values for firing count
        bool hasAimPenalty = false;
        bool isBackAim = false;
    };

    int AimLayer() const { return (_layerOverride ? _overrideAimLayer : _aimLayer) & ~EnabledAimLayers; }
    void OverrideAimLayer(int mask);
    float BackAimDamageMult() const { return _backAimDamageMult; }
    Engine::Transform* EnemyAimTarget() const { return _enemyAimTarget; }
    Engine::Transform* PointOfView() const { return _pointOfView; }
    Engine::Transform* GetAimOrigin() const;
    Engine::Vector3 GetPointOfViewPosition() const;
    // From inside a controllable a view cone stays within the range of its weapons.
    Engine::Quaternion GetPointOfViewRotation(const AimWeaponSettings* settings = nullptr) const;
    const Engine::Vector3& AimTarget() const { return _aimTarget; }
    void SetAimTarget(const Engine::Vector3& point) { _aimTarget = point; }
    // The point straight ahead.
    Engine::Vector3 GetManualAimTarget(AbstractWeapon& weapon) const;
    float GetAimTimeAdd(const AbstractWeapon& weapon) const;
    float GetRandomFireAngleAdd(const AbstractWeapon* weapon) const;
    bool IsAiminig() const;

    // Looks for the enemy who is nearest to the middle of the cone and can be seen.
    void UpdateAimTarget(const Utils::EllipticCone& viewCone, const AbstractWeapon& weapon, bool ignoreRaycast);
    void ClearAimTarget();
    // The aim point of the present target.
    Engine::Vector3 TargetPoint() const;
    void FollowTarget();
    // Turns the weapon to what it is to hit.
    void Aim(AbstractWeapon* weapon);

    void OnStart(int& freeNetworkId) override;
    void OnRevive() override;
    void ClientUpdate() override;

    SyncData sync;
    int EnabledAimLayers = 0; // these don't block the aim

private:
    // Aims at the entity if a point of it can be hit that lies nearer to the middle than the best one so far.
    void ConsiderTarget(Game::BattleEntity& entity, const Utils::EllipticCone& viewCone, float rangeMult,
                        bool ignoreRaycast, float& best);
    void UpdatePenalty(const Engine::Vector3& eyes);

    Engine::Transform* _aimOrigin = nullptr;
    Engine::Transform* _enemyAimTarget = nullptr;
    Engine::Transform* _pointOfView = nullptr;
    int _aimLayer = 0;
    float _backAimThreshold = 0.6f;
    float _backAimDamageMult = 1.25f;
    Engine::Vector3 _aimTarget;
    bool _layerOverride = false;
    int _overrideAimLayer = 0;
};

} // namespace Game::CharacterLogic
