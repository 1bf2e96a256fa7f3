#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace Engine {

class AudioClip;
class AudioMixerGroup;

// How a source sounds; one assignment carries all of it over to another source.
struct AudioSettings {
    AudioClip* clip = nullptr;
    AudioMixerGroup* outputGroup = nullptr;
    bool mute = false;
    bool loop = false;
    float volume = 1;
    float pitch = 1;        // speed as well; 0 stands still
    float panStereo = 0;    // -1 left to 1 right
    float spatialBlend = 0; // 0: the same everywhere, 1: heard from where the source stands
    float dopplerLevel = 1;
    float spread = 0; // degrees; at 180 the sound has no direction any more
    float minDistance = 1;
    float maxDistance = 500;
    // By the share of the greatest distance. One without keys leaves it at the plain value, or at the natural fall of
    // loudness.
    AnimationCurve customRolloff;
    AnimationCurve customSpatialBlend;
    AnimationCurve customSpread;
};

// Plays a clip. Position and end follow the world's unscaled clock, whether or not anybody can hear it.
class AudioSource : public Component, public AudioSettings {
    REFLECTED(AudioSource)

public:
    AudioSettings& Settings() { return *this; }
    const AudioSettings& Settings() const { return *this; }

    // From the position that was set, or from the start. Nothing plays while the source is off or has no clip.
    void Play();
    void Stop();
    bool IsPlaying() const { return _isPlaying; }
    // Its number in the mix; a new one whenever the sound jumps.
    std::uint64_t VoiceId() const { return _start; }
    // What just began should have done so earlier, between two steps of the clock.
    void BeginEarlier(float seconds) { _begun -= seconds; }

    // Seconds from the start of the clip; 0 after it ended or was stopped.
    float GetTime() const { return static_cast<float>(_time); }
    void SetTime(float seconds);

    void OnDisable() override { Stop(); }

private:
    friend struct AudioPlayback;

    bool _isPlaying = false;
    double _time = 0;
    std::uint64_t _start = 0;
    double _startTime = 0; // where it jumped to; a card may fetch it later
    double _begun = 0;     // when that was, by the unscaled clock
    Vector3 _lastPosition;
};

// The ear of the world; the newest one that is on counts. Without one, every source is heard as if it were close.
class AudioListener : public Component {
    REFLECTED(AudioListener)

public:
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Engine
