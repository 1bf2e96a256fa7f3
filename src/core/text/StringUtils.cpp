#include "core/text/StringUtils.h"

#include <algorithm>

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

} // namespace

std::string StringUtils::TrimStart(std::string_view text, std::string_view prefix) {
    return std::string(text.starts_with(prefix) ? text.substr(prefix.size()) : text);
}

std::string StringUtils::TrimEnd(std::string_view text, std::string_view suffix) {
    return std::string(text.ends_with(suffix) ? text.substr(0, text.size() - suffix.size()) : text);
}

std::string StringUtils::ToUnderscoreCase(std::string_view text) {
    std::string result;
    const bool isAbbreviation = std::ranges::all_of(text, IsUpperLetter);
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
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

} // namespace Utils
