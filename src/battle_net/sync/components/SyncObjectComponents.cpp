/*
 * Replicates three simple things about an object: whether it is active, the volume and pitch of
 * its audio source, and the time of its clip. Each component marks only part 0, so its values
 * travel together and Fields doesn't ask which are known. The audio and clip components look up
 * their engine component in Prepare, and without one their Apply does nothing.
 */
#include "battle_net/sync/components/SyncObjectComponents.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/audio/AudioSource.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <cmath>

namespace Vexnet {

REFLECT(SyncEnabledComponent, AbstractSyncComponent)
REFLECT(SyncAudioSourceComponent, AbstractSyncComponent)
// The length is listed for readers of components that are gone.
REFLECT(SyncAnimationComponent, AbstractSyncComponent, FIELD(_resettable), FIELD(_resetFlag),
        FIELD(_clipLength, Engine::NoContent))

namespace {

float Between(float from, float to, float t) {
    return from + (to - from) * std::clamp(t, 0.0f, 1.0f);
}

} // namespace

void SyncEnabledComponent::Capture(bool& state, SyncChanges& changes) {
    changes.Take(0, state, IsActiveSelf());
}

void SyncEnabledComponent::Apply(bool& from, bool& to, float t) {
    // A flag can't be blended, so the old one holds until the interval is nearly over: from on to
    // off, t = 0.5 still shows on and t = 1 shows off.
    SetObjectActive(from == to || t > 0.99f ? to : from);
}

void SyncAudioSourceComponent::Prepare() {
    _audioSource = GetComponent<Engine::AudioSource>();
}

void SyncAudioSourceComponent::Capture(AudioSourceState& state, SyncChanges& changes) {
    if (!_audioSource)
        return;
    changes.Take(0, state.volume, _audioSource->volume, 0.01f);
    changes.Take(0, state.pitch, _audioSource->pitch, 0.01f);
}

void SyncAudioSourceComponent::Fields(SyncWire& wire, AudioSourceState& state) {
    wire.Float(state.volume, 6, 0, 1);
    wire.Float(state.pitch, 6, 0, 3);
}

void SyncAudioSourceComponent::Apply(AudioSourceState& from, AudioSourceState& to, float t) {
    if (!_audioSource)
        return;
    _audioSource->volume = Between(from.volume, to.volume, t);
    _audioSource->pitch = Between(from.pitch, to.pitch, t);
}

void SyncAnimationComponent::Prepare() {
    _animation = GetComponent<Engine::ClipPlayer>();
    if (!_animation || !_animation->clip)
        return;
    // This is the upper bound of the time on the wire, so it is set before the client check below:
    // both ends need the same range. A clip of 2.3 seconds gives 3.
    _clipLength = static_cast<int>(std::ceil(_animation->clip->length));
    if (!NetworkEnviroment::IsClientBehaviour(NetworkIdentity()))
        return;
    _animation->animatePhysics = false;
    // At speed 0 the clip plays but doesn't advance by itself; Apply sets its time.
    _animation->speed = 0;
    _animation->Play();
}

void SyncAnimationComponent::Capture(AnimationSyncState& state, SyncChanges& changes) {
    const float now = _animation ? _animation->GetTime() : 0;
    if (!changes.IsForced() && std::abs(state.animationTime - now) <= 0.01f)
        return;
    state.animationTime = now;
    if (_resettable)
        state.resetFlag = _resetFlag;
    changes.Mark(0);
}

void SyncAnimationComponent::Fields(SyncWire& wire, AnimationSyncState& state) {
    wire.Float(state.animationTime, 6, 0, _clipLength);
    if (_resettable)
        wire.Bool(state.resetFlag);
}

void SyncAnimationComponent::Apply(AnimationSyncState& from, AnimationSyncState& to, float t) {
    if (!_animation)
        return;
    // Nothing lies between the end of one run and the start of the next.
    const AnimationSyncState& start = _resettable && from.resetFlag != to.resetFlag ? to : from;
    // After a restart from 4.8 to 0.2 seconds, start is already the new state, so this is 0.2 for
    // any t.
    const float time = Between(start.animationTime, to.animationTime, t);
    const bool isRestarted = _resettable && _resetFlag != to.resetFlag;
    _animation->SetTime(isRestarted ? time : std::max(time, _animation->GetTime()));
    // Remembered so that further states with this flag count as the same run.
    if (isRestarted)
        _resetFlag = to.resetFlag;
}

} // namespace Vexnet
