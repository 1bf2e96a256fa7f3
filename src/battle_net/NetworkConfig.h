/*
 * Holds the settings of the battle network with their defaults and hands them out through getters.
 * A few values are derived on the way: the step length gives way to an override, the longest game
 * is also counted in steps, and the highest template id follows from the list. Limits() bundles
 * the bounds for the wire into a separate record, which doesn't follow later changes made here.
 */
#pragma once

#include "battle_net/BinaryStream.h"
#include "core/frame/ConfigSingleton.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace Vexnet {

// The numbers of the battle network. Both ends of a connection must use the same.
class NetworkConfig : public Utils::ConfigSingleton<NetworkConfig> {
    REFLECTED(NetworkConfig)

public:
    static constexpr int MAX_PACKET_SIZE = 1420;

    struct WorldBoundary {
        REFLECTED_RECORD(WorldBoundary)
        int x = 0, y = 0, z = 0;
    };

    struct InterpolationDelaySettings {
        REFLECTED_RECORD(InterpolationDelaySettings)
        int medianValueForImmediateRewind = 1500;
        int minAcceptablePacketsCount = 3;
        int maxAcceptablePacketsCount = 5;
        float deviationCoeff = 1.5f;
        float rewindDelay = 0.2f;
    };

    // Evaluated at each call, so an override counts at once: 15 by default, 20 while
    // OverrideMsInFixedUpdate is 20.
    int MsInFixedUpdate() const { return OverrideMsInFixedUpdate != 0 ? OverrideMsInFixedUpdate : _msInFixedUpdate; }
    int DefaultMsInFixedUpdate() const { return _msInFixedUpdate; }
    // Counts in default steps, whatever the override, and drops the remainder: 600000 / 15 =
    // 40000. _msInFixedUpdate must not be 0.
    int MaxGameTimePerMsInFixedUpdate() const { return _maxGameTime / _msInFixedUpdate; }
    int SyncUpdateIniterval() const { return _syncUpdateInterval; }
    int ClientSendInterval() const { return _clientSendInterval; }
    int ServerSendInterval() const { return _serverSendInterval; }
    int MaxServerConnectionsCount() const { return _maxServerConnectionsCount; }
    int MaxMsgTypesCount() const { return _maxMsgTypesCount; }
    int SyncConfirmationWaitTime() const { return _syncConfirmationWaitTime; }
    int MaxObjectId() const { return _maxObjectId; }
    int MaxSpawnablesCount() const { return _maxSpawnablesCount; }
    // The number of templates, so one above the highest valid id, and 0 for an empty list.
    int MaxTemplateId() const { return static_cast<int>(_spawnableTemplates.size()); }
    const WorldBoundary& MinWorldBoundary() const { return _minWorldBoundary; }
    const WorldBoundary& MaxWorldBoundary() const { return _maxWorldBoundary; }
    bool EmulateDelay() const { return _emulateDelay; }
    const std::vector<int>& EmulatedDelays() const { return _emulatedDelays; }

    // Null, with an error logged, for an id that no template has.
    Engine::SceneObject* GetTemplate(int templateId) const;
    // 0, with a warning logged, for an object that is no template.
    int GetTemplateId(const Engine::SceneObject* obj) const;
    // Judges the list it is given, not the one held here: true when no entry is null.
    static bool ValidateSpawnableTemplates(const std::vector<Engine::SceneObject*>& objects);

    WireLimits Limits() const;

    int OverrideMsInFixedUpdate = 0; // 0: none
    // Part of Limits(), so a change reaches the wire only when the limits are taken anew.
    int packetSize = 450;
    bool useNewClientInterpolationDelayAlgorithm = false;
    InterpolationDelaySettings interpolationDelaySettings;
    // NetworkInfo::BadConnection compares with this and the next one; only a value above the limit
    // counts as bad.
    int maxComfortableLatencyDeviation = 100;
    // Also the longest silence allowed: with 300, more than 0.3 seconds without a packet make the
    // connection bad.
    int maxComfortableLatencyMedian = 300;

    // All times in ms.
    int _msInFixedUpdate = 15;
    // Two default steps of 15 ms, as are both send intervals below.
    int _syncUpdateInterval = 30;
    int _clientSendInterval = 30;
    int _serverSendInterval = 30;
    int _maxGameTime = 600000;
    int _maxServerConnectionsCount = 64;
    int _maxMsgTypesCount = 128;
    int _syncConfirmationWaitTime = 50;
    int _maxObjectId = 2048;
    int _maxSpawnablesCount = 1024;
    // The index is the template id, so both ends need the same templates in the same order.
    // Nothing here deletes the objects.
    std::vector<Engine::SceneObject*> _spawnableTemplates;
    WorldBoundary _minWorldBoundary{-300, -300, -300};
    WorldBoundary _maxWorldBoundary{300, 300, 300};
    bool _emulateDelay = false;
    std::vector<int> _emulatedDelays{0, 250};
};

} // namespace Vexnet
