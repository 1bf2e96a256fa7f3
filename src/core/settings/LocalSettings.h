#pragma once

#include "core/settings/GraphicsQualityManager.h"
#include "core/settings/UILayoutData.h"
#include "core/text/Language.h"
#include "engine/base/Event.h"
#include "engine/reflect/Reflected.h"

#include <optional>
#include <string>
#include <type_traits>
#include <vector>

namespace Engine {
class Json;
}

namespace Game {

// The player's settings on this device. Everyone hears of every change at once, and it is stored soon, unless the
// setter says otherwise. What is only on or off is a LocalSwitch, which needs nothing here.
class LocalSettings {
public:
    REFLECTED_RECORD(LocalSettings)

    // How the player signs in: with the device alone, the platform's game service, an e-mail account or Apple.
    enum class AuthenticationType : std::int32_t { None = 0, Local = 1, Social = 2, VostrelinId = 3, AppleId = 4 };

    // Flags.
    enum class NotificationType : std::int32_t {
        None = 0,
        Common = 1,
        Rewards = 2,
        Events = 4,
        Quests = 8,
        Sales = 16,
        All = 31
    };

    struct HapticSettings {
        REFLECTED_RECORD(HapticSettings)

        bool HapticsEnabled() const { return WeaponHaptics || UiHaptics || ExplosionHaptics; }

        bool WeaponHaptics = false;
        bool UiHaptics = false;
        bool ExplosionHaptics = false;
    };

    // What holds for one battle only, kept so that it outlives a restart in the middle.
    class BattlePrefs {
    public:
        REFLECTED_RECORD(BattlePrefs)

        const std::string& PlayerSessionId() const { return _playerSessionId; }
        // Another battle starts anew.
        void SetPlayerSessionId(const std::string& id);

        void AddMutedPlayer(const std::string& playerId);
        void RemoveMutedPlayer(const std::string& playerId);
        void SavePlayerMuteState(const std::string& playerId, bool isMuted);
        bool IsPlayerMuted(const std::string& playerId) const;
        void ResetToDefaults() { *this = {}; }

    private:
        std::string _playerSessionId;
        std::vector<std::string> _mutedPlayerIds;
    };

    class NotificationPrefs {
    public:
        REFLECTED_RECORD(NotificationPrefs)

        NotificationPrefs() : _notificationsStatus(NotificationType::All) {}

        // Whether all of these kinds are wanted.
        bool IsEnable(NotificationType type) const;
        // Turns the kinds over and gives what IsEnable then says.
        bool ChangeAvailability(NotificationType type);

    private:
        NotificationType _notificationsStatus;
    };

    using UILayoutData = Game::UILayoutData;
    using UILayoutDataV2 = Game::UILayoutDataV2;
    using UILayoutButtons = Game::UILayoutButtons;

    static constexpr const char* PREF_KEY = "LocalSettings0.994";
    static constexpr const char* PREF_AUTH_TYPE = "pref_auth_type";
    static constexpr const char* PREF_TUTORIAL_PASSED = "pref_tutorial_passed";
    static constexpr const char* PREF_IDFA_INFO_MESSAGE_SHOWN = "pref_idfa_info_message_shown";
    static constexpr bool DEFAULT_VOICE_CHAT_INPUT_MUTE_STATE = false;
    static constexpr int DEFAULT_MASTER_VOLUME = 100;
    static constexpr float DEFAULT_SENSITIVITY = 2;
    static constexpr float DEFAULT_OPACITY = 1;

    LocalSettings();

    // Read from the preferences on first use; stored then if there are none yet.
    static LocalSettings& Instance();
    // Raised after a change.
    static Engine::Event<>& OnChanged();

    void Read(const Engine::Json& stored);
    Engine::Json Write() const;
    void Save() const;
    // Saves and tells everyone.
    void Update() const;

    int SessionsCount() const { return _sessionsCount; }
    void SetSessionsCount(int value) { Change(_sessionsCount, value); }
    BattlePrefs& LastBattlePrefs();
    NotificationPrefs& Notification();

    // Stored on its own. The platform's service signs in anew in each run.
    AuthenticationType AuthType() const;
    void SetAuthType(AuthenticationType value);
    static bool IsIDFAMessageShown();
    static void SetIsIDFAMessageShown();
    // This client starts in the menu whatever is stored.
    bool IsTutorialPassed() const { return true; }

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
    void SetMusicVolume(float value) { SetVolume(_musicVolume, _isMusicEnabled, value); }
    float SoundVolume() const { return _soundVolume; }
    void SetSoundVolume(float value) { SetVolume(_soundVolume, _isSoundEnabled, value); }
    float MaxVolume() const;
    bool IsVoiceChatEnabled() const { return _isVoiceChatEnabled; }
    void SetIsVoiceChatEnabled(bool value) { Change(_isVoiceChatEnabled, value); }
    bool IsVoiceChatInputMuted() const { return _isVoiceChatInputMuted; }
    void SetIsVoiceChatInputMuted(bool value) { Change(_isVoiceChatInputMuted, value); }

    // Controls.
    float Sensititvity() const { return _sensitivity; } // of the camera, 0.1 to 4
    void SetSensititvity(float value);
    Engine::Vector2 AlternativeCarControlsPosition() const { return _alternativeCarControlsPosition; }
    void SetAlternativeCarControlsPosition(Engine::Vector2 value) { Change(_alternativeCarControlsPosition, value); }
    const HapticSettings& Haptics() const { return _hapticSettings; }
    void SetHaptics(const HapticSettings& value) { Change(_hapticSettings, value); }
    const UILayoutData& UiLayoutData() const { return _uiLayoutData; }
    void SetUiLayoutData(const UILayoutData& value) { Change(_uiLayoutData, value); }
    const UILayoutDataV2& UiLayoutDataV2() const { return _uiLayoutDataV2; }
    void SetUiLayoutDataV2(const UILayoutDataV2& value) { Change(_uiLayoutDataV2, value); }
    // Once, for who has one of the first format and none since. To be called before a layout is read.
    void TakeOverOldUiLayout(const UILayoutDataV2& templateLayout);

    // What a battle shows.
    bool CanShowBlood(bool isZombie) const;
    void SetShowBlood(bool value) { Change(_showBlood, value); }
    void SetCanShowHumanBlood(bool value) { Change(_canShowHumanBlood, value); }
    void SetCanShowZombieBlood(bool value) { Change(_canShowZombieBlood, value); }
    bool CanRecolorBlood(bool isZombie) const { return true; }
    void SetCanRecolorHumanBlood(bool value) { Change(_canRecolorHumanBlood, value); }
    void SetCanRecolorZombieBlood(bool value) { Change(_canRecolorZombieBlood, value); }
    bool HasOverrideDeathEffect(bool isZombie) const;
    void SetOverrideHumanDeathEffect(bool value) { Change(_hasOverrideHumanDeathEffect, value); }
    void SetOverrideZombieDeathEffect(bool value) { Change(_hasOverrideZombieDeathEffect, value); }
    bool ShowAllyHealth() const { return true; }
    void SetShowAllyHealth(bool value) { Change(_showAllyHealth, value); }
    float ButtonHintsOpacity() const { return _buttonHintsOpacity; }
    void SetButtonHintsOpacity(float value) { Change(_buttonHintsOpacity, value); }

    GraphicsQualityManager::VSyncMode VSyncMode() const { return _vsyncMode; }
    void SetVSyncMode(GraphicsQualityManager::VSyncMode value) { Change(_vsyncMode, value); }
    // None leaves the choice to the client.
    GraphicsQualityManager::Preset UserDefinedGraphicsQuality() const { return _graphicsQuality; }
    void SetUserDefinedGraphicsQuality(GraphicsQualityManager::Preset value) { Change(_graphicsQuality, value); }
    GraphicsQualityManager::Preset AutoDetectedGraphicsQuality() const { return _autoDetectedGraphicsQuality; }
    // Stored with the next change.
    void SetAutoDetectedGraphicsQuality(GraphicsQualityManager::Preset value) { _autoDetectedGraphicsQuality = value; }
    GraphicsQualityManager::Preset CurrentGraphicsQuality() const;

    // For developers. The test mode lifts what progression locks, and counts only without a meta server.
    bool TestMode() const;
    void SetTestMode(bool value) { Change(_testMode, value); }
    bool ShouldApplyDataPatch() const { return _shouldApplyDataPatch; }
    void SetShouldApplyDataPatch(bool value) { Change(_shouldApplyDataPatch, value); }

    // These hold for this run only, and nobody is told.
    bool IsSpectator = false;
    int ActivePreset = 0; // the loadout that the account has chosen
    UILayoutButtons UiLayoutButtons;

private:
    friend class LocalSwitch;

    void SetVolume(float& volume, bool& isEnabled, float value);
    template <class T>
    void Change(T& field, const std::type_identity_t<T>& value) {
        field = value;
        Update();
    }

    int _sessionsCount = 0;
    std::optional<BattlePrefs> _lastBattlePrefs;
    mutable std::optional<AuthenticationType> _authType;
    bool _isVoiceChatEnabled = false;
    bool _isVoiceChatInputMuted = DEFAULT_VOICE_CHAT_INPUT_MUTE_STATE;
    bool _isSoundEnabled = true;
    bool _isMusicEnabled = true;
    int _masterVolume = DEFAULT_MASTER_VOLUME;
    float _musicVolume = 1;
    float _soundVolume = 1;
    bool _testMode = false;
    bool _showAllyHealth = false;
    bool _showBlood = true;
    bool _canShowHumanBlood = true;
    bool _canShowZombieBlood = true;
    bool _canRecolorHumanBlood = false;
    bool _canRecolorZombieBlood = false;
    bool _hasOverrideHumanDeathEffect = false;
    bool _hasOverrideZombieDeathEffect = false;
    HapticSettings _hapticSettings;
    Meta::Language _language = Meta::Language::English;
    float _sensitivity = DEFAULT_SENSITIVITY;
    UILayoutData _uiLayoutData;
    UILayoutDataV2 _uiLayoutDataV2;
    Engine::Vector2 _alternativeCarControlsPosition;
    GraphicsQualityManager::Preset _graphicsQuality = GraphicsQualityManager::Preset::None;
    GraphicsQualityManager::Preset _autoDetectedGraphicsQuality = GraphicsQualityManager::Preset::None;
    GraphicsQualityManager::VSyncMode _vsyncMode = GraphicsQualityManager::VSyncMode::EverySecondVBlank;
    bool _shouldApplyDataPatch = false;
    std::optional<NotificationPrefs> _notification;
    float _buttonHintsOpacity = DEFAULT_OPACITY;
    std::vector<std::uint8_t> _switches; // by the place of each LocalSwitch
};

} // namespace Game
