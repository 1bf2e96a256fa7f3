/*
 * Passes writes on to the engine's preferences and follows each with a save unless the caller
 * declines. Dates take the same route as integers, converted to Unix seconds on the way in and
 * back on the way out.
 */
#include "core/util/PrefsUtils.h"

#include "core/text/UnixTime.h"

namespace Utils {

using Engine::Preferences;

void PrefsUtils::SetInt(std::string_view key, int value, bool needToSave) {
    Preferences::SetInt(key, value);
    if (needToSave)
        Save();
}

void PrefsUtils::SetString(std::string_view key, std::string_view value, bool needToSave) {
    Preferences::SetString(key, value);
    if (needToSave)
        Save();
}

void PrefsUtils::SetFloat(std::string_view key, float value, bool needToSave) {
    Preferences::SetFloat(key, value);
    if (needToSave)
        Save();
}

void PrefsUtils::SetDateTimeAsUnix(std::string_view key, DateTime value, bool needToSave) {
    // SetInt does the saving.
    SetInt(key, UnixTime::FromDateTime(value), needToSave);
}

PrefsUtils::DateTime PrefsUtils::GetDateTimeFromUnix(std::string_view key, int defaultSeconds) {
    // The default is converted like a stored number: 86400 stands for 2 January 1970.
    return UnixTime::FromUnixTime(GetInt(key, defaultSeconds));
}

void PrefsUtils::DeleteKey(std::string_view key, bool needToSave) {
    Preferences::DeleteKey(key);
    if (needToSave)
        Save();
}

} // namespace Utils
