#pragma once

#include "engine/base/Event.h"
#include "engine/reflect/Reflected.h"
#include "meta/Language.h"

namespace Game {

// The player's settings on this device. Every change is stored at once.
class LocalSettings {
public:
    REFLECTED_RECORD(LocalSettings)

    // With what the player's account is linked.
    enum class AuthenticationType : std::int32_t { None = 0, Local = 1, Social = 2, VostrelinId = 3, AppleId = 4 };

    static constexpr const char* PREF_KEY = "LocalSettings0.994";

    // Read from the preferences on first use; stored then if there are none yet.
    static LocalSettings& Instance();

    // Raised after a change.
    static Engine::Event<>& OnChanged();

    Meta::Language Language() const { return _language; }
    void SetLanguage(Meta::Language value);

    // Each of these is heard at once. Volumes are factors between the audio configuration's least and greatest; a
    // channel at the least is off.
    bool IsSoundEnabled() const { return _isSoundEnabled; }
    void SetIsSoundEnabled(bool value);
    bool IsMusicEnabled() const { return _isMusicEnabled; }
    void SetIsMusicEnabled(bool value);
    int MasterVolume() const { return _masterVolume; } // 0 to 100
    void SetMasterVolume(int value);
    float MusicVolume() const { return _musicVolume; }
    void SetMusicVolume(float value);
    float SoundVolume() const { return _soundVolume; }
    void SetSoundVolume(float value);
    float MaxVolume() const;

    // Of the camera stick; 1 is normal.
    float Sensitivity() const { return _sensitivity; }
    void SetSensitivity(float value);
    // The loadout chosen last.
    int ActivePreset() const { return _activePreset; }
    void SetActivePreset(int value);
    AuthenticationType GetAuthenticationType() const { return _authenticationType; }
    void SetAuthenticationType(AuthenticationType value);
    // Lifts what progression locks. For developers.
    bool TestMode() const { return _testMode; }

    // Of shots in the battle.
    bool ShowBulletTrace() const { return _showBullets; }
    void SetShowBulletTrace(bool value);
    bool ShowMuzzleFlash() const { return _showMuzzleFlash; }
    void SetShowMuzzleFlash(bool value);

    bool CanRecolorBlood(bool isZombie) const { return true; }

    void Save() const;
    // Saves and tells everyone.
    void Update() const;

private:
    bool _isSoundEnabled = true;
    bool _isMusicEnabled = true;
    int _masterVolume = 100;
    float _musicVolume = 1;
    float _soundVolume = 1;
    bool _showBullets = true;
    bool _showMuzzleFlash = true;
    Meta::Language _language = Meta::Language::English;
    float _sensitivity = 1;
    int _activePreset = 0;
    AuthenticationType _authenticationType = AuthenticationType::None;
    bool _testMode = false;
};

} // namespace Game
