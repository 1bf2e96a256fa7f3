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
        float left = 1, right = 1;
        float pitch = 1;
        float cutoff = 22000; // hertz
        bool loop = false;
    };

    // Gives the current world's sounds to this mix from now on.
    static void Connect(std::shared_ptr<SoundMix> mix);

    void SetVoices(std::vector<Voice> voices);

    // Fills pairs of left and right values.
    void Render(float* out, int frames);

private:
    struct Running {
        Voice voice;
        double frame;
        float left, right;
        float damped[2] = {};
        bool isWanted = true;
    };

    void TakeOver();
    static void Add(Running& running, float* out, int frames);

    std::mutex _mutex;
    std::vector<Voice> _wanted;
    std::vector<Running> _running; // the rendering thread's own
};

} // namespace Engine
