#pragma once

#include "engine/base/Format.h"

#include <type_traits>

namespace Engine {

// How a language writes numbers, and which form of a word follows one.
struct NumberStyle {
    std::string_view point = ".";
    std::string_view thousands = ",";
    int higherGroup = 3;         // digits of each group beyond the thousands
    const char* language = "en"; // whose words follow: see PluralFormOf
    int firstGroup = 3;          // digits before the first mark, from the end
};

// Numbers are written in the language's way, texts stay as they are.
struct StyledArgument {
    template <class T>
    StyledArgument(const T& value) : value(value), isNumber(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) {}

    FormatArgument value;
    bool isNumber;
};

// As Format.h's for a text that players read. "{0:match|matches}" gives the form of a word that follows the number;
// the number may be written already, with colours around it. Where fewer forms are written than the language has, the
// last one stands for the rest.
std::string FormatList(std::string_view format, std::span<const StyledArgument> arguments, const NumberStyle& style);

// With marks between the groups of digits.
std::string GroupDigits(std::int64_t value, const NumberStyle& style);

} // namespace Engine
