#pragma once

#include "engine/device/Preferences.h"
#include "engine/json/FieldsJson.h"

#include <chrono>
#include <string>
#include <string_view>

namespace Utils {

// The one way to the preferences. Writes save at once unless told otherwise: who writes several keys in a row saves
// after the last.
class PrefsUtils {
public:
    using DateTime = std::chrono::system_clock::time_point;

    static void SetInt(std::string_view key, int value, bool needToSave = true);
    static void SetString(std::string_view key, std::string_view value, bool needToSave = true);
    static void SetFloat(std::string_view key, float value, bool needToSave = true);
    // Kept as whole seconds since 1970.
    static void SetDateTimeAsUnix(std::string_view key, DateTime value, bool needToSave = true);

    static int GetInt(std::string_view key, int defaultValue = 0) {
        return Engine::Preferences::GetInt(key, defaultValue);
    }
    static std::string GetString(std::string_view key, std::string_view defaultValue = {}) {
        return Engine::Preferences::GetString(key, defaultValue);
    }
    static float GetFloat(std::string_view key, float defaultValue = 0) {
        return Engine::Preferences::GetFloat(key, defaultValue);
    }
    static DateTime GetDateTimeFromUnix(std::string_view key, int defaultSeconds = 0);

    // Engine::FromJson reads the text back.
    template <class T>
    static void SaveInstanceUsingJson(std::string_view key, const T& object) {
        Engine::Preferences::SetFields(key, Engine::ToJson(object));
        Save();
    }

    static bool HasKey(std::string_view key) { return Engine::Preferences::HasKey(key); }
    static void DeleteKey(std::string_view key, bool needToSave = true);
    // Not saved by itself.
    static void Clear() { Engine::Preferences::DeleteAll(); }
    static void Save() { Engine::Preferences::Save(); }
};

} // namespace Utils
