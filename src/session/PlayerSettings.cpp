#include "session/PlayerSettings.h"

#include "account/Account.h"
#include "characters/input/MappedInputManager.h"
#include "core/audio/AudioConfig.h"
#include "core/audio/GameAudioManager.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "core/util/PrefsUtils.h"
#include "engine/base/Format.h"
#include "engine/input/SavedMaps.h"
#include "engine/json/Json.h"
#include "engine/world/World.h"

#include <string>

namespace Game {

using Utils::PrefsUtils;

namespace {

// Fields of LocalSettings.
constexpr const char* deviceSettings[] = {"_graphicsQuality",  "_autoDetectedGraphicsQuality",
                                          "_vsyncMode",        "_sessionsCount",
                                          "_lastBattlePrefs",  "_shouldApplyDataPatch",
                                          "_testMode",         "_isAfkWardenEnabled",
                                          "_showDebugInfo",    "_shortDebugInfo",
                                          "_showDebugSafeArea"};

// Whose settings the device has now. Those from before anybody played are for whoever comes first.
constexpr const char* ownerKey = "settings_owner";

// Those in force lie under the key itself. Without a meta server all who play on the device share them.
std::string OwnKey(std::string_view key) {
    return LaunchParams::WithoutMeta() ? std::string(key)
                                       : Engine::Format("{0}.{1}", key, Account::Instance().PlayerId());
}

std::string OwnOrCommon(std::string_view key) {
    return PrefsUtils::GetString(PrefsUtils::HasKey(OwnKey(key)) ? OwnKey(key) : key);
}

// He has none of his own, and those of the device are another one's.
bool IsNewHere() {
    return PrefsUtils::HasKey(ownerKey) && !PrefsUtils::HasKey(OwnKey(LocalSettings::PREF_KEY));
}

void TakeSettings(bool isNewHere) {
    LocalSettings& settings = LocalSettings::Instance();
    Engine::Json own = isNewHere ? LocalSettings().Write() : Engine::Json::Parse(OwnOrCommon(LocalSettings::PREF_KEY));
    if (isNewHere)
        own.Remove("_language"); // in which he has found his way here
    for (const char* field : deviceSettings)
        own.Remove(field);
    const Meta::Language before = settings.Language();
    settings.Read(own);
    if (AudioManager* audio = AudioManager::Instance())
        audio->UpdateAudio(AudioConfig::Instance().audioTransitionTime);
    if (settings.Language() == before)
        settings.Update();
    else
        settings.SetLanguage(TextsManager::IsLanguageValid(settings.Language()) ? settings.Language() : before);
}

void TakeKeys(bool isNewHere) {
    const std::string own = isNewHere ? std::string() : OwnOrCommon(Engine::savedMapsKey);
    if (own == PrefsUtils::GetString(Engine::savedMapsKey))
        return;
    PrefsUtils::SetString(Engine::savedMapsKey, own);
    MappedInputManager::Instance()->LoadSavedMaps();
}

struct InForce {
    InForce() {
        LocalSettings::OnChanged().Add([this] { Keep(LocalSettings::PREF_KEY); });
        MappedInputManager::Instance()->controlMappingChange.Add([this] { Keep(Engine::savedMapsKey); });
    }

    // The device keeps them, too: the next start begins with them, before anybody has logged in.
    void Keep(const char* key) const {
        const std::string now = PrefsUtils::GetString(key);
        if (playerId == Account::Instance().PlayerId() && OwnOrCommon(key) != now)
            PrefsUtils::SetString(OwnKey(key), now);
    }

    std::string playerId; // whose they are
};
const Engine::WorldLocal<InForce> inForce;

} // namespace

void PlayerSettings::Take() {
    const std::string& id = Account::Instance().PlayerId();
    if (inForce->playerId == id)
        return;
    inForce->playerId.clear();
    const bool isNewHere = IsNewHere();
    TakeSettings(isNewHere);
    TakeKeys(isNewHere);
    inForce->playerId = id;
    PrefsUtils::SetString(ownerKey, id);
    for (const char* key : {LocalSettings::PREF_KEY, Engine::savedMapsKey}) // also where he had none of his own
        PrefsUtils::SetString(OwnKey(key), PrefsUtils::GetString(key));
}

} // namespace Game
