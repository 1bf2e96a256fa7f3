/*
 * Turns a number of seconds into short texts by integer division with fixed unit lengths, so
 * remainders are cut off and a year is always 365 days. The units' names come from TextsManager by
 * key on each call, and nothing is kept here, so a text follows the language that is current when
 * it is made. WithUnit joins number and unit without a space, WithWord puts one between them.
 */
#include "core/text/TimeFormatter.h"

#include "core/text/TextsManager.h"
#include "engine/base/Format.h"

namespace Utils {

namespace {

using Game::TextsManager;

constexpr std::int64_t minute = 60, hour = 3600, day = 86400, week = 7 * day, year = 365 * day;
constexpr std::string_view clockColor = "#FAC752";

std::string WithUnit(std::int64_t number, std::string_view unitKey) {
    return Engine::Format("{0}{1}", number, TextsManager::GetText(unitKey));
}

std::string WithWord(std::int64_t number, std::string_view wordKey) {
    return Engine::Format("{0} {1}", number, TextsManager::GetText(wordKey));
}

} // namespace

std::int32_t TimeFormatter::GetDays(std::int64_t seconds) {
    return static_cast<std::int32_t>(seconds / day);
}

// Minutes are not carried into hours: 3725 seconds give 62 and 05.
std::string TimeFormatter::FormatMinutesAndSeconds(std::int64_t seconds) {
    return Engine::Format("<color={0}>{1:00}</color>:<color={2}>{3:00}</color>", clockColor, seconds / minute,
                          clockColor, seconds % minute);
}

std::string TimeFormatter::FormatSeconds(std::int64_t seconds) {
    return Engine::Format("<color={0}>{1}</color>", clockColor, seconds);
}

std::string TimeFormatter::Format(std::int64_t seconds) {
    // The rest of the year feeds the smaller units: 400 days leave 35, which gives one year and 35
    // days.
    const std::int64_t inYear = seconds % year, inDay = inYear % day;
    const std::string days = WithUnit(inYear / day, "time_format_days");
    if (seconds >= year)
        return WithUnit(seconds / year, "time_format_years") + " " + days;
    const std::string hours = WithUnit(inDay / hour, "time_format_hours");
    if (inYear >= day)
        return days + " " + hours;
    const std::int64_t minutes = inDay % hour / minute;
    // Less than a minute is shown as one, while a full hour keeps its zero: 3600 gives one hour
    // and 0 minutes.
    const bool isAlmostOver = inDay / hour == 0 && minutes == 0;
    const std::string shownMinutes = WithUnit(isAlmostOver ? 1 : minutes, "time_format_minutes");
    return inDay >= hour ? hours + " " + shownMinutes : shownMinutes;
}

std::string TimeFormatter::Format(std::chrono::duration<double> span) {
    return Format(static_cast<std::int64_t>(span.count()));
}

std::string TimeFormatter::FormatHours(std::int64_t seconds) {
    return WithUnit(seconds / hour, "time_format_hours");
}

std::string TimeFormatter::FormatDuration(std::int64_t seconds) {
    // Unlike Format, this shows 0 minutes here.
    if (seconds < minute)
        return WithUnit(0, "time_format_minutes");
    if (seconds < hour)
        return WithUnit(seconds / minute, "time_format_minutes");
    if (seconds < day)
        return FormatHours(seconds);
    return WithUnit(seconds / day, "time_format_days");
}

std::string TimeFormatter::FormatOnlineDuration(std::int64_t seconds) {
    // The limits run from the longest down, and each test relies on the earlier ones having
    // failed. Exactly 30 days still give 4 weeks.
    if (seconds > 30 * day)
        return TextsManager::GetText("time_format_more_than_month");
    if (seconds >= 15 * day)
        return WithWord(seconds / week, "time_format_weeks_full");
    // Covers 7 days up to just under 15, so 14 days also read as one week.
    if (seconds >= week)
        return WithWord(1, "time_format_week_full");
    if (seconds > 2 * day)
        return WithWord(seconds / day, "time_format_days_full");
    // One day up to exactly two counts as 2, so 25 hours do too.
    if (seconds >= day)
        return WithWord(2, "time_format_days_full");
    if (seconds >= day / 2)
        return WithWord(1, "time_format_day_full");
    return TextsManager::GetText(seconds >= hour ? "time_format_today" : "time_format_recently");
}

} // namespace Utils
