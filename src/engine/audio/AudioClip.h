#pragma once

#include "engine/object/Object.h"

#include <memory>
#include <string_view>
#include <vector>

namespace Engine {

// Recorded sound: one value per channel and moment, -1 to 1. Shared with the thread that mixes.
struct AudioSamples {
    std::vector<float> values;
    int channels = 1; // 1 or 2
    int frequency = 48000;

    std::size_t Frames() const { return values.size() / static_cast<std::size_t>(channels); }
};

// A sound that sources play. A .wav file below content/ is one.
class AudioClip : public Object {
    REFLECTED(AudioClip)

public:
    AudioClip() : AudioClip(AudioSamples()) {}
    explicit AudioClip(AudioSamples samples) : _samples(std::make_shared<AudioSamples>(std::move(samples))) {}

    // Null when the bytes are no sound WAV file.
    static std::unique_ptr<Object> FromWav(std::string_view path, std::string_view bytes);

    // In seconds.
    double Length() const { return static_cast<double>(_samples->Frames()) / _samples->frequency; }
    const std::shared_ptr<const AudioSamples>& Samples() const { return _samples; }

private:
    std::shared_ptr<const AudioSamples> _samples;
};

} // namespace Engine
