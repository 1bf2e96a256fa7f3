#pragma once

#include <string>
#include <string_view>

namespace Engine {

class Json;

// Typed values by key that outlive the run. Changes are kept in memory until they are saved.
class Preferences {
public:
    static bool HasKey(std::string_view key);
    static void DeleteKey(std::string_view key);
    static void DeleteAll();

    // The fallback also for a value of another kind.
    static int GetInt(std::string_view key, int fallback = 0);
    static float GetFloat(std::string_view key, float fallback = 0);
    static std::string GetString(std::string_view key, std::string_view fallback = {});
    static void SetInt(std::string_view key, int value);
    static void SetFloat(std::string_view key, float value);
    static void SetString(std::string_view key, std::string_view value);
    // An object as a text. Each of its fields is a value of its own where several clients run with the same folder.
    static void SetFields(std::string_view key, const Json& object);

    // What is kept under keys with this ending is found by the other one from now on, unless something is there.
    static void ReplaceEnding(std::string_view ending, std::string_view newEnding);

    // All changes since the last time, or none when it fails.
    static bool Save();
    // Within a second or two, while the game goes on, and at the latest when it ends.
    static void SaveSoon();
};

} // namespace Engine
