#pragma once

#include "config/model/AbstractEnum.h"
#include "content/battle/DamageType.h"
#include "core/frame/ConfigSingleton.h"
#include "engine/math/AnimationCurve.h"

#include <vector>

namespace Engine {
class SceneObject;
}

namespace Game {

// The rules that all battles share. Layer masks have one bit for each physics layer.
class GameplayConfig : public Utils::ConfigSingleton<GameplayConfig> {
    REFLECTED(GameplayConfig)

public:
    struct NetworkSerializationSettings {
        REFLECTED_RECORD(NetworkSerializationSettings)
        int _selectPresetFractionBits = 5;
        float _maxRespawnTimeAdjustment = 5;
    };

    // The mode with the money case. Times are in seconds, here and below.
    class DeathmatchSettings {
    public:
        REFLECTED_RECORD(DeathmatchSettings)

        int GameDuration() const { return _gameDuration; }
        int OvertimeMaxDuration() const { return _overtimeMaxDuration; }
        float RespawnDelay() const { return _respawnDelay; }
        int KillScoreMaxValue() const { return _killScoreMaxValue; }
        int WinScoreValue() const { return _winScoreValue; }
        int ScorePerDeath() const { return _scorePerDeath; }
        int ScorePerMoneyCaseTick() const { return _scorePerMoneyCaseTick; }
        int MoneyCaseTickInterval() const { return _moneyCaseTickInterval; }
        float MoneyCaseOwnershipResetTime() const { return _moneyCaseOwnershipResetTime; }
        float DefendersTeamRespawnTimeAdjustment() const { return _defendersTeamRespawnTimeAdjustment; }
        float AttackersTeamRespawnTimeAdjustment() const { return _attackersTeamRespawnTimeAdjustment; }
        int MoneyCaseGroundedRespawnTime() const { return _moneyCaseGroundedRespawnTime; }
        const Engine::Vector3& MoneyCaseRespawnPoint() const { return _moneyCaseRespawnPoint; }
        const Engine::Vector3& MoneyCaseToParachuteOffset() const { return _moneyCaseToParachuteOffset; }
        int OvertimeMoneyCaseRespawnsAmountToFinishMatch() const {
            return _overtimeMoneyCaseRespawnsAmountToFinishMatch;
        }

    private:
        int _gameDuration = 300;
        int _overtimeMaxDuration = 300;
        float _respawnDelay = 8;
        int _killScoreMaxValue = 99;
        int _winScoreValue = 100;
        int _scorePerDeath = 2;
        int _scorePerMoneyCaseTick = 1;
        int _moneyCaseTickInterval = 6;
        float _moneyCaseOwnershipResetTime = 8;
        float _defendersTeamRespawnTimeAdjustment = 1;
        float _attackersTeamRespawnTimeAdjustment = -3;
        int _moneyCaseGroundedRespawnTime = 30;
        Engine::Vector3 _moneyCaseRespawnPoint{0, 10, 0};
        Engine::Vector3 _moneyCaseToParachuteOffset;
        int _overtimeMoneyCaseRespawnsAmountToFinishMatch = 2;
    };

    struct TeamDeathmatchSettings {
        REFLECTED_RECORD(TeamDeathmatchSettings)
        float respawnDelay = 8;
        int winScoreValue = 100;
        int scorePerDeath = 2;
        int maxOvertime = 180;
        float maxAfkDuration = 60;
        float afkKickNotificationDisplayDuration = 5;
        int priorityTargetKillMultiplier = 2;
        float priorityTargetActivationDelay = 5;
    };

    struct ControlSettings {
        REFLECTED_RECORD(ControlSettings)
        float respawnDelay = 9;
    };

    struct SinglePointControlSettings {
        REFLECTED_RECORD(SinglePointControlSettings)
        int winScore = 100;
        float characterRespawnDelay = 9;
        bool shouldPointsBeActiveOnGameStart = false;
        int pointsPerPointCapture = 1;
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
    DeathmatchSettings deathmatchSettings;
    TeamDeathmatchSettings teamDeathmatchSettings;
    ControlSettings controlSettings;
    SinglePointControlSettings singlePointControlSettings;
    ReviveSettings reviveSettings;
    std::vector<DamageType> TransmittedDamageTypes;
    // Steering of driven things.
    float controllableDirectionMaxSpeed = 10000;
    float controllableDirectionSmoothTime = 0.05f;
    float controllableDirectionMaxDelta = 45;
    float controllableTurnSpeed = 100;
    std::vector<Data::ControllableType> driverControllableTypes;
    CollisionDamageSettings collisionDamageSettings;

private:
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
