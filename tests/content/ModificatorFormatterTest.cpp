/*
 * Checks the text that a changed value is shown as: rounding, sign and color, one pair of type and
 * value at a time.
 */
#include "content/abilities/ModificatorFormatter.h"
#include "engine/TestWorld.h"

#include <gtest/gtest.h>

using Game::ModificatorFormatter;
using Type = ModificatorFormatter::ValueType;

TEST(ModificatorFormatterTest, ValuesReadAsTheyAreMeant) {
    TestWorld world;
    // InversePercent shows 1 / value, so 0.8 is +25%. Halves go to the even number: 2.5 gives +2
    // and 3.5 gives +4.
    const struct {
        Type type;
        float value;
        const char* text;
    } cases[] = {
        {Type::MultiplicativePercent, 1.15f, "+15%"},
        {Type::MultiplicativePercent, 1, "0%"},
        {Type::MultiplicativePercent, 0.9f, "-10%"},
        {Type::MultiplicativePercent, 0.955f, "-5%"},
        {Type::InversePercent, 0.8f, "+25%"},
        {Type::InversePercent, 1, "0%"},
        {Type::AdditivePercent, 0.15f, "+15%"},
        {Type::AdditivePercent, -0.05f, "-5%"},
        {Type::Integer, 2.5f, "+2"},
        {Type::Integer, 3.5f, "+4"},
        {Type::NegativeInteger, 3, "-3"},
    };
    for (const auto& [type, value, text] : cases)
        EXPECT_EQ(ModificatorFormatter::FormatValue(value, type), "<color=#66D94DFF>" + std::string(text) + "</color>")
            << value;
    // An unknown type gives nothing, not even the color markup.
    EXPECT_EQ(ModificatorFormatter::FormatValue(1, Type{5}), "");
}
