#pragma once

#include "core/text/Language.h"
#include "engine/reflect/Reflect.h"

#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

namespace Utils {

class StringUtils {
public:
    // Without the prefix, if the text begins with it.
    static std::string TrimStart(std::string_view text, std::string_view prefix);
    // Without the suffix, if the text ends with it.
    static std::string TrimEnd(std::string_view text, std::string_view suffix);

    // Nothing of it can be seen: white space and joiners alone.
    static bool IsBlank(std::string_view text);
    // Without spaces at both ends.
    static std::string Trim(std::string_view text);

    static std::size_t CountLetters(std::string_view text);

    // Latin and Cyrillic letters of a text in the player's language, or in another; rich-text tags stay as they are.
    static std::string ToUpper(std::string_view text);
    static std::string ToUpper(std::string_view text, Meta::Language language);
    // The same for all ways to write an address, a code or a name in large and small letters.
    static std::string Fold(std::string_view text);

    // Nothing for other texts. White space around the number and a sign are allowed.
    static std::optional<int> ParseInteger(std::string_view text);

    // "PlayerName" as "player_name", "UIConfig" as "ui_config".
    static std::string ToUnderscoreCase(std::string_view text);

    template <class E>
        requires std::is_enum_v<E>
    static std::string ToUnderscoreCase(E value) {
        return ToUnderscoreCase(Engine::EnumName(value));
    }
};

} // namespace Utils
