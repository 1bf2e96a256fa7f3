/*
 * Checks that a bit stream gives back what was put into it, and pins the exact layout and rounding
 * of several kinds of field, so that a changed format shows up here. Writing and reading share one
 * position, which is why the tests call Reset between the two. A read must name the same width or
 * range as the write did, since the stream stores only the bits. Full streams, short data and
 * codes outside their range are covered as well.
 */
#include "battle_net/BinaryStream.h"

#include <gtest/gtest.h>

#include <random>

using namespace Vexnet;

namespace {

// 13 is 1101 in binary. Its upper half, 11, takes bits 30 and 31, which is 0xC0 in byte 3; its
// lower half, 01, opens the next word as 0x01 in byte 4.
TEST(BinaryStreamTest, FieldAcrossTheWordBorderLeavesItsHighPartBehind) {
    BinaryStream stream(8);
    stream.WriteBits(0, 30);
    stream.WriteBits(13, 4);
    EXPECT_EQ(stream.Buffer()[3], 0xC0);
    EXPECT_EQ(stream.Buffer()[4], 0x01);
    stream.Reset();
    stream.ReadBits(30);
    EXPECT_EQ(stream.ReadBits(4), 13u);
}

TEST(BinaryStreamTest, ValuesTravelInTheStatedForm) {
    BinaryStream stream(64);
    // Nine bits give the codes 0 to 511 for the range. 0.5 * 511 = 255.5 is rounded to 256, and
    // 256 / 511 reads back as 0.50097847.
    EXPECT_TRUE(stream.WriteFloat(0.5f, 8, 0, 1));
    EXPECT_EQ(stream.Offset(), 9u);
    stream.Reset();
    EXPECT_EQ(stream.ReadBits(9), 256u);
    stream.Reset();
    EXPECT_FLOAT_EQ(stream.ReadFloat(8, 0, 1), 0.50097847f);

    // Times travel in steps of 15, cut towards zero: 44 holds two whole steps, hence 30. Larger
    // ones stop at 600000.
    const struct {
        int time, read;
    } times[] = {{44, 30}, {-44, -30}, {900000, 600000}, {0, 0}};
    for (const auto& [time, read] : times) {
        stream.Reset();
        stream.WriteGameTime(time);
        EXPECT_EQ(stream.Offset(), 17u);
        stream.Reset();
        EXPECT_EQ(stream.ReadGameTime(), read);
    }

    stream.Reset();
    stream.WriteQuaternion({}, 8);
    EXPECT_EQ(stream.Offset(), 32u);
    stream.Reset();
    EXPECT_NEAR(stream.ReadQuaternion(8).x, 0.0013824f, 1e-7f);

    stream.Reset();
    // Values outside the range are pulled to its nearer end. A range of 0 to 3 takes 2 bits and a
    // range of one value none, so the offset is 2 + 2 + 0.
    stream.WriteInt(7, 0, 3);
    stream.WriteInt(-2, 0, 3);
    stream.WriteInt(5, 5, 5);
    EXPECT_EQ(stream.Offset(), 4u);
    stream.Reset();
    EXPECT_EQ(stream.ReadInt(0, 3), 3);
    EXPECT_EQ(stream.ReadInt(0, 3), 0);
    EXPECT_EQ(stream.ReadInt(5, 5), 5);
}

// A float has 24 significant bits. From 24 fraction bits on, the greatest code, 2^25 - 1 or more,
// has no exact float, and rounding it up would push the value 1 out of its field.
TEST(BinaryStreamTest, EndsOfARangeArriveWhateverItsWidth) {
    const struct {
        float value;
        unsigned fractionBits;
        int least, greatest;
    } cases[] = {{1, 8, 0, 1}, {1, 23, 0, 1}, {1, 24, 0, 1}, {1, 28, 0, 1}, {0, 28, 0, 1}, {3, 0, 3, 3}, {3, 4, 3, 3}};
    for (const auto& [value, fractionBits, least, greatest] : cases) {
        BinaryStream stream(8);
        stream.WriteFloat(value, fractionBits, least, greatest);
        stream.Reset();
        EXPECT_FLOAT_EQ(stream.ReadFloat(fractionBits, least, greatest), value) << fractionBits;
    }
}

// The limit counts bytes, two for each UTF-16 unit, so 128 leaves 64 letters. The limit of 4
// splits the emoji's surrogate pair, and the lone half is read as U+FFFD.
TEST(BinaryStreamTest, TextsAreCutInUtf16) {
    BinaryStream stream(200);
    stream.WriteString(std::string(100, 'x'), 128);
    stream.WriteString("Zoë 🎯", 128);
    stream.WriteString("a🎯", 4);
    stream.Reset();
    EXPECT_EQ(stream.ReadString(128), std::string(64, 'x'));
    EXPECT_EQ(stream.ReadString(128), "Zoë 🎯");
    EXPECT_EQ(stream.ReadString(4), "a\xEF\xBF\xBD");
}

TEST(BinaryStreamTest, FullStreamRefusesAndShortDataFail) {
    BinaryStream stream(1);
    EXPECT_TRUE(stream.WriteBits(5, 5));
    // A refused write must leave the position at 5, or the 3 bits that still fit would be lost.
    EXPECT_FALSE(stream.WriteBits(1, 4));
    EXPECT_EQ(stream.Offset(), 5u);
    EXPECT_TRUE(stream.WriteBits(1, 3));
    stream.Reset();
    stream.ReadBits(8);
    EXPECT_FALSE(stream.HasFailed());
    EXPECT_EQ(stream.ReadBits(1), 0u);
    EXPECT_TRUE(stream.HasFailed());
}

// The range 0 to 4 needs 3 bits, which can also hold 5 to 7. Such a code is lowered to 4 and marks
// the stream as failed.
TEST(BinaryStreamTest, RangedValueBeyondItsMaximumFails) {
    BinaryStream stream(4);
    stream.WriteBits(7, 3);
    stream.Reset();
    EXPECT_EQ(stream.ReadInt(0, 4), 4);
    EXPECT_TRUE(stream.HasFailed());
}

TEST(BinaryStreamTest, AnyMixOfFieldsComesBack) {
    const unsigned seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    for (int round = 0; round < 50; ++round) {
        // Enough for the worst case: 200 fields of 32 bits are 800 bytes.
        BinaryStream stream(1000);
        std::vector<std::pair<std::uint32_t, unsigned>> fields;
        for (int i = 0; i < 200; ++i) {
            const unsigned bits = random() % 33;
            // Shifting a 32-bit value by 32 is undefined in C++, so a width of 0 is handled apart.
            const std::uint32_t value = bits == 0 ? 0 : static_cast<std::uint32_t>(random()) >> (32 - bits);
            fields.emplace_back(value, bits);
            ASSERT_TRUE(stream.WriteBits(value, bits));
        }
        BinaryStream copy(stream.Buffer(), stream.UsedBytes());
        for (const auto& [value, bits] : fields)
            ASSERT_EQ(copy.ReadBits(bits), value);
    }
}

} // namespace
