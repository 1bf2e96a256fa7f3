/*
 * Plays a car's engine as syncData tells, and a crash after a heavy loss of health. While
 * isEngineStarted holds, the updates let Run go from the start sound to two loops that play
 * together; afterwards Stop fades them out and plays the end once. The source pointers are what
 * tells the phases apart, so they have to be set and cleared together with the players. Where the
 * state comes over the network, Apply writes syncData.
 */
#include "characters/vehicles/VehicleSounds.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/CatchUp.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Health.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"

namespace Game {

using Engine::Mathf::Clamp01;
using Engine::Mathf::Lerp;
using Vexnet::NetworkEnviroment;

REFLECT(VehicleEngineSound, Utils::FastBehaviour, FIELD(_startPlayer), FIELD(_loopPlayer), FIELD(_loopPlayer2),
        FIELD(_endPlayer), FIELD(_startFadeTime), FIELD(_endFadeTime), FIELD(_loopMinPitch), FIELD(_loopMaxPitch),
        FIELD(_loopVolume), FIELD(_loopMinPitch2), FIELD(_loopMaxPitch2), FIELD(_loopVolume2))
REFLECT(SyncVehicleEngineSoundComponent, Vexnet::AbstractSyncComponent)
REFLECT(VehicleDamageSound, Utils::FastBehaviour, FIELD(_health, Engine::MayBeMissing), FIELD(_healthThreshold),
        FIELD(_soundPlayer))

void VehicleEngineSound::SyncData::Fields(Vexnet::Wire& wire) {
    wire.Float(time, 5, 0, 1);
    wire.Bool(isEngineStarted);
}

void SyncVehicleEngineSoundComponent::Apply(VehicleEngineSound::SyncData& from, VehicleEngineSound::SyncData& to,
                                            float t) {
    // The load glides between two records; a yes or no can't, so the later one counts. During a
    // catch-up the loops start directly, and Run, finding _loopSource set, leaves the start sound
    // out.
    Record() = {Lerp(from.time, to.time, t), to.isEngineStarted};
    if (to.isEngineStarted && Vexnet::CatchUp::IsRunning())
        _syncable->PlayLoops();
}

void VehicleEngineSound::Init(int& freeNetworkId, bool registerObject) {
    GetComponent<Vexnet::NetworkIdentity>()->objectId = freeNetworkId++;
    if (registerObject)
        NetworkEnviroment::World().RegisterObject(GetSceneObject());
}

// Run and Stop use the four players without a check, so if one is missing there are no updates.
void VehicleEngineSound::Awake() {
    if (!NetworkEnviroment::IsServer() && _startPlayer && _loopPlayer && _loopPlayer2 && _endPlayer)
        AddEvent(EventType::OnUpdate);
}

void VehicleEngineSound::Run() {
    _endSource = nullptr;
    if (_loopSource)
        return;
    if (!_startSource) {
        _startSource = _startPlayer->Play();
        return;
    }
    const Engine::AudioSource* start = _startSource->clip.Get();
    // The loops wait until the start sound has no more than its fade time left: a clip of 2
    // seconds with a fade of 0.3 hands over at 1.7.
    const auto isLongYet = [&] {
        return start->IsPlaying() && start->clip->Length() - start->GetTime() > _startFadeTime;
    };
    if (!start || !start->clip || isLongYet())
        return;
    _startPlayer->Stop(_startFadeTime);
    PlayLoops();
}

void VehicleEngineSound::PlayLoops() {
    _loopSource = _loopPlayer->Play();
    _loopSource2 = _loopPlayer2->Play();
    _loopTimer = 0;
}

// With these three sources cleared, OnUpdateEvent won't call this again until the engine has been
// started anew.
void VehicleEngineSound::Stop() {
    _startSource = _loopSource = _loopSource2 = nullptr;
    _startPlayer->Stop(_startFadeTime);
    _loopPlayer->Stop(_endFadeTime);
    _loopPlayer2->Stop(_endFadeTime);
    _endSource = _endPlayer->Play(_endFadeTime);
}

void VehicleEngineSound::OnUpdateEvent() {
    if (syncData.isEngineStarted)
        Run();
    else if (!_endSource && (_startSource || _loopSource || _loopSource2))
        Stop();
    _loopTimer += deltaTime;
    const float load = Clamp01(syncData.time);
    // Without a fade time there is nothing to divide by, and the loops have their full volume at
    // once.
    const float fade = _startFadeTime > 0 ? Clamp01(_loopTimer / _startFadeTime) : 1;
    const auto tune = [](const Source* source, float pitch, float volume) {
        if (!source || !source->clip)
            return;
        source->clip->pitch = pitch;
        source->clip->volume = volume;
    };
    // The two shares add up to 1: once faded in, a load of 0.25 gives the first loop 0.75 of its
    // volume and the second 0.25.
    tune(_loopSource, Lerp(_loopMinPitch, _loopMaxPitch, load), fade * (1 - load) * _loopVolume);
    tune(_loopSource2, Lerp(_loopMinPitch2, _loopMaxPitch2, load), fade * load * _loopVolume2);
}

void VehicleEngineSound::OnDisable() {
    FastBehaviour::OnDisable();
    for (Utils::AudioClipPlayer* player : {_startPlayer, _loopPlayer, _loopPlayer2, _endPlayer})
        if (player)
            player->Stop();
    _startSource = _loopSource = _loopSource2 = _endSource = nullptr;
}

void VehicleDamageSound::Start() {
    if (NetworkEnviroment::IsServer() || !_health)
        return;
    _oldValue = _health->GetValue();
    _health->onValueChanged.Add([this](const Health::ChangeInfo& info) {
        if (info.impactDealer.damageType != DamageType::Physics && info.impactDealer.damageType != DamageType::Vehicle)
            return;
        // A loss equal to the threshold is already heard. During a catch-up it stays silent, but
        // the value is still noted for the next hit.
        if (_oldValue - _health->GetValue() >= _healthThreshold && !Vexnet::CatchUp::IsRunning())
            _soundPlayer->Play();
        _oldValue = _health->GetValue();
    });
}

} // namespace Game
