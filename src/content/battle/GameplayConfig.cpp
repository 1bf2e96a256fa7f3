#include "content/battle/GameplayConfig.h"

#include "core/settings/GraphicsQualityManager.h"
#include "core/settings/LocalSettings.h"
#include "engine/device/Device.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Game {

REFLECT(GameplayConfig::NetworkSerializationSettings, Engine::NoBase, FIELD(_selectPresetFractionBits),
        FIELD(_maxRespawnTimeAdjustment))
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
REFLECT(GameplayConfig::ReviveSettings, Engine::NoBase, FIELD(reviveTime), FIELD(reviveResetTime), FIELD(reviveHpMul),
        FIELD(instantRegeneration))
REFLECT(GameplayConfig::SpawnTemplateOverride, Engine::NoBase, FIELD(templateToOverride), FIELD(newTemplate))
REFLECT(GameplayConfig::CollisionDamageSettings, Engine::NoBase, FIELD(massDamageCurve), FIELD(velocityMultCurve),
        FIELD(impulseMultCurve), FIELD(minCollisionDamage), FIELD(staticObjectMass), FIELD(printDebugLogs))
// In the order of the data patches.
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

float GameplayConfig::CameraStickSensetivity() const {
    const float dpi = Engine::Device::Info().screenDpi;
    const int width = GraphicsQualityManager::Instance().InitialScreenWidth();
    const float size = dpi > 0 ? static_cast<float>(width) / dpi / 10 : 1;
    return size * _cameraStickSensetivity * LocalSettings::Instance().Sensititvity();
}

bool GameplayConfig::IsControllableDriverSeat(Data::ControllableType type) const {
    return std::find(driverControllableTypes.begin(), driverControllableTypes.end(), type) !=
           driverControllableTypes.end();
}

Engine::SceneObject* GameplayConfig::GetSpawnTemplate(Engine::SceneObject* original) const {
    for (const SpawnTemplateOverride& entry : _spawnTemplatesOverride)
        if (entry.templateToOverride == original)
            return entry.newTemplate;
    return original;
}

} // namespace Game
