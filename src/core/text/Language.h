#pragma once

#include <cstdint>

namespace Meta {

// The languages of the interface. A value's name also names its text table and its text patch.
enum class Language : std::int32_t {
    None = -1,
    English,
    Russian,
    French,
    Polish,
    Korean,
    German,
    Italian,
    Spanish,
    Portuguese,
    Brazil,
    Thai,
    Japanese,
    Turkish,
    ChineseSimplified,
    ChineseTraditional,
    Malay,
    Arabic,
    Hindi,
    Indonesian,
    Ukrainian,
    Count
};

} // namespace Meta
