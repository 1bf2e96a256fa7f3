#include "content/battle/GameplayConfig.h"

#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(GameplayConfig::DeathmatchSettings, Engine::NoBase, FIELD(_gameDuration), FIELD(_overtimeMaxDuration),
        FIELD(_respawnDelay), FIELD(_killScoreMaxValue), FIELD(_winScoreValue), FIELD(_scorePerDeath),
        FIELD(_scorePerMoneyCaseTick), FIELD(_moneyCaseTickInterval), FIELD(_moneyCaseOwnershipResetTime),
        FIELD(_defendersTeamRespawnTimeAdjustment), FIELD(_attackersTeamRespawnTimeAdjustment),
        FIELD(_moneyCaseGroundedRespawnTime), FIELD(_moneyCaseRespawnPoint), FIELD(_moneyCaseToParachuteOffset),
        FIELD(_overtimeMoneyCaseRespawnsAmountToFinishMatch))
REFLECT(GameplayConfig::TeamDeathmatchSettings, Engine::NoBase, FIELD(respawnDelay), FIELD(winScoreValue),
        FIELD(scorePerDeath), FIELD(maxOvertime), FIELD(maxAfkDuration), FIELD(afkKickNotificationDisplayDuration),
        FIELD(priorityTargetKillMultiplier), FIELD(priorityTargetActivationDelay))
REFLECT(GameplayConfig::ControlSettings, Engine::NoBase, FIELD(respawnDelay))
REFLECT(GameplayConfig::SinglePointControlSettings, Engine::NoBase, FIELD(winScore), FIELD(characterRespawnDelay),
        FIELD(shouldPointsBeActiveOnGameStart), FIELD(pointsPerPointCapture))
// In the order of the data patches, so with those of the BattleSettings between them.
REFLECT(GameplayConfig, Engine::ConfigAsset, FIELD(_networkSerialization), FIELD(projectileWeaponRaycastLayer),
        FIELD(meleeWeaponRaycastLayer), FIELD(clientPhysicsLayers), FIELD(characterControllerCastLayer),
        FIELD(missileWeaponsWallCheckLayers), FIELD(blindingFlashBlockesRaycastLayer), FIELD(_targetFixedDeltaTime),
        FIELD(sniperKillRange), FIELD(assistTimeout), FIELD(respawnImmunityTime), FIELD(explosionsDamageCurve),
        FIELD(explosionGrassDeformEmitterTemplate), FIELD(isFriendlyFireEnabled), FIELD(deathmatchSettings),
        FIELD(teamDeathmatchSettings), FIELD(controlSettings), FIELD(singlePointControlSettings, Engine::NoPatch),
        FIELD(reviveSettings), FIELD(TransmittedDamageTypes), FIELD(_cameraStickSensetivity),
        FIELD(_gamepadCameraStickSensitivity), FIELD(_inputQueueLength, Engine::NoPatch),
        FIELD(_inputQueueItemLifetime, Engine::NoPatch), FIELD(_maxAfkDuration),
        FIELD(_afkKickNotificationDisplayDuration), FIELD(controllableDirectionMaxSpeed),
        FIELD(controllableDirectionSmoothTime), FIELD(controllableDirectionMaxDelta), FIELD(controllableTurnSpeed),
        FIELD(driverControllableTypes), FIELD(_spawnTemplatesOverride, Engine::NoPatch), FIELD(_offlineMatchEventId),
        FIELD(_offlineZombieModeId), FIELD(_offlineBattleRoyaleId), FIELD(collisionDamageSettings, Engine::NoPatch))

} // namespace Game
