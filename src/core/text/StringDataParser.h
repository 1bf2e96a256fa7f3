#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Utils {

// Gives the live values of the game that stand for texts: "weapon.12.ammo", "player.name". Capitals don't matter in the
// first part. What can't be read shows its key.
class StringDataParser {
public:
    static std::string Parse(std::string_view key);
    // Whether somebody knows values of this group.
    static bool IsLiveValue(std::string_view key) { return CategoryOf(key) != nullptr; }

    // 0, with an error logged, for what is no number.
    static std::int32_t ParseId(std::string_view text);

    // What stands between the points; empty beyond the last.
    static std::string_view Part(std::string_view key, int index);

    // Joins all keys with this first part, in lower case. Stands as a constant in the file that knows the values:
    //     const StringDataParser::Category hero("hero", ParseHeroData);
    // The parser gets the whole key and returns it when it knows no value.
    class Category {
    public:
        using Parser = std::string (*)(std::string_view key);

        Category(std::string_view name, Parser parser);

    private:
        friend class StringDataParser;

        std::string_view _name;
        Parser _parser;
        const Category* _next;
    };

private:
    static const Category* CategoryOf(std::string_view key);

    static inline constinit const Category* _categories = nullptr; // complete before main runs
};

} // namespace Utils
