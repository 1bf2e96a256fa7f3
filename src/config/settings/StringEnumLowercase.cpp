/*
 * Converts enumeration names to snake case and finds values by loosely spelled names. Reading
 * searches the enumeration's own list of names, so no table has to be kept in step.
 */
#include "config/settings/StringEnumLowercase.h"

#include <algorithm>
#include <cctype>

namespace Game {

namespace {

char ToLower(char c) {
    // The cast matters: std::tolower is undefined for negative characters.
    return static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
}

std::string Lowered(std::string_view text) {
    std::string lowered(text);
    std::ranges::transform(lowered, lowered.begin(), ToLower);
    return lowered;
}

// By the way the enumeration itself spells the name.
std::optional<std::int64_t> FindIgnoringCase(const Engine::Type& enumeration, std::string_view name) {
    const std::string_view entries = enumeration.enumList.substr(enumeration.enumList.find("Values = <"));
    const std::string lowered = Lowered(entries);
    // The leading colons and the check of the character behind it make the whole name match:
    // "point" doesn't find "PointControl".
    const std::string entry = "::" + Lowered(name);
    for (std::size_t at = lowered.find(entry); at != std::string::npos; at = lowered.find(entry, at + 1)) {
        const char end = lowered[at + entry.size()];
        if (end == ',' || end == '>')
            return enumeration.EnumValue(entries.substr(at + 2, name.size()));
    }
    return {};
}

} // namespace

std::string StringEnumLowercase::CamelToSnake(std::string_view name) {
    std::string text;
    for (std::size_t i = 0; i < name.size(); ++i) {
        const auto c = static_cast<unsigned char>(name[i]);
        // An underscore goes before a capital that a small letter follows, so runs of capitals
        // stay together: "ABTest" gives "ab_test".
        if (i > 0 && i + 1 < name.size() && std::isupper(c) && std::islower(static_cast<unsigned char>(name[i + 1])))
            text += '_';
        text += ToLower(name[i]);
    }
    return text;
}

std::optional<std::int64_t> StringEnumLowercase::ReadValue(const Engine::Json& json, const Engine::Type& enumeration) {
    // Taken as it is, even if no name has this number.
    if (json.IsNumber())
        return json.AsInt();
    if (!json.IsString() || json.AsString().empty())
        return {};
    std::string stripped = json.AsString();
    std::erase(stripped, '_');
    const auto found = FindIgnoringCase(enumeration, stripped);
    // The second try is for names that contain underscores themselves.
    return found ? found : FindIgnoringCase(enumeration, json.AsString());
}

} // namespace Game
