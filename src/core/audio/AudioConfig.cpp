#include "core/audio/AudioConfig.h"

#include "engine/audio/AudioMixer.h"

namespace Game {

REFLECT(AudioConfig, Engine::ConfigAsset, FIELD(audioTransitionTime), FIELD(audioMixer), FIELD(audioVolumeMin),
        FIELD(audioVolumeMax), FIELD(isVoiceChatEnabled), FIELD(voiceChatServerUrl), FIELD(voiceChatDomain),
        FIELD(voiceChatTokenIssuer))

} // namespace Game
