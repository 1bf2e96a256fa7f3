#pragma once

#include "config/ids/Ids.h"
#include "config/model/AbstractEnum.h"
#include "content/battle/DamageType.h"
#include "engine/math/AnimationCurve.h"
#include "engine/reflect/Reflected.h"

#include <vector>

namespace Engine {
class SceneObject;
}

namespace Game {

// The rules that all battles share: the part of the GameplayConfig that doesn't grow with the modes. Its fields are
// listed there, as data patches mix them. Layer masks have one bit for each physics layer.
class BattleSettings {
public:
    static const BattleSettings& Instance();

    struct NetworkSerializationSettings {
        REFLECTED_RECORD(NetworkSerializationSettings)
        int _selectPresetFractionBits = 5;
        float _maxRespawnTimeAdjustment = 5;
    };

    struct ReviveSettings {
        REFLECTED_RECORD(ReviveSettings)
        float reviveTime = 5;       // of healing until an injured character is up again
        float reviveResetTime = 10; // until the progress is lost when nobody heals
        float reviveHpMul = 0;      // the share of health after it
        bool instantRegeneration = false;
    };

    struct SpawnTemplateOverride {
        REFLECTED_RECORD(SpawnTemplateOverride)
        Engine::SceneObject* templateToOverride = nullptr;
        Engine::SceneObject* newTemplate = nullptr;
    };

    struct CollisionDamageSettings {
        REFLECTED_RECORD(CollisionDamageSettings)
        Engine::AnimationCurve massDamageCurve;
        Engine::AnimationCurve velocityMultCurve;
        Engine::AnimationCurve impulseMultCurve;
        int minCollisionDamage = 100;
        float staticObjectMass = 5000;
        bool printDebugLogs = false;
    };

    const NetworkSerializationSettings& NetworkSerialization() const { return _networkSerialization; }
    float TargetFixedDeltaTime() const { return _targetFixedDeltaTime; }
    float GamepadCameraStickSensitivity() const { return _gamepadCameraStickSensitivity; }
    int InputQueueLength() const { return _inputQueueLength; }
    float InputQueueItemLifetime() const { return _inputQueueItemLifetime; }
    float MaxAfkDuration() const { return _maxAfkDuration; }
    float AfkKickNotificationDisplayDuration() const { return _afkKickNotificationDisplayDuration; }
    Data::EventId OfflineMatchEventId() const { return _offlineMatchEventId; }
    Data::ZombieModeId OfflineZombieModeId() const { return _offlineZombieModeId; }
    Data::BattleRoyaleDataId OfflineBattleRoyaleId() const { return _offlineBattleRoyaleId; }

    // For touch screens: degrees for each pixel, the same way on every size of screen.
    float CameraStickSensetivity() const;
    bool IsControllableDriverSeat(Data::ControllableType type) const;
    // What is spawned in place of a template.
    Engine::SceneObject* GetSpawnTemplate(Engine::SceneObject* original) const;

    int projectileWeaponRaycastLayer = 0; // what shots hit
    int meleeWeaponRaycastLayer = 0;
    int clientPhysicsLayers = 0;
    int characterControllerCastLayer = -1; // ground
    int missileWeaponsWallCheckLayers = 0;
    int blindingFlashBlockesRaycastLayer = 0;
    float sniperKillRange = 15;
    float assistTimeout = 3;
    float respawnImmunityTime = 3;
    Engine::AnimationCurve explosionsDamageCurve = Engine::AnimationCurve::Linear(0, 1, 1, 0);
    Engine::SceneObject* explosionGrassDeformEmitterTemplate = nullptr;
    bool isFriendlyFireEnabled = true;
    ReviveSettings reviveSettings;
    std::vector<DamageType> TransmittedDamageTypes;
    // Steering of driven things.
    float controllableDirectionMaxSpeed = 10000;
    float controllableDirectionSmoothTime = 0.05f;
    float controllableDirectionMaxDelta = 45;
    float controllableTurnSpeed = 100;
    std::vector<Data::ControllableType> driverControllableTypes;
    CollisionDamageSettings collisionDamageSettings;

protected:
    BattleSettings() = default;

    NetworkSerializationSettings _networkSerialization;
    float _targetFixedDeltaTime = 0.017f;
    float _cameraStickSensetivity = 0.04f;
    float _gamepadCameraStickSensitivity = 3.5f;
    int _inputQueueLength = 1;
    float _inputQueueItemLifetime = 0.5f;
    float _maxAfkDuration = 60;
    float _afkKickNotificationDisplayDuration = 5;
    std::vector<SpawnTemplateOverride> _spawnTemplatesOverride;
    Data::EventId _offlineMatchEventId;
    Data::ZombieModeId _offlineZombieModeId;
    Data::BattleRoyaleDataId _offlineBattleRoyaleId;
};

} // namespace Game
