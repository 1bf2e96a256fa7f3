/*
 * Helpers for trimming, counting, changing case and parsing UTF-8 text. ToUpper walks the bytes
 * and leaves to UpperLetter the letters that take two of them; Fold builds on it to make spellings
 * comparable. The functions keep no state, but ToUpper without a language asks TextsManager for
 * the current one.
 */
#include "core/text/StringUtils.h"

#include "core/text/TextsManager.h"
#include "engine/base/Bytes.h"

#include <algorithm>
#include <charconv>

namespace Utils {

namespace {

bool IsUpperLetter(char c) {
    return c >= 'A' && c <= 'Z';
}

bool IsLowerLetter(char c) {
    return c >= 'a' && c <= 'z';
}

char LowerLetter(char c) {
    return IsUpperLetter(c) ? static_cast<char>(c - 'A' + 'a') : c;
}

// Of letters beyond ASCII. Where capitals and small letters alternate, the small ones are odd or even.
int UpperLetter(int letter) {
    struct Range {
        int first, last, step; // 1: every second one, from the first
    };
    // 0xE9 lies in the first range and becomes 0xC9. In the range from 0x101, 0x101 becomes 0x100,
    // while 0x102 is a capital already and stays. The gaps matter: 0xF7 is the division sign.
    static constexpr Range ranges[] = {{0xE0, 0xF6, 32},   {0xF8, 0xFE, 32},  {0x101, 0x12F, 1}, {0x133, 0x137, 1},
                                       {0x13A, 0x148, 1},  {0x14B, 0x177, 1}, {0x17A, 0x17E, 1}, {0x430, 0x44F, 32},
                                       {0x450, 0x45F, 80}, {0x461, 0x481, 1}, {0x48B, 0x4BF, 1}};
    // The capital of this letter lies far from its neighbours' capitals, so no range can hold it.
    if (letter == 0xFF)
        return 0x178;
    for (const auto& [first, last, step] : ranges)
        if (letter >= first && letter <= last)
            return step > 1 || (letter - first) % 2 == 0 ? letter - step : letter;
    return letter;
}

} // namespace

std::string StringUtils::TrimStart(std::string_view text, std::string_view prefix) {
    return std::string(text.starts_with(prefix) ? text.substr(prefix.size()) : text);
}

std::string StringUtils::TrimEnd(std::string_view text, std::string_view suffix) {
    return std::string(text.ends_with(suffix) ? text.substr(0, text.size() - suffix.size()) : text);
}

bool StringUtils::IsBlank(std::string_view text) {
    // An empty text counts as blank too.
    return std::ranges::all_of(Engine::ToUtf16(text), [](char16_t letter) {
        return letter <= 0x20 || letter == 0xA0 || letter == 0x1680 || (letter >= 0x2000 && letter <= 0x200F) ||
               (letter >= 0x2028 && letter <= 0x202F) || letter == 0x205F || letter == 0x3000;
    });
}

std::size_t StringUtils::CountLetters(std::string_view text) {
    std::size_t count = 0;
    // NextLetter moves the position past one letter, so the rounds are the letters, not the bytes.
    for (std::size_t at = 0; at < text.size(); ++count)
        Engine::NextLetter(text, at);
    return count;
}

std::string StringUtils::Trim(std::string_view text) {
    constexpr std::string_view spaces = " \t\r\n";
    const std::size_t first = text.find_first_not_of(spaces);
    // Joiners alone give an empty text although they are not among the spaces. In any other text
    // something visible remains, so first is a real position by the time it is used.
    return IsBlank(text) ? std::string() : std::string(text.substr(first, text.find_last_not_of(spaces) + 1 - first));
}

std::string StringUtils::ToUpper(std::string_view text) {
    return ToUpper(text, Game::TextsManager::CurrentLanguage());
}

std::string StringUtils::Fold(std::string_view text) {
    // English rules turn both "i" and "ı" into "I" but leave "İ" as it is. The loop below replaces
    // that one, so all four forms end up equal whatever language the player uses.
    std::string folded = ToUpper(text, Meta::Language::English);
    constexpr std::string_view dotted = "İ";
    for (std::size_t at = 0; (at = folded.find(dotted, at)) != std::string::npos;)
        folded.replace(at, dotted.size(), "I");
    return folded;
}

std::string StringUtils::ToUpper(std::string_view text, Meta::Language language) {
    // Turkish has an i with a dot and one without, also as capitals.
    const bool isTurkish = language == Meta::Language::Turkish;
    std::string result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        // A plain char may be negative, which would break the comparison with 0xC3 and 0xD2 below.
        const int lead = static_cast<unsigned char>(text[i]);
        // In what players typed, the blank without width keeps a "<b>" from being a tag.
        const bool mayBeTag = text[i] == '<' && !text.substr(i + 1).starts_with("\u200B");
        // Tags are copied whole, as capitals would change their names and values. A "<" with no
        // ">" after it is an ordinary character.
        if (const std::size_t close = mayBeTag ? text.find('>', i) : std::string::npos; close != std::string::npos) {
            result += text.substr(i, close + 1 - i);
            i = close;
        } else if (text.substr(i).starts_with("ı")) {
            // The letter takes two bytes: one is skipped here, the other by the loop.
            result += 'I';
            ++i;
        } else if (text.substr(i).starts_with("ß")) {
            result += "SS";
            ++i;
        } else if (isTurkish && text[i] == 'i') {
            result += "İ";
        } else if (IsLowerLetter(text[i])) {
            result += static_cast<char>(text[i] - 'a' + 'A');
        } else if (lead >= 0xC3 && lead <= 0xD2 && i + 1 < text.size()) {
            // A letter of two bytes.
            const int letter = UpperLetter((lead & 0x1F) << 6 | (text[++i] & 0x3F));
            result += static_cast<char>(0xC0 | letter >> 6);
            result += static_cast<char>(0x80 | (letter & 0x3F));
        } else {
            // Longer letters pass through here byte by byte, since their later bytes are below
            // 0xC3.
            result += text[i];
        }
    }
    return result;
}

std::string StringUtils::ToUnderscoreCase(std::string_view text) {
    std::string result;
    const bool isAbbreviation = std::ranges::all_of(text, IsUpperLetter);
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        // The first and last characters are handled apart because the other branches look at both
        // neighbours.
        if (isAbbreviation || i == 0 || i + 1 == text.size()) {
            result += LowerLetter(c);
        } else if (IsLowerLetter(c) && IsUpperLetter(text[i + 1])) {
            result += c;
            result += '_';
        } else {
            // The last capital of several begins the next word.
            if (IsUpperLetter(text[i - 1]) && IsLowerLetter(c) && result.size() >= 2 &&
                result[result.size() - 2] != '_')
                result.insert(result.size() - 1, 1, '_');
            result += LowerLetter(c);
        }
    }
    return result;
}

std::optional<int> StringUtils::ParseInteger(std::string_view text) {
    constexpr std::string_view space = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(space), text.size()));
    text = text.substr(0, text.find_last_not_of(space) + 1);
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // Both checks are needed: the error covers empty texts and numbers too large for an int, the
    // end covers "12a", where parsing stops early.
    if (error != std::errc() || end != text.data() + text.size())
        return {};
    return number;
}

} // namespace Utils
