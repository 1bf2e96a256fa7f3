/*
 * Checks that zero is a valid loot id, that an id made from a Data::LootId differs from a plain
 * one of the same number, and that a negative id survives its forty bits.
 */
#include "content/loot/UniversalLootId.h"

#include <gtest/gtest.h>

using Game::UniversalLootId;

namespace {

TEST(UniversalLootIdTest, TakesFortyBitsAndKeepsItsSource) {
    EXPECT_FALSE(UniversalLootId::InvalidId.IsValidValue());
    EXPECT_TRUE(UniversalLootId(0).IsValidValue()) << "the first item of the match";
    EXPECT_NE(UniversalLootId(5), UniversalLootId(Data::LootId(5)));

    Vexnet::BinaryStream stream(64);
    ASSERT_TRUE(UniversalLootId(-7).Serialize(stream));
    EXPECT_EQ(stream.Offset(), 40u);
    stream.Reset();
    UniversalLootId read;
    read.Deserialize(stream);
    EXPECT_EQ(read, UniversalLootId(-7));
}

} // namespace
