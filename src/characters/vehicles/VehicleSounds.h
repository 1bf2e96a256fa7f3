#pragma once

#include "battle_net/LogicSyncComponent.h"
#include "core/audio/AudioManager.h"
#include "core/frame/FastBehaviour.h"

namespace Game {

class Health;

// An engine that is started, idles, revs and dies. Idling and revving are two loops between which the load fades.
class VehicleEngineSound : public Utils::FastBehaviour {
    REFLECTED(VehicleEngineSound)

public:
    struct SyncData {
        bool operator==(const SyncData&) const = default;
        void Fields(Vexnet::Wire& wire);

        float time = 0; // the load, from 0 to 1
        bool isEngineStarted = false;
    };

    // For what is made during a match: takes the next free id.
    void Init(int& freeNetworkId, bool registerObject);

    void Awake() override;
    void OnDisable() override;
    void OnUpdateEvent() override;
    // Without the start.
    void PlayLoops();

    SyncData syncData;

private:
    using Source = Utils::AudioManager::Source;

    void Run();
    void Stop();

    Utils::AudioClipPlayer* _startPlayer = nullptr;
    Utils::AudioClipPlayer* _loopPlayer = nullptr;
    Utils::AudioClipPlayer* _loopPlayer2 = nullptr;
    Utils::AudioClipPlayer* _endPlayer = nullptr;
    float _startFadeTime = 0.3f; // seconds
    float _endFadeTime = 0.5f;
    float _loopMinPitch = 1, _loopMaxPitch = 1, _loopVolume = 1;
    float _loopMinPitch2 = 1, _loopMaxPitch2 = 1, _loopVolume2 = 1;

    Source* _startSource = nullptr;
    Source* _loopSource = nullptr;
    Source* _loopSource2 = nullptr;
    Source* _endSource = nullptr;
    float _loopTimer = 0; // seconds since the loops began
};

class SyncVehicleEngineSoundComponent
    : public LogicSyncComponent<SyncVehicleEngineSoundComponent, VehicleEngineSound::SyncData, VehicleEngineSound> {
    REFLECTED(SyncVehicleEngineSoundComponent)

public:
    static int Number();
    VehicleEngineSound::SyncData& Record() const { return _syncable->syncData; }
    void Apply(VehicleEngineSound::SyncData& from, VehicleEngineSound::SyncData& to, float t);
};

// The crash of a car that hits something hard.
class VehicleDamageSound : public Utils::FastBehaviour {
    REFLECTED(VehicleDamageSound)

public:
    void Start() override;

private:
    Game::Health* _health = nullptr;
    int _healthThreshold = 0; // what must be lost at once
    Utils::AudioClipPlayer* _soundPlayer = nullptr;
    int _oldValue = 0;
};

} // namespace Game
