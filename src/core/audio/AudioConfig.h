#pragma once

#include "core/frame/ConfigSingleton.h"

#include <string>

namespace Engine {
class AudioMixer;
}

namespace Game {

// The range of the player's volumes, the mixer they turn, and the voice chat.
class AudioConfig : public Utils::ConfigSingleton<AudioConfig> {
    REFLECTED(AudioConfig)

public:
    float audioTransitionTime = 0.5f; // seconds
    Engine::AudioMixer* audioMixer = nullptr;
    // Volumes are factors here. At the lowest a channel counts as off.
    float audioVolumeMin = 0.0001f;
    float audioVolumeMax = 1;
    bool isVoiceChatEnabled = false;
    std::string voiceChatServerUrl;
    std::string voiceChatDomain;
    std::string voiceChatTokenIssuer = "vostrelin-qlbrm";
};

} // namespace Game
