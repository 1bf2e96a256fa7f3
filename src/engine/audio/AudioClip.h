#pragma once

#include "engine/object/Object.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// Recorded sound: one value per channel and moment, -1 to 1. Shared with the thread that mixes.
struct AudioSamples {
    std::vector<float> values;
    int channels = 1; // 1 or 2
    int frequency = 48000;

    std::size_t Frames() const { return values.size() / static_cast<std::size_t>(channels); }
    double Length() const { return static_cast<double>(Frames()) / frequency; } // in seconds
};

// A sound that sources play. A .wav file below content/ is one.
class AudioClip : public Object {
    REFLECTED(AudioClip)

public:
    AudioClip() : AudioClip(AudioSamples()) {}
    explicit AudioClip(AudioSamples samples)
        : _samples(std::make_shared<AudioSamples>(std::move(samples))), _length(_samples->Length()) {}

    // Null when it is no sound WAV file. The recording is read when it is first heard; a match without a sound card
    // needs no more than its length.
    static std::unique_ptr<Object> FromWavFile(std::string_view path, const std::string& file);

    // In seconds.
    double Length() const { return _length; }
    const std::shared_ptr<const AudioSamples>& Samples() const {
        if (!_file.empty())
            ReadFile();
        return _samples;
    }

private:
    // False when there is no sound in it.
    bool ReadFile() const;

    mutable std::shared_ptr<const AudioSamples> _samples;
    mutable std::string _file; // that holds the samples, until they are read
    double _length;
};

} // namespace Engine
