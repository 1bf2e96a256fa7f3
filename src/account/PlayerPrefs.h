#pragma once

#include <string>
#include <string_view>

namespace Game {

// What this device keeps for the player himself, such as what he has seen: others may play on it as well, each with an
// account of his own. Who logged in first has the keys as they are, also with what was stored before that; those of the
// others end in their ids. What concerns the device is kept by PrefsUtils. Writes save at once unless told otherwise.
class PlayerPrefs {
public:
    static bool HasKey(std::string_view key);
    static int GetInt(std::string_view key, int defaultValue = 0);
    static std::string GetString(std::string_view key, std::string_view defaultValue = {});
    static void SetInt(std::string_view key, int value, bool needToSave = true);
    static void SetString(std::string_view key, std::string_view value, bool needToSave = true);
    static void DeleteKey(std::string_view key);

    // The account is that of a player whom a server knows.
    static void NotePlayer();
};

} // namespace Game
