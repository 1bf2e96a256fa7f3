/*
 * Lists the config's fields for reflection, translates between spawnable templates and their ids,
 * and packs the limits for the wire. An id is an index into _spawnableTemplates, so reordering
 * that list changes the ids.
 */
#include "battle_net/NetworkConfig.h"

#include "engine/base/Log.h"

#include <algorithm>

namespace Vexnet {

// Every data member is listed. A new one needs its own FIELD, or reflection won't know of it.
REFLECT(NetworkConfig::WorldBoundary, Engine::NoBase, FIELD(x), FIELD(y), FIELD(z))
REFLECT(NetworkConfig::InterpolationDelaySettings, Engine::NoBase, FIELD(medianValueForImmediateRewind),
        FIELD(minAcceptablePacketsCount), FIELD(maxAcceptablePacketsCount), FIELD(deviationCoeff), FIELD(rewindDelay))
REFLECT(NetworkConfig, Engine::ConfigAsset, FIELD(OverrideMsInFixedUpdate), FIELD(_msInFixedUpdate),
        FIELD(_syncUpdateInterval), FIELD(_clientSendInterval), FIELD(_serverSendInterval), FIELD(_maxGameTime),
        FIELD(_maxServerConnectionsCount), FIELD(packetSize), FIELD(_maxMsgTypesCount),
        FIELD(_syncConfirmationWaitTime), FIELD(_maxObjectId), FIELD(_maxSpawnablesCount), FIELD(_spawnableTemplates),
        FIELD(_minWorldBoundary), FIELD(_maxWorldBoundary), FIELD(useNewClientInterpolationDelayAlgorithm),
        FIELD(interpolationDelaySettings), FIELD(maxComfortableLatencyDeviation), FIELD(maxComfortableLatencyMedian),
        FIELD(_emulateDelay), FIELD(_emulatedDelays))

Engine::SceneObject* NetworkConfig::GetTemplate(int templateId) const {
    if (templateId >= 0 && templateId < MaxTemplateId())
        return _spawnableTemplates[templateId];
    Engine::Log::Error("Template id {0} is out of range", templateId);
    return nullptr;
}

// The first match wins, so a template listed twice gets the lower index. 0 is also the id of the
// first template, so the result alone doesn't tell a miss.
int NetworkConfig::GetTemplateId(const Engine::SceneObject* obj) const {
    const auto found = std::find(_spawnableTemplates.begin(), _spawnableTemplates.end(), obj);
    if (found != _spawnableTemplates.end())
        return static_cast<int>(found - _spawnableTemplates.begin());
    Engine::Log::Warning("{0} is missing from the registered templates", obj ? obj->name : "Nothing");
    return 0;
}

// An empty list passes, and duplicates are not looked for.
bool NetworkConfig::ValidateSpawnableTemplates(const std::vector<Engine::SceneObject*>& objects) {
    return std::find(objects.begin(), objects.end(), nullptr) == objects.end();
}

// The step is the default one, even while an override is set. maxTemplateId is a count: with 3
// templates it is 3, while the last valid id is 2.
WireLimits NetworkConfig::Limits() const {
    return {.msInFixedUpdate = _msInFixedUpdate,
            .maxGameTime = _maxGameTime,
            .maxMsgTypesCount = _maxMsgTypesCount,
            .maxObjectId = _maxObjectId,
            .maxTemplateId = MaxTemplateId(),
            .packetSize = packetSize};
}

} // namespace Vexnet
