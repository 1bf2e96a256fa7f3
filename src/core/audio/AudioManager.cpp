#include "core/audio/AudioManager.h"

#include "core/audio/AudioClipPlayer.h"
#include "engine/audio/AudioMixer.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Utils {

using Engine::AudioSource;
using Engine::Ref;

REFLECT(AudioManager, Engine::Component, FIELD(_audioSourceTemplate, Engine::MayBeMissing))

void AudioManager::Awake() {
    Init();
    SingletonCrossScene::Awake();
}

void AudioManager::Init() {
    if (std::exchange(_isInited, true))
        return;
    _sources.resize(SourcesCount);
    for (Source& source : _sources) {
        source.clip = _audioSourceTemplate
                          ? &Engine::Instantiate(*_audioSourceTemplate, &GetTransform())
                          : &Engine::SceneObject::Create("AudioSource", &GetTransform()).AddComponent<AudioSource>();
        source.clip->SetObjectActive(false);
    }
}

void AudioManager::Update() {
    for (Source& source : _sources)
        if (source.follow && source.player && source.clip)
            source.clip->GetTransform().SetPosition(source.player->WorldPosition());
}

AudioManager::Source* AudioManager::GetFreeSource() {
    const auto isFree = [](const Source& source) {
        return source.clip && !source.playing;
    };
    const auto found = std::ranges::find_if(_sources, isFree);
    return found == _sources.end() ? nullptr : &*found;
}

AudioManager::Source* AudioManager::Play(const AudioSource& original, AudioClipPlayer* player,
                                         const Engine::Vector3& position, bool follow, float delay, float time,
                                         Engine::Action<> ended) {
    Init();
    Source* source = GetFreeSource();
    if (!source)
        return nullptr;
    source->player = player;
    source->follow = follow;
    AudioSource& clip = *source->clip;
    clip.GetTransform().SetPosition(position);
    clip.Settings() = original.Settings();
    clip.SetTime(time);
    source->playing = StartRoutine(PlayRoutine(&clip, delay, std::move(ended)));
    return source;
}

Engine::Routine AudioManager::PlayRoutine(Ref<AudioSource> clip, float delay, Engine::Action<> ended) {
    const float volume = clip->volume;
    clip->SetObjectActive(true);
    clip->Play();
    for (float left = delay; left > 0 && clip && clip->IsPlaying();) {
        left = std::max(left - Engine::Time::UnscaledDeltaTime(), 0.0f);
        clip->volume = volume * (1 - left / delay);
        co_await Engine::NextFrame();
    }
    if (clip)
        clip->volume = volume;
    // At least a frame, so that nobody hears of the end before having the voice.
    do
        co_await Engine::NextFrame();
    while (clip && clip->IsPlaying());
    if (clip)
        clip->SetObjectActive(false);
    ended();
}

void AudioManager::Stop(const AudioClipPlayer& player, float delay) {
    for (Source& source : _sources)
        if (source.player == &player)
            Stop(source, delay);
}

void AudioManager::Stop(const std::vector<Engine::AudioMixerGroup*>& groups, float delay) {
    for (Source& source : _sources)
        if (source.clip && std::ranges::find(groups, source.clip->outputGroup) != groups.end())
            Stop(source, delay);
}

void AudioManager::Stop(Source& source, float delay) {
    if (!source.clip || !source.clip->IsPlaying())
        return;
    if (delay > 0)
        StartRoutine(StopRoutine(source.clip, source.playing, delay));
    else
        source.clip->Stop();
}

Engine::Routine AudioManager::StopRoutine(Ref<AudioSource> clip, Engine::RoutineHandle playing, float delay) {
    const float volume = clip->volume;
    // The sound may end by itself meanwhile, and the voice may then play another one.
    for (float left = delay; left > 0 && clip && playing;) {
        left = std::max(left - Engine::Time::UnscaledDeltaTime(), 0.0f);
        clip->volume = volume * left / delay;
        co_await Engine::NextFrame();
    }
    if (clip && playing)
        clip->Stop();
}

} // namespace Utils
