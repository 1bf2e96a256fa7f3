#include "account/PlayerPrefs.h"

#include "account/Account.h"
#include "core/startup/LaunchParams.h"
#include "core/util/PrefsUtils.h"

namespace Game {

using Utils::PrefsUtils;

namespace {

// Without a meta server all who play on the device share one account.
std::string OwnKey(std::string_view key) {
    std::string own(key);
    return LaunchParams::WithoutMeta() ? own : own + "." + Account::Instance().PlayerId();
}

// What was stored before each player had his own holds for everybody until he has something newer.
std::string KnownKey(std::string_view key) {
    std::string own = OwnKey(key);
    return PrefsUtils::HasKey(own) ? own : std::string(key);
}

} // namespace

bool PlayerPrefs::HasKey(std::string_view key) {
    return PrefsUtils::HasKey(KnownKey(key));
}

int PlayerPrefs::GetInt(std::string_view key, int defaultValue) {
    return PrefsUtils::GetInt(KnownKey(key), defaultValue);
}

std::string PlayerPrefs::GetString(std::string_view key, std::string_view defaultValue) {
    return PrefsUtils::GetString(KnownKey(key), defaultValue);
}

void PlayerPrefs::SetInt(std::string_view key, int value, bool needToSave) {
    PrefsUtils::SetInt(OwnKey(key), value, needToSave);
}

void PlayerPrefs::SetString(std::string_view key, std::string_view value, bool needToSave) {
    PrefsUtils::SetString(OwnKey(key), value, needToSave);
}

void PlayerPrefs::DeleteKey(std::string_view key) {
    PrefsUtils::DeleteKey(key, false);
    PrefsUtils::DeleteKey(OwnKey(key));
}

} // namespace Game
