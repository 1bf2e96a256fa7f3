#pragma once

#include "engine/assets/ConfigAsset.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// A channel of a mixer. Sources play into it; what it does to them adds to what its parents do.
class AudioMixerGroup : public ConfigAsset {
    REFLECTED(AudioMixerGroup)

public:
    static constexpr float Unfiltered = 22000;

    AudioMixerGroup* parent = nullptr;
    float volume = 0;             // decibels
    float frequency = Unfiltered; // hertz; higher tones are damped
    bool isHeld = false;          // its sounds wait, unheard
    std::string volumeParameter;  // the names under which the mixer offers the two to the game; empty: not offered
    std::string frequencyParameter;
};

// Groups sounds so that the game can turn each group up and down.
class AudioMixer : public ConfigAsset {
    REFLECTED(AudioMixer)

public:
    // By the name of the parameter. False when no group offers it.
    bool SetFloat(std::string_view parameter, float value);
    bool GetFloat(std::string_view parameter, float& value) const;

    std::vector<AudioMixerGroup*> groups;

private:
    float* Find(std::string_view parameter) const;
};

} // namespace Engine
