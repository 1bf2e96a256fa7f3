/*
 * Moves playing sources along the world's clock and describes them to the sound mix as voices.
 * Play puts a source into the list of its world; Advance moves it on in the input phase and drops
 * it at its end, and Publish hands over the whole list in the draw phase. Without a connected mix
 * positions and ends go on just the same, only no voices are made.
 */
#include "engine/audio/AudioSource.h"

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/SoundMix.h"
#include "engine/object/Ref.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Transform.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Engine {

REFLECT(AudioSource, Component, FIELD(clip), FIELD(outputGroup), FIELD(mute), FIELD(loop), FIELD(volume), FIELD(pitch),
        FIELD(panStereo), FIELD(spatialBlend), FIELD(dopplerLevel), FIELD(spread), FIELD(minDistance),
        FIELD(maxDistance), FIELD(customRolloff), FIELD(customSpatialBlend), FIELD(customSpread))
REFLECT(AudioListener, Component)

// What plays in a world.
struct AudioPlayback {
    AudioPlayback() {
        // Both calls keep this pointer, so the object must stay where it was built.
        World::Current().AddCall(Phase::Input, [this] { Advance(); });
        World::Current().AddCall(Phase::Draw, [this] { Publish(); });
    }

    void Advance();
    void Publish();
    SoundMix::Voice MakeVoice(AudioSource& source) const;

    std::vector<AudioSource*> playing;
    std::vector<SoundMix::Voice> ended; // in this frame
    std::vector<AudioListener*> listeners;
    Vector3 lastEar;
    std::uint64_t starts = 0;
    std::shared_ptr<SoundMix> output;
};

namespace {

const WorldLocal<AudioPlayback> playback;

// 0 decibels give 1, -20 give 0.1.
float Gain(float decibels) {
    return std::pow(10.0f, decibels / 20);
}

// One held group anywhere up the chain stops the source: it stays in the list and keeps its
// position. A negative pitch counts as standing still.
float SpeedOf(const AudioSource& source) {
    for (const AudioMixerGroup* group = source.outputGroup; group; group = group->parent)
        if (group->isHeld)
            return 0;
    return std::max(source.pitch, 0.0f);
}

float At(const AnimationCurve& curve, float share, float plain) {
    return curve.keys.empty() ? plain : curve.Evaluate(share);
}

// How much higher a tone sounds when the two come closer to each other. What is faster has jumped to another place.
float Doppler(const Vector3& toSource, const Vector3& earVelocity, const Vector3& sourceVelocity, float level) {
    constexpr float speedOfSound = 340, fastest = 100;
    if (earVelocity.Magnitude() > fastest || sourceVelocity.Magnitude() > fastest)
        return 1;
    // The level scales the velocities' share: at 0 both sums are 340 and the pitch stays. At level
    // 1, an ear nearing a resting source at 34 metres a second gives 374 / 340 = 1.1.
    const Vector3 way = toSource.Normalized() * level;
    const float ear = speedOfSound + Vector3::Dot(way, earVelocity);
    const float source = speedOfSound + Vector3::Dot(way, sourceVelocity);
    return std::clamp(ear / std::max(source, 1.0f), 0.5f, 2.0f);
}

} // namespace

void AudioPlayback::Advance() {
    const auto isOver = [this](AudioSource* source) {
        // Without a clip the length is 0, so the source ends in this step, even when it loops.
        const double length = source->clip ? source->clip->Length() : 0;
        source->_time += static_cast<double>(Time::UnscaledDeltaTime()) * SpeedOf(*source);
        if (source->_time < length)
            return false;
        if (source->loop && length > 0) {
            // Keeps what ran over: 2.3 seconds in a clip of 2 go on at 0.3. The voice keeps its
            // number, as a loop is no jump.
            source->_time = std::fmod(source->_time, length);
            return false;
        }
        // The source is about to leave the list, so its last voice waits in ended for Publish.
        // Only with an output, because Publish empties ended only then and it would grow without
        // bound.
        if (output && source->clip) {
            ended.push_back(MakeVoice(*source));
            ended.back().isEnding = true;
        }
        source->_isPlaying = false;
        source->_time = 0;
        return true;
    };
    std::erase_if(playing, isOver);
}

void AudioPlayback::Publish() {
    if (!output)
        return;
    std::vector<SoundMix::Voice> voices = std::exchange(ended, {});
    voices.reserve(voices.size() + playing.size());
    for (AudioSource* source : playing)
        if (source->clip)
            voices.push_back(MakeVoice(*source));
    output->SetVoices(std::move(voices), Time::UnscaledTime());
    // After the voices are made: the Doppler effect needs the ear's position from the frame
    // before.
    if (!listeners.empty())
        lastEar = listeners.back()->WorldPosition();
}

// The source must have a clip; both callers check that. The first voice of a clip may read its
// file here, through Samples().
SoundMix::Voice AudioPlayback::MakeVoice(AudioSource& source) const {
    SoundMix::Voice voice{.id = source._start,
                          .samples = source.clip->Samples(),
                          .start = source._startTime,
                          .begun = source._begun,
                          .pitch = SpeedOf(source),
                          .loop = source.loop};
    float loudness = source.mute ? 0 : source.volume;
    for (const AudioMixerGroup* group = source.outputGroup; group; group = group->parent) {
        // Gains multiply up the chain, so two groups at -20 decibels leave 0.01; of the cutoffs
        // the lowest wins.
        loudness *= group->isHeld ? 0 : Gain(group->volume);
        voice.cutoff = std::min(voice.cutoff, group->frequency);
    }
    float pan = source.panStereo;
    const Vector3 position = source.WorldPosition();
    if (!listeners.empty()) {
        const Transform& ear = listeners.back()->GetTransform();
        const Vector3 toSource = position - ear.Position();
        const float distance = toSource.Magnitude();
        const float share = source.maxDistance > 0 ? distance / source.maxDistance : 1;
        const float nearest = std::max(source.minDistance, 0.01f);
        // Towards the greatest distance it fades out altogether.
        constexpr float fading = 0.4f; // of that distance
        // With distances of 1 and 500, a source 10 metres away has 0.1. At 400 metres the share is
        // 0.8, and fading halves 0.0025 to 0.00125.
        const float natural = nearest / std::max(distance, nearest) * Mathf::Clamp01((1 - share) / fading);
        const float blend = Mathf::Clamp01(At(source.customSpatialBlend, share, source.spatialBlend));
        loudness *= Mathf::Lerp(1, At(source.customRolloff, share, natural), blend);
        const float direction = 1 - At(source.customSpread, share, source.spread) / 180;
        // The head lets through some of what is beside it.
        constexpr float farthestTurn = 0.75f;
        // Straight to the right, with no spread and full blend, this adds 0.75: the left ear gets
        // 0.25 and the right one stays at 1.
        pan += Vector3::Dot(ear.Right(), toSource.Normalized()) * direction * blend * farthestTurn;
        // Air swallows what is high, and so does the ear for what is behind it.
        constexpr float clear = 22000, third = 45; // hertz; metres after which a third of it is left
        constexpr float behind = 0.6f, wholly = 3; // share of it that is heard from there; metres
        // The product is in metres, as toSource isn't normalized: 1.5 metres behind give 0.8, 3 or
        // more give 0.6.
        const float side = Mathf::Lerp(1, behind, Mathf::Clamp01(-Vector3::Dot(ear.Forward(), toSource) / wholly));
        voice.cutoff = std::min(voice.cutoff, Mathf::Lerp(clear, clear * std::exp(-distance / third) * side, blend));
        // A frame that took no time has no velocities; dividing by it must not happen.
        if (const float seconds = Time::UnscaledDeltaTime(); seconds > 0)
            voice.pitch *= Doppler(toSource, (ear.Position() - lastEar) / seconds,
                                   (position - source._lastPosition) / seconds, source.dopplerLevel * blend);
    }
    // Only now, since the velocity above is measured from the old value.
    source._lastPosition = position;
    voice.left = loudness * Mathf::Clamp01(1 - pan);
    voice.right = loudness * Mathf::Clamp01(1 + pan);
    return voice;
}

void SoundMix::Connect(std::shared_ptr<SoundMix> mix) {
    playback->output = std::move(mix);
}

void AudioSource::Play() {
    if (!clip || !IsActiveAndEnabled())
        return;
    // A playing source starts over and is already in the list; a second entry would advance it
    // twice a frame.
    if (_isPlaying)
        _time = 0;
    else
        playback->playing.push_back(this);
    _isPlaying = true;
    _start = ++playback->starts;
    _startTime = _time;
    _begun = Time::UnscaledTime() - Time::Behind();
    // Otherwise the first frame would take the way from an old position for speed.
    _lastPosition = WorldPosition();
}

void AudioSource::Stop() {
    _time = 0;
    // Unlike at a natural end, no last voice is sent; the source is just absent from the next
    // list.
    if (std::exchange(_isPlaying, false))
        std::erase(playback->playing, this);
}

void AudioSource::SetTime(float seconds) {
    // Without a clip only 0 is left. The new number below marks the jump for the mix, but a source
    // that stands still isn't started.
    _time = std::clamp(static_cast<double>(seconds), 0.0, clip ? clip->Length() : 0.0);
    _start = ++playback->starts;
    _startTime = _time;
    _begun = Time::UnscaledTime() - Time::Behind();
}

void AudioListener::OnEnable() {
    playback->listeners.push_back(this);
    // So that the new ear doesn't seem to have raced here from where the last one was.
    playback->lastEar = WorldPosition();
}

void AudioListener::OnDisable() {
    std::erase(playback->listeners, this);
}

} // namespace Engine
