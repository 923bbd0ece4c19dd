#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Durations and dates as the player, the log and the servers read them. Durations and moments are
// milliseconds, moments since 1970 UTC.
namespace DateTimeUtil {

// --- Durations as a clock: "25:01:01". Below 0 it stands at 0.
std::string getFormattedTime(double ms, std::string_view separator = ":");
// Without hours while there are none. An empty `fill` leaves out the zeros in front of hours and minutes.
std::string getFormattedTimeWithCroppingHours(double ms, std::string_view separator = ":",
                                              std::string_view fill = "0");
// Back from "hours:minutes:seconds" to seconds.
std::int32_t getSecondsFromDuration(std::string_view clock);

// --- Durations in units: "1d 1h 1m 1s". What is 0 is left out, so the text may be empty.
struct Units {
    std::string_view separator = " ", day = "d", hour = "h", minute = "m", second = "s";
};
std::string getUserFriendlyTime(double ms, const Units& units = {});
// With `useI18n` as a sentence about the past, "now" if it was less than a minute ago.
std::string getUserFriendlyTimeWithoutSeconds(double ms, bool useI18n = false, const Units& units = {});
// Two units are enough: "1d 1h", "5m 5s".
std::string getCompactUserFriendlyTime(double ms, bool useI18n = false, const Units& units = {});

// --- The largest unit that fits: minutes "i", hours "h", days "d", weeks "w", months "m".
struct CoarseTime {
    std::string_view key;
    std::int32_t value;
    bool operator==(const CoarseTime&) const = default;
};
CoarseTime getSimpleUserFriendlyTimeObject(double ms);
std::int32_t getSeconds(double ms);
std::int32_t getMinutes(double ms);
std::string getDaysFromDurationWithCeil(double ms);
std::string getWeeksFromDurationWithCeil(double ms);

// --- Dates.
struct Date {
    int day = 1;    // 1 to 31
    int month = 0;  // 0 to 11
    int year = 1970;
    int hours = 0, minutes = 0, seconds = 0, milliseconds = 0;
};
Date utcDate(double moment);
Date localDate(double moment);
// When the day of this moment began, where the player is.
double localMidnight(double moment);

std::string getFormattedTimeFromDate(const Date& date, std::string_view separator = ":");  // 14:07:09
std::string getFormattedTimeWithMilliseconds(const Date& date, std::string_view timeSeparator = ":",
                                             std::string_view msSeparator = ".");  // 14:07:09.045
std::string getFormattedDate(const Date& date, std::string_view separator = ".",
                             int yearLength = 2);  // 05.03.24
std::string getFormattedTimeAndDate(const Date& date, std::string_view dateSeparator = ".",
                                    std::string_view timeSeparator = ":",
                                    std::string_view dateTimeSeparator = ":");  // 05.03.24:14:07:09
std::string getFormattedTimeAndDateWithMilliseconds(
    const Date& date, std::string_view dateSeparator = ":", std::string_view timeSeparator = ":",
    std::string_view dateTimeSeparator = ":",
    std::string_view msSeparator = ".");  // 05:03:24:14:07:09.045
std::string getFormattedDateAndTimeDescendingOrder(
    const Date& date, std::string_view dateSeparator = ".", std::string_view timeSeparator = ":",
    std::string_view dateTimeSeparator = ":");  // 24.03.05:14:07:09

// --- Moments.
// Whole seconds since 1970, halves rounded up.
std::string getTimestampFromDate(double moment);
// When something of this duration will be done, on the player's watch.
std::string calculateCompletionTime(double duration);
// The server's clock, which is `offset` ahead of ours.
double calculateServerTime(double offset);
std::string getServerTimeString(double offset);
// The UTC calendar days between two moments, negative if the first is the earlier one.
std::int32_t dayDifference(double moment1, double moment2);
// Milliseconds east of UTC, without summer time.
double getTimezoneWithoutDST();

// --- Padding. Of a number that is too long, leftPadOrCrop keeps the end: 2024 to 2 is "24".
std::string leftPadOrCrop(std::int64_t number, std::size_t targetLength, std::string_view fill = "0");
std::string leftPad(std::int64_t number, std::size_t targetLength, std::string_view fill = "0");

}  // namespace DateTimeUtil
