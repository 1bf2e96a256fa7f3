#include "account/PlayerPrefs.h"

#include "account/Account.h"
#include "core/startup/LaunchParams.h"
#include "core/util/PrefsUtils.h"

namespace Game {

using Utils::PrefsUtils;

namespace {

constexpr const char* firstPlayerKey = "first_player";

std::string LongKey(std::string_view key) {
    return std::string(key) + "." + Account::Instance().PlayerId();
}

// Without a meta server all who play on the device share one account.
bool HasPlainKeys() {
    const std::string& id = Account::Instance().PlayerId();
    return LaunchParams::WithoutMeta() || PrefsUtils::GetString(firstPlayerKey, id) == id;
}

// Once everybody had long keys: what still lies there is newer.
std::string KnownKey(std::string_view key) {
    std::string own = LongKey(key);
    return HasPlainKeys() && (LaunchParams::WithoutMeta() || !PrefsUtils::HasKey(own)) ? std::string(key) : own;
}

std::string KeyToWrite(std::string_view key) {
    const std::string own = LongKey(key);
    if (!HasPlainKeys())
        return own;
    if (!LaunchParams::WithoutMeta() && PrefsUtils::HasKey(own))
        PrefsUtils::DeleteKey(own, false);
    return std::string(key);
}

} // namespace

bool PlayerPrefs::HasKey(std::string_view key) {
    return PrefsUtils::HasKey(KnownKey(key));
}

void PlayerPrefs::NotePlayer() {
    if (!LaunchParams::WithoutMeta() && !PrefsUtils::HasKey(firstPlayerKey))
        PrefsUtils::SetString(firstPlayerKey, Account::Instance().PlayerId());
}

int PlayerPrefs::GetInt(std::string_view key, int defaultValue) {
    return PrefsUtils::GetInt(KnownKey(key), defaultValue);
}

std::string PlayerPrefs::GetString(std::string_view key, std::string_view defaultValue) {
    return PrefsUtils::GetString(KnownKey(key), defaultValue);
}

void PlayerPrefs::SetInt(std::string_view key, int value, bool needToSave) {
    PrefsUtils::SetInt(KeyToWrite(key), value, needToSave);
}

void PlayerPrefs::SetString(std::string_view key, std::string_view value, bool needToSave) {
    PrefsUtils::SetString(KeyToWrite(key), value, needToSave);
}

void PlayerPrefs::DeleteKey(std::string_view key) {
    PrefsUtils::DeleteKey(KeyToWrite(key));
}

} // namespace Game
