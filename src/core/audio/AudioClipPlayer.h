#pragma once

#include "core/audio/AudioManager.h"
#include "engine/base/Event.h"

#include <optional>
#include <vector>

namespace Utils {

// The sound of a thing in the game, as one of several recordings. What plays it is the audio manager.
class AudioClipPlayer : public Engine::Component {
    REFLECTED(AudioClipPlayer)

public:
    // Grows over the delay and starts so many seconds into the clip; heard from the component's own place unless
    // another one is given. Null when nothing plays: there is no manager, no clip or no voice, or the player is busy.
    AudioManager::Source* Play(float delay = 0, float time = 0, bool playIfBusy = true,
                               std::optional<Engine::Vector3> position = {});
    // For a sound that a template may lack.
    static void PlayAny(AudioClipPlayer* player) {
        if (player)
            player->Play();
    }
    void Stop(float delay = 0);
    // Such a sound has no end of its own.
    bool IsLoop() const;

    void SetupClips(std::vector<Engine::AudioSource*> clips) { _clips = std::move(clips); }

    void OnDestroy() override;

    Engine::Event<AudioClipPlayer&> OnPlayEnd;

private:
    int ChooseClip() const;

    std::vector<Engine::AudioSource*> _clips; // templates: the clip and its settings are copied
    bool _follow = false;
    bool _dontPlayTwice = false; // one after the other
    bool _dontReplay = false;    // while the last one still plays
    bool _sequencePlay = false;
    int _prevClipIndex = -1;
    AudioManager::Source* _lastSourcePlayed = nullptr;
    bool _isBusy = false;
    bool _isDestroyed = false;
};

} // namespace Utils
