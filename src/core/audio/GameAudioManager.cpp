#include "core/audio/GameAudioManager.h"

#include "core/audio/AudioConfig.h"
#include "core/settings/LocalSettings.h"
#include "engine/audio/AudioMixer.h"
#include "engine/math/Mathf.h"
#include "engine/world/Time.h"

namespace Game {

REFLECT(AudioManager, Engine::Component)

namespace {

Engine::AudioMixer* Mixer() {
    return AudioConfig::Instance().audioMixer;
}

} // namespace

void AudioManager::UpdateAudio(float transitionTime) {
    const LocalSettings& settings = LocalSettings::Instance();
    EnableAudio(settings.IsSoundEnabled(), settings.IsMusicEnabled(), transitionTime);
}

void AudioManager::EnableAudio(bool isSoundEnabled, bool isMusicEnabled, float transitionTime) {
    const AudioConfig& config = AudioConfig::Instance();
    const LocalSettings& settings = LocalSettings::Instance();
    UpdateAudioMixer(isMusicEnabled ? settings.MusicVolume() : config.audioVolumeMin,
                     isSoundEnabled ? settings.SoundVolume() : config.audioVolumeMin, transitionTime);
}

void AudioManager::UpdateAudioMixer(float musicVolume, float soundVolume, float transitionTime) {
    // A transition that went on would take back what is set now.
    _transitionRoutine.Stop();
    const Levels target{GetDecibelValue(musicVolume), GetDecibelValue(soundVolume)};
    if (transitionTime > 0)
        _transitionRoutine = StartRoutine(Transition(target, transitionTime));
    else
        SetLevels(target);
}

Engine::Routine AudioManager::Transition(Levels target, float duration) {
    Levels start;
    if (const Engine::AudioMixer* mixer = Mixer()) {
        mixer->GetFloat(MUSIC_VOLUME_AUDIOMIXER_PARAMETER, start.music);
        mixer->GetFloat(SOUNDS_VOLUME_AUDIOMIXER_PARAMETER, start.sounds);
    }
    // The settings work while the game is paused, too.
    for (float timer = 0; timer < duration; timer += Engine::Time::UnscaledDeltaTime()) {
        const float share = timer / duration;
        SetLevels({Engine::Mathf::Lerp(start.music, target.music, share),
                   Engine::Mathf::Lerp(start.sounds, target.sounds, share)});
        co_await Engine::NextFrame();
    }
    SetLevels(target);
}

void AudioManager::SetLevels(const Levels& levels) {
    if (Engine::AudioMixer* mixer = Mixer()) {
        mixer->SetFloat(MUSIC_VOLUME_AUDIOMIXER_PARAMETER, levels.music);
        mixer->SetFloat(SOUNDS_VOLUME_AUDIOMIXER_PARAMETER, levels.sounds);
    }
}

float AudioManager::GetDecibelValue(float volume) {
    // Silence would be infinitely low, and no level could be moved away from there.
    constexpr float inaudible = 1e-6f;
    return 20 * std::log10(std::max(volume, inaudible));
}

void AudioManager::UpdateMutableSounds(float decibels, float frequency) {
    if (Engine::AudioMixer* mixer = Mixer()) {
        mixer->SetFloat(GAMEPLAY_MUTABLE_VOLUME_AUDIOMIXER_PARAMETER, decibels);
        mixer->SetFloat(MUTABLE_SOUNDS_VOLUME_AUDIOMIXER_PARAMETER, decibels);
        mixer->SetFloat(GAMEPLAY_MUTABLE_FREQUENCY_AUDIOMIXER_PARAMETER, frequency);
        mixer->SetFloat(MUTABLE_SOUNDS_FREQUENCY_AUDIOMIXER_PARAMETER, frequency);
    }
}

} // namespace Game
