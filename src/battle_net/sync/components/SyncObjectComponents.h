#pragma once

#include "battle_net/sync/SyncComponent.h"

namespace Engine {
class AudioSource;
class ClipPlayer;
} // namespace Engine

namespace Vexnet {

// Whether an object is switched on.
class SyncEnabledComponent : public SyncComponent<SyncEnabledComponent, bool> {
    REFLECTED(SyncEnabledComponent)

public:
    static int Number() { return static_cast<int>(MessageType::SyncEnabled); }
    void Capture(bool& state, SyncChanges& changes);
    void Fields(SyncWire& wire, bool& state) { wire.Bool(state); }
    void Apply(bool& from, bool& to, float t);
};

struct AudioSourceState {
    float volume = 0;
    float pitch = 0;
};

class SyncAudioSourceComponent : public SyncComponent<SyncAudioSourceComponent, AudioSourceState> {
    REFLECTED(SyncAudioSourceComponent)

public:
    static int Number() { return static_cast<int>(MessageType::SyncAudioSource); }
    void Capture(AudioSourceState& state, SyncChanges& changes);
    void Fields(SyncWire& wire, AudioSourceState& state);
    void Apply(AudioSourceState& from, AudioSourceState& to, float t);

protected:
    void Prepare() override;

private:
    Engine::AudioSource* _audioSource = nullptr;
};

struct AnimationSyncState {
    float animationTime = 0; // in seconds
    bool resetFlag = false;
};

// How far an object's only clip has run. It never runs backwards on clients unless it was restarted.
class SyncAnimationComponent : public SyncComponent<SyncAnimationComponent, AnimationSyncState> {
    REFLECTED(SyncAnimationComponent)

public:
    static int Number() { return static_cast<int>(MessageType::SyncAnimation); }
    // The side that decides restarts the clip.
    void SwitchResetFlag() { _resetFlag = !_resetFlag; }

    void Capture(AnimationSyncState& state, SyncChanges& changes);
    void Fields(SyncWire& wire, AnimationSyncState& state);
    void Apply(AnimationSyncState& from, AnimationSyncState& to, float t);

    bool _resettable = false;

protected:
    void Prepare() override;

private:
    bool _resetFlag = false;
    Engine::ClipPlayer* _animation = nullptr;
    int _clipLength = 0; // in seconds, rounded up
};

} // namespace Vexnet
