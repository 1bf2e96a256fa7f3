#pragma once

#include "core/frame/Singletons.h"
#include "engine/audio/AudioSource.h"

#include <vector>

namespace Utils {

class AudioClipPlayer;

// Plays sounds on a fixed number of voices that are made once. A delay is always the time of a fade: the sound starts
// at once and grows, or fades before it stops.
class AudioManager : public SingletonCrossScene<AudioManager> {
    REFLECTED(AudioManager)

public:
    static constexpr int SourcesCount = 100;

    // One voice. It is taken from the start of a sound until its end was announced.
    struct Source {
        Engine::Ref<Engine::AudioSource> clip;
        Engine::Ref<AudioClipPlayer> player; // the last one that used it
        bool follow = false;
        Engine::RoutineHandle playing;
    };

    void Awake() override;
    void Update() override;

    // Null when every voice is taken.
    Source* Play(const Engine::AudioSource& original, AudioClipPlayer* player, const Engine::Vector3& position,
                 bool follow, float delay, float time, Engine::Action<> ended = {});
    void Stop(const AudioClipPlayer& player, float delay);
    void Stop(const std::vector<Engine::AudioMixerGroup*>& groups, float delay);
    Source* GetFreeSource();

private:
    void Init();
    void Stop(Source& source, float delay);
    static Engine::Routine PlayRoutine(Engine::Ref<Engine::AudioSource> clip, float delay, Engine::Action<> ended);
    static Engine::Routine StopRoutine(Engine::Ref<Engine::AudioSource> clip, Engine::RoutineHandle playing,
                                       float delay);

    Engine::Ref<Engine::AudioSource> _audioSourceTemplate; // a plain source when there is none
    std::vector<Source> _sources;
    bool _isInited = false;
};

} // namespace Utils
