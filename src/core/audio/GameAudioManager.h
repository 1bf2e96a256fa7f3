#pragma once

#include "core/frame/Singletons.h"

namespace Game {

// Turns the player's sound settings into the levels of the game's mixer.
class AudioManager : public Utils::SingletonCrossSceneAutoCreate<AudioManager> {
    REFLECTED(AudioManager)

public:
    static constexpr const char* MUSIC_VOLUME_AUDIOMIXER_PARAMETER = "MusicVolume";
    static constexpr const char* SOUNDS_VOLUME_AUDIOMIXER_PARAMETER = "SoundsVolume";
    static constexpr const char* GAMEPLAY_MUTABLE_VOLUME_AUDIOMIXER_PARAMETER = "GameplayMutableVolume";
    static constexpr const char* GAMEPLAY_MUTABLE_FREQUENCY_AUDIOMIXER_PARAMETER = "GameplayMutableFrequency";
    static constexpr const char* MUTABLE_SOUNDS_VOLUME_AUDIOMIXER_PARAMETER = "MutableSoundsVolume";
    static constexpr const char* MUTABLE_SOUNDS_FREQUENCY_AUDIOMIXER_PARAMETER = "MutableSoundsFrequency";

    void Init() { UpdateAudio(0); }
    void Start() override { UpdateAudio(0); }

    // From the settings. A time above 0 moves the levels there over so many seconds.
    void UpdateAudio(float transitionTime);
    void UpdateAudio(bool isSoundEnabled, bool isMusicEnabled, float transitionTime) {
        EnableAudio(isSoundEnabled, isMusicEnabled, transitionTime);
    }
    void UpdateAudio(float musicVolume, float soundVolume, float transitionTime) {
        UpdateAudioMixer(musicVolume, soundVolume, transitionTime);
    }
    // A channel that is on gets the volume from the settings.
    void EnableAudio(bool isSoundEnabled, bool isMusicEnabled, float transitionTime);
    void UpdateAudioMixer(float musicVolume, float soundVolume, float transitionTime);

    static float GetDecibelValue(float volume);

    // What a blinding effect leaves of the sounds that it muffles.
    void UpdateMutableSounds(float decibels, float frequency);

private:
    struct Levels {
        float music = 0, sounds = 0; // decibels
    };
    static void SetLevels(const Levels& levels);
    static Engine::Routine Transition(Levels target, float duration);

    Engine::RoutineHandle _transitionRoutine;
};

} // namespace Game
