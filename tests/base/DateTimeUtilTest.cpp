/*
 * Pins down the texts and numbers that are made from times in milliseconds: durations as a clock
 * or in units, dates, local time and day counts. Cases stand in tables and are compared literally.
 * Two tests first have to prepare what the functions read besides their arguments: the texts of
 * the active language, or the time zone and the clock. The latter are put back at the end of their
 * test.
 */
#include "base/DateTimeUtil.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

#include "base/Clock.h"
#include "base/PText.h"

using namespace DateTimeUtil;

namespace {

constexpr double second = 1000, minute = 60'000, hour = 3'600'000, day = 86'400'000;

// 5 March 2024, 14:07:09.045 UTC
constexpr double marchAfternoon = 1'709'647'629'045;

// The player's place on earth, for one test.
class TimeZone {
public:
    // Sets the zone for the whole process for as long as the object lives. The C library takes
    // over a changed TZ with tzset(), so that call has to follow setenv() here and unsetenv() in
    // the destructor.
    explicit TimeZone(const char* name) {
        setenv("TZ", name, 1);
        tzset();
    }
    ~TimeZone() {
        unsetenv("TZ");
        tzset();
    }
};

}  // namespace

TEST(DateTimeUtil, showsDurationsAsAClock) {
    // Hours do not roll over into days: 90'061 seconds are 25:01:01. Cropping drops the hours
    // while they are 0. The empty padding of the last column bares hours and minutes, but seconds
    // keep two digits, so 3'723 seconds become 1:2:03. Negative durations count as 0.
    const struct {
        double ms;
        const char *whole, *cropped, *bare;
    } cases[] = {
        {0, "00:00:00", "00:00", "0:00"},
        {5'000, "00:00:05", "00:05", "0:05"},
        {65'000, "00:01:05", "01:05", "1:05"},
        {3'723'000, "01:02:03", "01:02:03", "1:2:03"},
        {3'725'000, "01:02:05", "01:02:05", "1:2:05"},
        {90'061'000, "25:01:01", "25:01:01", "25:1:01"},
        {123 * hour, "123:00:00", "123:00:00", "123:0:00"},
        {-5'000, "00:00:00", "00:00", "0:00"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(getFormattedTime(c.ms), c.whole);
        EXPECT_EQ(getFormattedTimeWithCroppingHours(c.ms), c.cropped);
        EXPECT_EQ(getFormattedTimeWithCroppingHours(c.ms, ":", ""), c.bare);
    }
    // The way back: 25 * 3600 + 1 * 60 + 1 = 90'061. A number without colons is taken as hours, so
    // "2" gives 7'200.
    EXPECT_EQ(getSecondsFromDuration("25:01:01"), 90'061);
    EXPECT_EQ(getSecondsFromDuration("2"), 7'200);
}

TEST(DateTimeUtil, showsDurationsInUnits) {
    // Units that are 0 are left out, hence the empty text for 0. The compact form shows at most
    // two units and no seconds from an hour on: 1h 5s shrinks to 1h, but 1d 5m keeps its minutes,
    // as the missing hours take no place.
    const struct {
        double ms;
        const char *friendly, *withoutSeconds, *compact;
    } cases[] = {
        {0, "", "", ""},
        {59 * second, "59s", "", "59s"},
        {305 * second, "5m 5s", "5m", "5m 5s"},
        {hour + 5 * second, "1h 5s", "1h", "1h"},
        {2 * hour + 5 * minute + 5 * second, "2h 5m 5s", "2h 5m", "2h 5m"},
        {day + 5 * minute, "1d 5m", "1d 5m", "1d 5m"},
        {day + hour + minute + second, "1d 1h 1m 1s", "1d 1h 1m", "1d 1h"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(getUserFriendlyTime(c.ms), c.friendly);
        EXPECT_EQ(getUserFriendlyTimeWithoutSeconds(c.ms), c.withoutSeconds);
        EXPECT_EQ(getCompactUserFriendlyTime(c.ms), c.compact);
    }
}

TEST(DateTimeUtil, saysHowLongAgo) {
    // The sentence around the duration comes from the active language, so its texts are installed
    // and the language is added before it is activated.
    theTexts().install(
        Languages::ENGLISH,
        Json::parse(R"({"ui": {"common": {"friendlytime": {"default": "{0} ago", "now": "now"}}}})"));
    theTexts().addLanguage(Languages::ENGLISH);
    theTexts().setActiveLanguageById("en");
    EXPECT_EQ(getUserFriendlyTimeWithoutSeconds(5 * minute, true), "5m ago");
    // Without seconds nothing is left of five seconds, and "now" stands in for the whole sentence.
    // The compact form still has its 5s and goes through "{0} ago".
    EXPECT_EQ(getUserFriendlyTimeWithoutSeconds(5 * second, true), "now");
    EXPECT_EQ(getCompactUserFriendlyTime(5 * second, true), "5s ago");
}

TEST(DateTimeUtil, picksTheLargestUnit) {
    // The unit changes exactly at 60 minutes, 24 hours, 14 days and 28 days, and the count is cut,
    // not rounded: 27 days are 3.86 weeks and give 3.
    const struct {
        double ms;
        CoarseTime time;
    } cases[] = {{59 * minute, {"i", 59}}, {60 * minute, {"h", 1}}, {23 * hour, {"h", 23}},
                 {24 * hour, {"d", 1}},    {13 * day, {"d", 13}},   {14 * day, {"w", 2}},
                 {27 * day, {"w", 3}},     {28 * day, {"m", 1}}};
    for (const auto& c : cases) EXPECT_EQ(getSimpleUserFriendlyTimeObject(c.ms), c.time) << c.ms;
    EXPECT_EQ(getSeconds(61 * second + 999), 61);
    // Rounding up starts with the first millisecond beyond a full unit: a day and 1 ms count as 2
    // days, while exactly 7 days stay 1 week and 0 stays 0.
    EXPECT_EQ(getDaysFromDurationWithCeil(0), "0");
    EXPECT_EQ(getDaysFromDurationWithCeil(day + 1), "2");
    EXPECT_EQ(getWeeksFromDurationWithCeil(7 * day), "1");
}

TEST(DateTimeUtil, writesDates) {
    const Date date = utcDate(marchAfternoon);
    // The separators are, in order, the one within the date, within the time, between the two, and
    // before the milliseconds.
    EXPECT_EQ(getFormattedTimeAndDateWithMilliseconds(date, "", ":", " ", "."), "050324 14:07:09.045");
    EXPECT_EQ(getFormattedTimeAndDateWithMilliseconds(date), "05:03:24:14:07:09.045");
    EXPECT_EQ(getFormattedDateAndTimeDescendingOrder(date), "24.03.05:14:07:09");
    EXPECT_EQ(getFormattedTimeAndDate(date), "05.03.24:14:07:09");
    EXPECT_EQ(getFormattedDate(date, "/", 4), "05/03/2024");
}

TEST(DateTimeUtil, knowsWhereThePlayerIs) {
    // Five hours behind UTC. Daylight saving has not begun on 5 March, so 14:07:09 UTC is 09:07:09
    // here, and local midnight lies at 05:00 UTC.
    const TimeZone zone("EST5EDT");
    EXPECT_EQ(getFormattedTimeFromDate(localDate(marchAfternoon)), "09:07:09");
    EXPECT_EQ(localMidnight(marchAfternoon), 1'709'614'800'000);
    EXPECT_EQ(getTimezoneWithoutDST(), -5 * hour);

    // With the clock standing at 09:07:09 local time, 90 minutes more give 10:37:09 and 10 seconds
    // less give 09:06:59. The clock is a local object, so it must be taken out of use before the
    // test returns.
    DrivenClock clock(1, marchAfternoon);
    useClock(&clock);
    EXPECT_EQ(calculateCompletionTime(90 * minute), "10:37:09");
    EXPECT_EQ(getServerTimeString(-10 * second), "09:06:59");
    useClock(nullptr);
}

TEST(DateTimeUtil, countsSecondsAndDaysSince1970) {
    // Milliseconds are rounded to the nearest second, a half upwards.
    EXPECT_EQ(getTimestampFromDate(1'700'000'000'499), "1700000000");
    EXPECT_EQ(getTimestampFromDate(1'700'000'000'500), "1700000001");
    // The difference is between day numbers, not elapsed time. The first pair lies two minutes
    // short of two days apart, yet on neighbouring days, which gives 1. In the last pair a single
    // millisecond crosses midnight and gives -1.
    const double midnight = 19'000 * day;
    EXPECT_EQ(dayDifference(midnight + day - minute, midnight - day + minute), 1);
    EXPECT_EQ(dayDifference(midnight, midnight + day - 1), 0);
    EXPECT_EQ(dayDifference(midnight - 1, midnight), -1);
}

TEST(DateTimeUtil, padsNumbers) {
    EXPECT_EQ(leftPadOrCrop(7, 2), "07");
    EXPECT_EQ(leftPadOrCrop(12, 2), "12");
    EXPECT_EQ(leftPadOrCrop(5, 3), "005");
    // Cropping keeps the last digits, as a two-digit year needs it. leftPad() below never
    // shortens.
    EXPECT_EQ(leftPadOrCrop(2024, 2), "24");
    EXPECT_EQ(leftPadOrCrop(5, 2, ""), "5");
    EXPECT_EQ(leftPad(2024, 2), "2024");
}
