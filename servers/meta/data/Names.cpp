/*
 * Checks, compares and makes up names. Comparing goes through Fold, which evens out capitals, so
 * that IsReadable finds forbidden names and CodeOf gives equal codes however they are typed.
 * IsReadable then looks at each letter on its own.
 */
#include "servers/meta/data/Names.h"

#include "core/text/StringUtils.h"
#include "engine/base/Bytes.h"
#include "engine/text/Font.h"
#include "engine/text/Letters.h"

#include <algorithm>
#include <iterator>
#include <numeric>
#include <utility>

namespace {

// Those that fonts and tables of letters call visible all the same.
bool IsEmpty(char32_t letter) {
    static constexpr std::pair<char32_t, char32_t> ranges[] = {
        {0x00, 0x1F},     {0x7F, 0xA0},     {0xAD, 0xAD},     {0x034F, 0x034F}, {0x061C, 0x061C},
        {0x115F, 0x1160}, {0x1680, 0x1680}, {0x17B4, 0x17B5}, {0x180B, 0x180E}, {0x2000, 0x200F},
        {0x2028, 0x202F}, {0x205F, 0x206F}, {0x2800, 0x2800}, {0x3000, 0x3000}, {0x3164, 0x3164},
        {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFF}};
    return std::ranges::any_of(ranges,
                               [letter](const auto& range) { return range.first <= letter && letter <= range.second; });
}

// Among them are the signs of currencies and badges.
bool IsPrivate(char32_t letter) {
    return (letter >= 0xE000 && letter <= 0xF8FF) || letter >= 0xF0000;
}

} // namespace

std::string Names::Fold(std::string_view text) {
    std::u16string letters = Engine::ToUtf16(text);
    for (char16_t& letter : letters)
        letter = static_cast<char16_t>(Engine::ToLower(Engine::ToUpper(letter)));
    return Engine::ToUtf8(letters);
}

bool Names::IsReadable(std::string_view text) {
    // Only these whole names are refused, not longer ones that contain them.
    if (text.empty() || text.front() == ' ' || text.back() == ' ' || Fold(text) == "admin" || Fold(text) == "adm")
        return false;
    // NextLetter moves the position past the letter it returns, so the loop has no step of its
    // own. One bad letter is enough to refuse the name.
    for (std::size_t at = 0; at < text.size();) {
        const char32_t letter = Engine::NextLetter(text, at);
        if (IsEmpty(letter) || IsPrivate(letter) || !Engine::Font::Default().HasLetter(letter))
            return false;
    }
    return true;
}

std::string Names::CodeOf(std::string_view typed) {
    return Fold(Utils::StringUtils::Trim(typed));
}

std::string Names::ForNewcomer(unsigned number) {
    static constexpr const char* first[] = {"Amber", "Bold",  "Brave", "Brisk", "Calm",  "Jolly", "Keen",  "Loyal",
                                            "Lucky", "Merry", "Misty", "Noble", "Proud", "Quick", "Rusty", "Salty",
                                            "Sly",   "Stout", "Sunny", "Swift", "Tidal", "Windy", "Witty"};
    static constexpr const char* second[] = {"Badger", "Beaver", "Crab",   "Eel",    "Gull",   "Heron",
                                             "Lynx",   "Marlin", "Newt",   "Osprey", "Otter",  "Pike",
                                             "Puffin", "Raven",  "Seal",   "Shrimp", "Squid",  "Stork",
                                             "Tern",   "Turtle", "Urchin", "Walrus", "Weasel", "Whale"};
    // As these have no common divisor, all pairs come before the first one comes again.
    static_assert(std::gcd(std::size(first), std::size(second)) == 1);
    // With 23 first and 24 second words, 552 names come before the first returns. Number 25 gives
    // 25 % 23 = 2 and 25 % 24 = 1, so Brave Beaver, and 26 changes both words, to Brisk Crab.
    return std::string(first[number % std::size(first)]) + " " + second[number % std::size(second)];
}
