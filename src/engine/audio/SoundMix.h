#pragma once

#include "engine/audio/AudioClip.h"

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

namespace Engine {

// Adds up what plays. The world says what that is, once a frame; a sound card's thread fetches the result.
class SoundMix {
public:
    static constexpr int Frequency = 48000;

    struct Voice {
        std::uint64_t id = 0; // the same as long as the sound goes on without a jump
        std::shared_ptr<const AudioSamples> samples;
        double start = 0; // seconds into the clip, where it began
        double begun = 0; // when that was, on the clock that SetVoices tells
        float left = 1, right = 1;
        float pitch = 1;
        float cutoff = 22000; // hertz
        bool loop = false;
        bool isEnding = false; // told for the last time: what is left of it is played
    };

    virtual ~SoundMix() = default;

    // Gives the current world's sounds to this mix from now on.
    static void Connect(std::shared_ptr<SoundMix> mix);

    // Seconds of a clock that runs as fast as the sound does.
    virtual void SetVoices(std::vector<Voice> voices, double now);

    // Fills pairs of left and right values.
    void Render(float* out, int frames);

private:
    struct Running {
        Voice voice;
        double frame;
        float left, right;
        int wait; // frames until it begins
        float damped[2] = {};
        bool isWanted = true;
        bool isEnding = false;
        bool isOver = false;
    };

    void TakeOver(int frames);
    int FramesUntil(double begun) const;
    static void Add(Running& running, float* out, int frames);

    std::mutex _mutex;
    std::vector<Voice> _wanted;
    int _framesUnheard = 0;        // since the last block
    double _told = 0;              // the time of the voices
    std::vector<Running> _running; // the rendering thread's own, as is what follows
    double _now = 0;               // of the block that comes, on the voices' clock
};

} // namespace Engine
