/*
 * Checks how durations, Unix times and identifiers turn into text and, for times, how text turns
 * back. The tests are mostly tables: a row pairs an input with the exact text expected, and a loop
 * feeds the rows to the function under test. Many rows sit right beside a limit where the wording
 * changes.
 */
#include "core/text/Language.h"
#include "core/text/StringUtils.h"
#include "core/text/TimeFormatter.h"
#include "core/text/UnixTime.h"
#include "engine/TestWorld.h"

#include <gtest/gtest.h>

using namespace Utils;

namespace {

// In seconds. A year is a flat 365 days, so year - 1 still reads 364d 23h.
constexpr std::int64_t hour = 3600, day = 86400, year = 365 * day;

TEST(TimeFormatterTest, TimesReadAsPlayersExpect) {
    TestWorld world;
    using Form = std::string (*)(std::int64_t);
    // Format also takes a chrono duration, as the last check shows, so the pointer type picks the
    // overload for seconds.
    const Form two = TimeFormatter::Format, one = TimeFormatter::FormatDuration,
               online = TimeFormatter::FormatOnlineDuration;
    // Units are cut off, not rounded: 119 seconds are 1m. Format shows 1m even for 0, while
    // FormatDuration goes down to 0m. As online time, half a day already reads as 1 day ago and a
    // full day as 2.
    const std::tuple<Form, std::int64_t, std::string_view> cases[] = {
        {two, 0, "1m"},
        {two, 119, "1m"},
        {two, hour - 1, "59m"},
        {two, hour, "1h 0m"},
        {two, day, "1d 0h"},
        {two, year - 1, "364d 23h"},
        {two, year, "1y 0d"},
        {one, 59, "0m"},
        {one, hour - 1, "59m"},
        {one, day - 1, "23h"},
        {one, 400 * day, "400d"},
        {online, hour - 1, "Recently"},
        {online, hour, "Today"},
        {online, day / 2, "1 day ago"},
        {online, day, "2 days ago"},
        {online, 2 * day + 1, "2 days ago"},
        {online, 3 * day, "3 days ago"},
        {online, 7 * day, "1 week ago"},
        {online, 15 * day, "2 weeks ago"},
        {online, 30 * day, "4 weeks ago"},
        {online, 30 * day + 1, "More than a month ago"},
        {TimeFormatter::FormatHours, 3 * day, "72h"},
        {TimeFormatter::FormatSeconds, 7, "<color=#FAC752>7</color>"},
        {TimeFormatter::FormatMinutesAndSeconds, 125, "<color=#FAC752>02</color>:<color=#FAC752>05</color>"},
        {TimeFormatter::FormatMinutesAndSeconds, 6000, "<color=#FAC752>100</color>:<color=#FAC752>00</color>"},
    };
    for (const auto& [form, seconds, text] : cases)
        EXPECT_EQ(form(seconds), text) << seconds;
    EXPECT_EQ(TimeFormatter::Format(std::chrono::minutes(90)), "1h 30m");
}

TEST(UnixTimeTest, TextsAndTimesMatch) {
    // The first entry fixes the type for the rest, a pair with an int, so a time added here must
    // fit in 32 bits. It must also be a whole minute, as the text has no seconds to bring back.
    for (const auto& [time, text] : {std::pair(0, "01/01/1970 00:00"),
                                     {1641898800, "11/01/2022 11:00"},
                                     {-60, "31/12/1969 23:59"},
                                     {951782340, "28/02/2000 23:59"}}) {
        EXPECT_EQ(UnixTime::ToString(time), text);
        EXPECT_EQ(UnixTime::FromString(text), time);
        EXPECT_EQ(UnixTime::FromDateTime(UnixTime::FromUnixTime(time)), time);
    }
    // Text that is no real date in the strict two-digit form gives the largest signed 32-bit
    // number, not an exception.
    for (const char* text : {"", "1/1/1970 00:00", "30/02/2000 00:00", "01/01/1970 24:00", "01/01/1970 0a:00"})
        EXPECT_EQ(UnixTime::FromString(text), 2147483647) << text;
    // Days count from 0: second 259199 is the last one of day 2.
    EXPECT_EQ(UnixTime::UnixDay(UnixTime::FromUnixTime(3 * day - 1)), 2);
}

TEST(StringUtilsTest, NamesAndEnds) {
    // A run of capitals stays one word except for its last letter, which starts the next word if
    // small letters follow: UIConfig splits before the C. A digit starts no word.
    for (const auto& [name, text] : {std::pair("PlayerName", "player_name"),
                                     {"UIConfig", "ui_config"},
                                     {"ABC", "abc"},
                                     {"X", "x"},
                                     {"", ""},
                                     {"mainMenu2", "main_menu2"}})
        EXPECT_EQ(StringUtils::ToUnderscoreCase(name), text);
    EXPECT_EQ(StringUtils::ToUnderscoreCase(Meta::Language::ChineseSimplified), "chinese_simplified");
    EXPECT_EQ(StringUtils::TrimStart("HeroData", "Hero"), "Data");
    EXPECT_EQ(StringUtils::TrimStart("HeroData", "Data"), "HeroData");
    EXPECT_EQ(StringUtils::TrimEnd("HeroData", "Data"), "Hero");
}

} // namespace
