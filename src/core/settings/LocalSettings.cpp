/*
 * Keeps the player's settings in one live object and mirrors them as a JSON record in the
 * preferences. Store starts from the defaults and lets Read lay the stored values over them. The
 * usual setter changes its field and ends in Update, which saves the record and then raises the
 * event; the mute list and the session of a battle are saved without it. The sign-in type and the
 * IDFA mark have keys of their own outside the record.
 */
#include "core/settings/LocalSettings.h"

#include "core/audio/AudioConfig.h"
#include "core/audio/GameAudioManager.h"
#include "core/settings/LocalSwitch.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "core/util/PrefsUtils.h"
#include "engine/device/Device.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game {

using Settings = LocalSettings;

// The lists name what goes into the record. _authType is left out because it has its own key, and
// _switches because Read and Write handle it by name.
REFLECT(Settings::HapticSettings, Engine::NoBase, FIELD(WeaponHaptics), FIELD(UiHaptics), FIELD(ExplosionHaptics))
REFLECT(Settings::BattlePrefs, Engine::NoBase, FIELD(_playerSessionId), FIELD(_mutedPlayerIds))
REFLECT(Settings::NotificationPrefs, Engine::NoBase, FIELD(_notificationsStatus))
REFLECT(LocalSettings, Engine::NoBase, FIELD(_sessionsCount), FIELD(_lastBattlePrefs), FIELD(_isVoiceChatEnabled),
        FIELD(_isVoiceChatInputMuted), FIELD(_isSoundEnabled), FIELD(_isMusicEnabled), FIELD(_masterVolume),
        FIELD(_musicVolume), FIELD(_soundVolume), FIELD(_testMode), FIELD(_showAllyHealth), FIELD(_showBlood),
        FIELD(_canShowHumanBlood), FIELD(_canShowZombieBlood), FIELD(_canRecolorHumanBlood),
        FIELD(_canRecolorZombieBlood), FIELD(_hasOverrideHumanDeathEffect), FIELD(_hasOverrideZombieDeathEffect),
        FIELD(_hapticSettings), FIELD(_language), FIELD(_sensitivity), FIELD(_uiLayoutData), FIELD(_uiLayoutDataV2),
        FIELD(_alternativeCarControlsPosition), FIELD(_graphicsQuality), FIELD(_autoDetectedGraphicsQuality),
        FIELD(_vsyncMode), FIELD(_shouldApplyDataPatch), FIELD(_notification), FIELD(_buttonHintsOpacity))

namespace {

// Some choices are made for each kind of character where there is a larger screen for them.
constexpr bool isDesktopVersion = LaunchParams::IsStandalone || LaunchParams::Editor;

struct Store {
    Store() {
        const Engine::Json stored = Engine::Json::Parse(Utils::PrefsUtils::GetString(LocalSettings::PREF_KEY));
        // Without a usable record the defaults are written at once. Save works on this very
        // object; going through Instance here would ask for the store while it is still being
        // built.
        if (stored.IsObject())
            settings.Read(stored);
        else
            settings.Save();
    }

    LocalSettings settings;
    bool isHeard = false;
};

const Engine::WorldLocal<Store> store;
const Engine::WorldLocal<Engine::Event<>> changed;

} // namespace

// Phones that can, answer touches of the interface until the player says otherwise.
LocalSettings::LocalSettings() {
    _hapticSettings.UiHaptics = Engine::Device::Info().platform == Engine::Platform::IPhone;
    // The order of All gives each switch the slot that its _place names. A switch declared after
    // this object was built would have no slot.
    for (const LocalSwitch* known : LocalSwitch::All())
        _switches.push_back(known->_isOnAtFirst);
}

LocalSettings& LocalSettings::Instance() {
    // The flag turns before Init runs, so a call to Instance from in there returns the settings
    // and doesn't start the audio again. The first call uses up the one attempt, on a server too.
    if (!std::exchange(store->isHeard, true) && !LaunchParams::Server())
        if (AudioManager* audio = AudioManager::Instance())
            audio->Init();
    return store->settings;
}

Engine::Event<>& LocalSettings::OnChanged() {
    return *changed;
}

LocalSettings::BattlePrefs& LocalSettings::LastBattlePrefs() {
    return _lastBattlePrefs ? *_lastBattlePrefs : _lastBattlePrefs.emplace();
}

LocalSettings::NotificationPrefs& LocalSettings::Notification() {
    return _notification ? *_notification : _notification.emplace();
}

LocalSettings::AuthenticationType LocalSettings::AuthType() const {
    // Read from the preferences once, then kept. A stored Social counts as None, while one set
    // during this run stays Social until the run ends.
    if (!_authType) {
        _authType = static_cast<AuthenticationType>(Utils::PrefsUtils::GetInt(PREF_AUTH_TYPE));
        if (_authType == AuthenticationType::Social)
            _authType = AuthenticationType::None;
    }
    return *_authType;
}

void LocalSettings::SetAuthType(AuthenticationType value) {
    // Before the first read _authType is empty and equals no value, so the first set is written
    // even if the preferences already hold the same.
    if (_authType == value)
        return;
    _authType = value;
    Utils::PrefsUtils::SetInt(PREF_AUTH_TYPE, static_cast<int>(value));
    OnChanged().Raise();
}

bool LocalSettings::IsIDFAMessageShown() {
    // The key's presence is the answer; its value doesn't matter.
    return Utils::PrefsUtils::HasKey(PREF_IDFA_INFO_MESSAGE_SHOWN);
}

void LocalSettings::SetIsIDFAMessageShown() {
    Utils::PrefsUtils::SetInt(PREF_IDFA_INFO_MESSAGE_SHOWN, 1);
}

void LocalSettings::SetLanguage(Meta::Language value) {
    _language = value;
    // The texts change language before Update raises the event, so listeners that fetch texts anew
    // get the new ones.
    TextsManager::SetLanguage(value);
    Update();
}

namespace {

void UpdateAudio(float transitionTime = AudioConfig::Instance().audioTransitionTime) {
    if (AudioManager* audio = AudioManager::Instance())
        audio->UpdateAudio(transitionTime);
}

float LeastVolume() {
    return AudioConfig::Instance().audioVolumeMin;
}

} // namespace

// The ceiling that the master volume sets for a channel. With a least of 0 and a greatest of 1, a
// master of 40 gives 0.4; a master of 0 gives the least, which counts as off.
float LocalSettings::MaxVolume() const {
    return Engine::Mathf::Lerp(LeastVolume(), AudioConfig::Instance().audioVolumeMax,
                               static_cast<float>(_masterVolume) / 100);
}

void LocalSettings::SetIsSoundEnabled(bool value) {
    _isSoundEnabled = value;
    // SetMasterVolume works out both channels from their flags, updates the audio and saves, so
    // the flag must be set before this call and nothing is left to do after it.
    if (value && _masterVolume == 0) // else it would be on and unheard
        return SetMasterVolume(DEFAULT_MASTER_VOLUME);
    // A channel that was turned down to the least comes back at the ceiling; a louder one keeps
    // its own level.
    if (value && _soundVolume <= LeastVolume())
        _soundVolume = MaxVolume();
    UpdateAudio();
    Update();
}

void LocalSettings::SetIsMusicEnabled(bool value) {
    _isMusicEnabled = value;
    if (value && _masterVolume == 0) // else it would be on and unheard
        return SetMasterVolume(DEFAULT_MASTER_VOLUME);
    if (value && _musicVolume <= LeastVolume())
        _musicVolume = MaxVolume();
    UpdateAudio();
    Update();
}

void LocalSettings::SetMasterVolume(int value) {
    _masterVolume = std::clamp(value, 0, 100);
    // Both channels are set anew from the master, so levels chosen for them singly are lost. The
    // transition time of 0 replaces the configured one.
    _musicVolume = _isMusicEnabled ? MaxVolume() : LeastVolume();
    _soundVolume = _isSoundEnabled ? MaxVolume() : LeastVolume();
    UpdateAudio(0);
    Update();
}

// What was switched off already keeps how loud it was.
void LocalSettings::SetVolume(float& volume, bool& isEnabled, float value) {
    const bool isHeard = LeastVolume() < value;
    // Must run before isEnabled is overwritten. With a least of 0, pulling an enabled channel from
    // 0.6 to 0 stores 0 and switches it off; a further 0 on a channel switched off at 0.6 leaves
    // the 0.6.
    if (isHeard || isEnabled)
        volume = value;
    isEnabled = isHeard;
    UpdateAudio();
    Update();
}

void LocalSettings::SetSensititvity(float value) {
    Change(_sensitivity, std::clamp(value, 0.1f, 4.0f));
}

void LocalSettings::TakeOverOldUiLayout(const Game::UILayoutDataV2& templateLayout) {
    if (_uiLayoutDataV2.isCustom || !_uiLayoutData.isCustom)
        return;
    // The new layout is built before the old one is cleared, since From reads it. Clearing goes
    // through a setter, which stores both changes together, and the cleared isCustom keeps this
    // from running twice.
    _uiLayoutDataV2 = UILayoutDataV2::From(_uiLayoutData, templateLayout);
    SetUiLayoutData({});
}

bool LocalSettings::CanShowBlood(bool isZombie) const {
    if (!isDesktopVersion)
        return _showBlood;
    return isZombie ? _canShowZombieBlood : _canShowHumanBlood;
}

bool LocalSettings::HasOverrideDeathEffect(bool isZombie) const {
    return isDesktopVersion && (isZombie ? _hasOverrideZombieDeathEffect : _hasOverrideHumanDeathEffect);
}

GraphicsQualityManager::Preset LocalSettings::CurrentGraphicsQuality() const {
    // The player's choice wins. The result is None while neither the player nor the detection has
    // chosen.
    return _graphicsQuality == GraphicsQualityManager::Preset::None ? _autoDetectedGraphicsQuality : _graphicsQuality;
}

bool LocalSettings::TestMode() const {
    return _testMode && LaunchParams::WithoutMeta();
}

// What isn't there stays as it is, and so does whatever no version of the game has stored: the file is damaged, or
// somebody has written into it.
void LocalSettings::Read(const Engine::Json& json) {
    Engine::Json stored = json;
    constexpr struct {
        const char* field;
        double least, most;
    } ranges[] = {{"_graphicsQuality", -1, 4},  {"_vsyncMode", 0, 2},   {"_masterVolume", 0, 100},
                  {"_musicVolume", 0, 1},       {"_soundVolume", 0, 1}, {"_sensitivity", 0.1, 4},
                  {"_buttonHintsOpacity", 0, 1}};
    // A value out of range is removed, not clamped: a _sensitivity of 9 leaves the field at what
    // it was, 2 in a fresh object. The fallback lies within the range, so a missing field passes,
    // and the negated test also catches a NaN.
    for (const auto& [field, least, most] : ranges)
        if (const double value = stored[field].AsDouble(most); !(value >= least && value <= most))
            stored.Remove(field);
    Engine::FromJson(stored, *this);
    // Switches are matched by name, so their places may differ from one build to the next. One
    // that isn't stored keeps its present state.
    for (const LocalSwitch* known : LocalSwitch::All())
        _switches[known->_place] = stored[known->_name].AsBool(_switches[known->_place] != 0);
}

Engine::Json LocalSettings::Write() const {
    Engine::Json stored = Engine::ToJson(*this);
    // The names stand on the same level as the reflected fields, so no switch may be called like
    // one of those.
    for (const LocalSwitch* known : LocalSwitch::All())
        stored.Set(known->_name, _switches[known->_place] != 0);
    return stored;
}

void LocalSettings::Save() const {
    Engine::Preferences::SetFields(PREF_KEY, Write());
    Engine::Preferences::SaveSoon();
}

void LocalSettings::Update() const {
    // Saving comes first, so listeners run when the change has already been handed to the
    // preferences. A listener that calls such a setter comes back here and raises the event again.
    Save();
    OnChanged().Raise();
}

void LocalSettings::BattlePrefs::SetPlayerSessionId(const std::string& id) {
    // The same id after a restart keeps the muted players; another id clears them. The reset
    // empties the id too, so it is assigned afterwards. Saving goes through Instance, so this must
    // be the record that LastBattlePrefs returns.
    if (id != _playerSessionId)
        ResetToDefaults();
    _playerSessionId = id;
    Instance().Save();
}

void LocalSettings::BattlePrefs::AddMutedPlayer(const std::string& playerId) {
    // Keeps each id in the list once and spares a save when nothing changes.
    if (IsPlayerMuted(playerId))
        return;
    _mutedPlayerIds.push_back(playerId);
    Instance().Save();
}

void LocalSettings::BattlePrefs::RemoveMutedPlayer(const std::string& playerId) {
    if (std::erase(_mutedPlayerIds, playerId) > 0)
        Instance().Save();
}

void LocalSettings::BattlePrefs::SavePlayerMuteState(const std::string& playerId, bool isMuted) {
    if (isMuted)
        AddMutedPlayer(playerId);
    else
        RemoveMutedPlayer(playerId);
}

bool LocalSettings::BattlePrefs::IsPlayerMuted(const std::string& playerId) const {
    return std::ranges::find(_mutedPlayerIds, playerId) != _mutedPlayerIds.end();
}

bool LocalSettings::NotificationPrefs::IsEnable(NotificationType type) const {
    const int asked = static_cast<int>(type);
    // Every bit asked for must be set: with only Common on, asking for Common and Sales (17) gives
    // 1, so false. Asking for None is true.
    return (static_cast<int>(_notificationsStatus) & asked) == asked;
}

bool LocalSettings::NotificationPrefs::ChangeAvailability(NotificationType type) {
    // Each bit flips by itself: All (31) with Events (4) becomes 27, and the result is false. In a
    // mixed set, kinds that were on go off and the others come on.
    _notificationsStatus =
        static_cast<NotificationType>(static_cast<int>(_notificationsStatus) ^ static_cast<int>(type));
    Instance().Update();
    return IsEnable(type);
}

} // namespace Game
