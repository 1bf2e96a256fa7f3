/*
 * Lets the game read and write the volume and frequency of mixer groups by parameter names; Find
 * returns a pointer into the group itself, so a written value counts from the next voice made.
 */
#include "engine/audio/AudioMixer.h"

#include "engine/reflect/Reflect.h"

namespace Engine {

REFLECT(AudioMixerGroup, ConfigAsset, FIELD(parent), FIELD(volume), FIELD(frequency), FIELD(volumeParameter),
        FIELD(frequencyParameter))
REFLECT(AudioMixer, ConfigAsset, FIELD(groups))

float* AudioMixer::Find(std::string_view parameter) const {
    // Groups that offer nothing have empty names, which an empty parameter would match.
    if (parameter.empty())
        return nullptr;
    for (AudioMixerGroup* group : groups) {
        if (group->volumeParameter == parameter)
            return &group->volume;
        if (group->frequencyParameter == parameter)
            return &group->frequency;
    }
    return nullptr;
}

bool AudioMixer::SetFloat(std::string_view parameter, float value) {
    float* found = Find(parameter);
    if (found)
        *found = value;
    return found != nullptr;
}

bool AudioMixer::GetFloat(std::string_view parameter, float& value) const {
    const float* found = Find(parameter);
    if (found)
        value = *found;
    return found != nullptr;
}

} // namespace Engine
