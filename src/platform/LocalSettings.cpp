/*
 * Keeps the player's local settings, stored as JSON under one preference key, and applies audio
 * and language changes at once. There is one Store for each engine world, and it loads the saved
 * values when it is built. A setter changes its members, informs the audio or text manager where
 * needed, and ends in Update, which saves before it raises the changed event. Volumes run between
 * the limits of AudioConfig, or from 0 to 1 when there is no configuration.
 */
#include "platform/LocalSettings.h"

#include "core/audio/GameAudioManager.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "core/util/PrefsUtils.h"
#include "engine/math/Mathf.h"
#include "platform/AudioConfig.h"

namespace Game {

REFLECT(LocalSettings, Engine::NoBase, FIELD(_isSoundEnabled), FIELD(_isMusicEnabled), FIELD(_masterVolume),
        FIELD(_musicVolume), FIELD(_soundVolume), FIELD(_language), FIELD(_sensitivity), FIELD(_activePreset),
        FIELD(_authenticationType), FIELD(_testMode))

namespace {

struct Store {
    Store() {
        // Without a saved entry the defaults are written at once. Save is used instead of Update,
        // so that no change event goes out while the Store is still being built.
        if (Utils::PrefsUtils::HasKey(LocalSettings::PREF_KEY))
            Engine::FromJson(Engine::Json::Parse(Utils::PrefsUtils::GetString(LocalSettings::PREF_KEY)), settings);
        else
            settings.Save();
    }

    LocalSettings settings;
    // Set by the first call of Instance, so that audio is initialised at most once per world.
    bool isHeard = false;
};

const Engine::WorldLocal<Store> store;
const Engine::WorldLocal<Engine::Event<>> changed;

} // namespace

LocalSettings& LocalSettings::Instance() {
    // The flag is set before Init runs, so a nested call of Instance from there would not start
    // Init again. A server sets the flag too but skips audio.
    if (!std::exchange(store->isHeard, true) && !LaunchParams::Server())
        if (AudioManager* audio = AudioManager::Instance())
            audio->Init();
    return store->settings;
}

Engine::Event<>& LocalSettings::OnChanged() {
    return *changed;
}

void LocalSettings::SetAuthenticationType(AuthenticationType value) {
    _authenticationType = value;
    Update();
}

void LocalSettings::SetLanguage(Meta::Language value) {
    _language = value;
    // Comes before Update, so that listeners to the change run after the text manager has been
    // given the new language.
    TextsManager::SetLanguage(value);
    Update();
}

namespace {

// With the time that a change of the settings takes; none when the configuration is missing.
template <class... Values>
void UpdateAudio(Values... values) {
    // Takes either two switches or two volumes and adds the transition time as the last argument.
    // Without a manager or a configuration the audio isn't touched, but the callers still save.
    const AudioConfig* config = AudioConfig::Instance();
    if (AudioManager* audio = AudioManager::Instance(); audio && config)
        audio->UpdateAudio(values..., config->audioTransitionTime);
}

float LeastVolume() {
    const AudioConfig* config = AudioConfig::Instance();
    return config ? config->audioVolumeMin : 0;
}

} // namespace

float LocalSettings::MaxVolume() const {
    const AudioConfig* config = AudioConfig::Instance();
    // The master volume as a share of the range: with limits 0 and 1, a master volume of 25 gives
    // 0.25. At 0 the result equals the least volume.
    return Engine::Mathf::Lerp(LeastVolume(), config ? config->audioVolumeMax : 1,
                               static_cast<float>(_masterVolume) / 100);
}

void LocalSettings::SetIsSoundEnabled(bool value) {
    _isSoundEnabled = value;
    // Switching on at the least volume would stay silent, so the volume goes up to the master
    // level. A higher one is kept: 0.4 survives switching off and on again.
    if (value && _soundVolume <= LeastVolume())
        _soundVolume = MaxVolume();
    UpdateAudio(_isSoundEnabled, _isMusicEnabled);
    Update();
}

void LocalSettings::SetIsMusicEnabled(bool value) {
    _isMusicEnabled = value;
    if (value && _musicVolume <= LeastVolume())
        _musicVolume = MaxVolume();
    UpdateAudio(_isSoundEnabled, _isMusicEnabled);
    Update();
}

void LocalSettings::SetMasterVolume(int value) {
    // Held within 0 to 100, so 150 becomes 100. Both volumes are then set anew from it, which
    // replaces levels chosen one by one.
    _masterVolume = std::clamp(value, 0, 100);
    _musicVolume = _isMusicEnabled ? MaxVolume() : LeastVolume();
    _soundVolume = _isSoundEnabled ? MaxVolume() : LeastVolume();
    // Passes 0 as the transition time, unlike UpdateAudio above, and therefore needs no
    // configuration.
    if (AudioManager* audio = AudioManager::Instance())
        audio->UpdateAudio(_musicVolume, _soundVolume, 0);
    Update();
}

void LocalSettings::SetMusicVolume(float value) {
    _musicVolume = value;
    UpdateAudio(_musicVolume, _soundVolume);
    // The switch follows the volume: with a least volume of 0, a value of 0 turns music off and
    // 0.3 turns it on. SetSoundVolume does the same for sound.
    _isMusicEnabled = LeastVolume() < value;
    Update();
}

void LocalSettings::SetSoundVolume(float value) {
    _soundVolume = value;
    UpdateAudio(_musicVolume, _soundVolume);
    _isSoundEnabled = LeastVolume() < value;
    Update();
}

void LocalSettings::SetSensitivity(float value) {
    _sensitivity = value;
    Update();
}

void LocalSettings::SetActivePreset(int value) {
    _activePreset = value;
    Update();
}

void LocalSettings::Save() const {
    Utils::PrefsUtils::SaveInstanceUsingJson(PREF_KEY, *this);
}

void LocalSettings::Update() const {
    // Saved first, so a listener that reads the stored preferences finds the new values.
    Save();
    OnChanged().Raise();
}

} // namespace Game
