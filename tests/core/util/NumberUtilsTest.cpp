/*
 * Checks the number helpers for angles, divisors, hashes and shortened sizes. Most tests are
 * tables of inputs and exact results, chosen around the places where the answer changes side, sign
 * or unit. Extreme input such as infinity, huge floats and the smallest int must give an answer
 * too.
 */
#include "core/util/AngleUtils.h"
#include "core/util/HashHelper.h"
#include "core/util/MathUtils.h"
#include "core/util/SizeUtils.h"

#include <gmock/gmock.h>

#include <limits>
#include <optional>

using namespace Utils;

namespace {

TEST(AngleUtilsTest, AnglesComeBackIntoOneTurn) {
    // A whole positive turn stays 360 in the first form, though 0 and -720 give 0. The second form
    // runs from just above -180 up to 180, so -180 becomes 180 and 190 becomes 190 - 360 = -170.
    const struct {
        float angle, from0, around0;
    } cases[] = {{725, 5, 5},      {-10, 350, -10}, {360, 360, 0},    {720, 360, 0},    {-720, 0, 0},         {0, 0, 0},
                 {190, 190, -170}, {180, 180, 180}, {-180, 180, 180}, {-190, 170, 170}, {0.25f, 0.25f, 0.25f}};
    for (const auto& [angle, from0, around0] : cases) {
        EXPECT_EQ(AngleUtils::Normalize360(angle), from0) << angle;
        EXPECT_EQ(AngleUtils::Normalize180(angle), around0) << angle;
    }
    EXPECT_FLOAT_EQ(AngleUtils::NormalizePI(4), -2.2831855f);
    EXPECT_FLOAT_EQ(AngleUtils::Normalize2PI(-1), 5.2831855f);
}

TEST(AngleUtilsTest, EveryAngleHasAnAnswer) {
    constexpr float infinity = std::numeric_limits<float>::infinity();
    // At this size a float can't change by one turn: 1e30f - 360 is 1e30f again, so a loop taking
    // off turns would never end. The exact angle means nothing here, so just the range is checked.
    for (const float angle : {1e30f, -1e30f, std::numeric_limits<float>::max()}) {
        EXPECT_THAT(AngleUtils::Normalize360(angle), testing::AllOf(testing::Ge(0.0f), testing::Le(360.0f)));
        EXPECT_THAT(AngleUtils::NormalizePI(angle), testing::AllOf(testing::Ge(-3.15f), testing::Le(3.15f)));
    }
    // Infinity has no remainder, so it gives 0 rather than a NaN that would spread.
    EXPECT_EQ(AngleUtils::Normalize180(infinity), 0);
    EXPECT_EQ(AngleUtils::Normalize2PI(-infinity), 0);
}

TEST(MathUtilsTest, DivisorsKeepTheirSigns) {
    // The signs are those of Euclid's method with the C++ remainder: (4, -6) goes to (-6, 4), (4,
    // -2) and (-2, 0), which gives -2. The multiple is then 4 * -6 / -2 = 12. Two zeros must not
    // lead to a division by the divisor 0, and the smallest int divided by -1 doesn't fit in an
    // int.
    const struct {
        int a, b, divisor, multiple;
    } cases[] = {{12, 18, 6, 36}, {7, 0, 7, 0},
                 {0, 0, 0, 0},    {4, 6, 2, 12},
                 {0, 5, 5, 0},    {4, -6, -2, 12},
                 {-4, 6, 2, -12}, {std::numeric_limits<int>::min(), -1, -1, std::numeric_limits<int>::min()}};
    for (const auto& [a, b, divisor, multiple] : cases) {
        EXPECT_EQ(MathUtils::GreatestCommonDivisor(a, b), divisor) << a << " " << b;
        EXPECT_EQ(MathUtils::LeastCommonMultiple(a, b), multiple) << a << " " << b;
    }
    const Engine::Vector2 up = VectorUtils::Rotate({1, 0}, 90);
    // Only nearly 0, since a quarter turn has no exact value in radians.
    EXPECT_NEAR(up.x, 0, 1e-6);
    EXPECT_FLOAT_EQ(up.y, 1);
}

TEST(HashHelperTest, FieldsCombineInTheirOrder) {
    EXPECT_EQ(HashHelper::CalculateHash(), 17);
    EXPECT_EQ(HashHelper::CalculateHash(std::optional<int>()), 527);
    EXPECT_EQ(HashHelper::CalculateHash(static_cast<const int*>(nullptr)), 527);
    // The hash starts at 17 and is multiplied by 31 before a value is added: (17 * 31 + 1) * 31 +
    // 2 = 16370. An empty optional or null pointer adds 0, hence 17 * 31 = 527 above.
    EXPECT_EQ(HashHelper::CombineHashes({1, 2}), 16370);
    EXPECT_EQ(HashHelper::CalculateHash(std::string("a"), 1.5f), HashHelper::CalculateHash(std::string("a"), 1.5f));
    EXPECT_NE(HashHelper::CalculateHash(1, 2), HashHelper::CalculateHash(2, 1));
}

TEST(SizeUtilsTest, LargeNumbersAreShortened) {
    // One decimal at most, and none if it is 0. B is the largest unit, so bigger numbers just grow
    // in front of it.
    const std::pair<std::int64_t, const char*> counts[] = {
        {999, "999"}, {1000, "1k"}, {1500, "1.5k"}, {1234567, "1.2M"}, {5000000000000, "5000B"}, {-5, "-5"}};
    for (const auto& [count, text] : counts)
        EXPECT_EQ(SizeUtils::GetFriendlySize(count), text);
    // Here the step is 1024 and B stands for bytes. Two decimals are kept: 5000000 / 1048576 is
    // about 4.77.
    const std::pair<std::int64_t, const char*> sizes[] = {
        {1023, "1023B"}, {1024, "1KB"}, {1536, "1.5KB"}, {5000000, "4.77MB"}};
    for (const auto& [size, text] : sizes)
        EXPECT_EQ(SizeUtils::GetFriendlyByteSize(size), text);
}

} // namespace
