/*
 * Finds the parser for a key by its first part and lets it produce the text. Categories link
 * themselves into a list when they are constructed, and Parse walks that list; a key without a
 * category comes back unchanged.
 */
#include "core/text/StringDataParser.h"

#include "engine/base/Log.h"

#include <algorithm>
#include <charconv>
#include <utility>

namespace Utils {

// The new category becomes the head of the list, which keeps its address, and the name is a view:
// both must outlive every lookup.
StringDataParser::Category::Category(std::string_view name, Parser parser)
    : _name(name), _parser(parser), _next(std::exchange(_categories, this)) {}

const StringDataParser::Category* StringDataParser::CategoryOf(std::string_view key) {
    const std::string_view first = Part(key, 0);
    const auto isEqual = [](char a, char b) {
        return (a >= 'A' && a <= 'Z' ? a - 'A' + 'a' : a) == b;
    };
    // A key without a point is all first part and belongs to no category.
    const Category* category = first.size() < key.size() ? _categories : nullptr;
    while (category && !std::ranges::equal(first, category->_name, isEqual))
        category = category->_next;
    return category;
}

std::string StringDataParser::Parse(std::string_view key) {
    const Category* category = CategoryOf(key);
    return category ? category->_parser(key) : std::string(key);
}

std::int32_t StringDataParser::ParseId(std::string_view text) {
    constexpr std::string_view blanks = " \t\n\v\f\r";
    std::string_view digits = text.substr(std::min(text.find_first_not_of(blanks), text.size()));
    digits = digits.substr(0, digits.find_last_not_of(blanks) + 1);
    // std::from_chars takes a minus but no plus. "+5" loses its plus here, while "+-5" keeps it
    // and is refused.
    if (digits.size() > 1 && digits[0] == '+' && digits[1] != '-')
        digits.remove_prefix(1);
    std::int32_t id = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), id);
    if (error == std::errc() && end == digits.data() + digits.size())
        return id;
    Engine::Log::Error("Can't parse ID from {0} stirng", text);
    return 0;
}

// For "weapon.12.ammo" and index 1, one round cuts "weapon." and the result is "12".
std::string_view StringDataParser::Part(std::string_view key, int index) {
    for (; index > 0; --index) {
        const std::size_t point = key.find('.');
        if (point == std::string_view::npos)
            return {};
        key.remove_prefix(point + 1);
    }
    return key.substr(0, key.find('.'));
}

} // namespace Utils
