#include "content/battle/BattleSettings.h"

#include "content/battle/GameplayConfig.h"
#include "core/settings/GraphicsQualityManager.h"
#include "core/settings/LocalSettings.h"
#include "engine/device/Device.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Game {

REFLECT(BattleSettings::NetworkSerializationSettings, Engine::NoBase, FIELD(_selectPresetFractionBits),
        FIELD(_maxRespawnTimeAdjustment))
REFLECT(BattleSettings::ReviveSettings, Engine::NoBase, FIELD(reviveTime), FIELD(reviveResetTime), FIELD(reviveHpMul),
        FIELD(instantRegeneration))
REFLECT(BattleSettings::SpawnTemplateOverride, Engine::NoBase, FIELD(templateToOverride), FIELD(newTemplate))
REFLECT(BattleSettings::CollisionDamageSettings, Engine::NoBase, FIELD(massDamageCurve), FIELD(velocityMultCurve),
        FIELD(impulseMultCurve), FIELD(minCollisionDamage), FIELD(staticObjectMass), FIELD(printDebugLogs))

const BattleSettings& BattleSettings::Instance() {
    return GameplayConfig::Instance();
}

float BattleSettings::CameraStickSensetivity() const {
    const float dpi = Engine::Device::Info().screenDpi;
    const int width = GraphicsQualityManager::Instance().InitialScreenWidth();
    const float size = dpi > 0 ? static_cast<float>(width) / dpi / 10 : 1;
    return size * _cameraStickSensetivity * LocalSettings::Instance().Sensititvity();
}

bool BattleSettings::IsControllableDriverSeat(Data::ControllableType type) const {
    return std::find(driverControllableTypes.begin(), driverControllableTypes.end(), type) !=
           driverControllableTypes.end();
}

Engine::SceneObject* BattleSettings::GetSpawnTemplate(Engine::SceneObject* original) const {
    for (const SpawnTemplateOverride& entry : _spawnTemplatesOverride)
        if (entry.templateToOverride == original)
            return entry.newTemplate;
    return original;
}

} // namespace Game
