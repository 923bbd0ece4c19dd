#include "base/DateTimeUtil.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <ctime>
#include <initializer_list>

#include "base/Clock.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "base/i18n.h"

namespace DateTimeUtil {
namespace {

constexpr double second = 1000, minute = 60 * second, hour = 60 * minute, day = 24 * hour, week = 7 * day;

std::int32_t days(double ms) {
    return toInt32(ms / day);
}
std::int32_t totalHours(double ms) {
    return toInt32(ms / hour);
}
std::int32_t hoursOfDay(double ms) {
    return toInt32(std::fmod(ms / hour, 24));
}
std::int32_t minutesOfHour(double ms) {
    return toInt32(std::fmod(ms / minute, 60));
}
std::int32_t secondsOfMinute(double ms) {
    return toInt32(std::fmod(ms / second, 60));
}

std::string joined(std::initializer_list<std::string_view> parts, std::string_view separator) {
    std::string text;
    for (const std::string_view& part : parts) {
        if (&part != parts.begin()) text += separator;
        text += part;
    }
    return text;
}

struct Part {
    std::int32_t value;
    std::string_view suffix;
};
std::string shownParts(std::initializer_list<Part> parts, std::string_view separator) {
    std::string text;
    for (const Part& part : parts) {
        if (part.value <= 0) continue;
        if (!text.empty()) text += separator;
        text += std::to_string(part.value);
        text += part.suffix;
    }
    return text;
}

std::string asAge(const std::string& duration) {
    return duration.empty() ? i18n("ui.common.friendlytime.now")
                            : i18n1("ui.common.friendlytime.default", duration);
}

Date fields(double moment, std::tm* (*split)(const std::time_t*, std::tm*)) {
    const double seconds = std::floor(moment / second);
    const auto time = static_cast<std::time_t>(seconds);
    std::tm parts{};
    split(&time, &parts);
    return {parts.tm_mday,
            parts.tm_mon,
            parts.tm_year + 1900,
            parts.tm_hour,
            parts.tm_min,
            parts.tm_sec,
            toInt32(moment - seconds * second)};
}

double startOfLocalDay(int year, int month, int dayOfMonth) {
    std::tm parts{};
    parts.tm_year = year - 1900;
    parts.tm_mon = month;
    parts.tm_mday = dayOfMonth;
    parts.tm_isdst = -1;
    return static_cast<double>(std::mktime(&parts)) * second;
}

std::string two(int number) {
    return leftPadOrCrop(number, 2);
}

}  // namespace

std::string getFormattedTime(double ms, std::string_view separator) {
    ms = std::max(ms, 0.0);
    return joined({leftPad(totalHours(ms), 2), two(minutesOfHour(ms)), two(secondsOfMinute(ms))}, separator);
}

std::string getFormattedTimeWithCroppingHours(double ms, std::string_view separator, std::string_view fill) {
    ms = std::max(ms, 0.0);
    const std::string minutes = leftPad(minutesOfHour(ms), 2, fill), seconds = two(secondsOfMinute(ms));
    if (totalHours(ms) == 0) return joined({minutes, seconds}, separator);
    return joined({leftPad(totalHours(ms), 2, fill), minutes, seconds}, separator);
}

std::int32_t getSecondsFromDuration(std::string_view clock) {
    std::int32_t seconds = 0, unit = 3600;
    for (; unit > 0; unit /= 60) {
        const auto colon = clock.find(':');
        seconds += unit * std::atoi(std::string(clock.substr(0, colon)).c_str());
        clock = colon == clock.npos ? "" : clock.substr(colon + 1);
    }
    return seconds;
}

std::string getUserFriendlyTime(double ms, const Units& units) {
    return shownParts({{days(ms), units.day},
                       {hoursOfDay(ms), units.hour},
                       {minutesOfHour(ms), units.minute},
                       {secondsOfMinute(ms), units.second}},
                      units.separator);
}

std::string getUserFriendlyTimeWithoutSeconds(double ms, bool useI18n, const Units& units) {
    const std::string text =
        shownParts({{days(ms), units.day}, {hoursOfDay(ms), units.hour}, {minutesOfHour(ms), units.minute}},
                   units.separator);
    return useI18n ? asAge(text) : text;
}

std::string getCompactUserFriendlyTime(double ms, bool useI18n, const Units& units) {
    const std::int32_t d = days(ms), h = hoursOfDay(ms);
    const std::string text = shownParts({{d, units.day},
                                         {h, units.hour},
                                         {d == 0 || h == 0 ? minutesOfHour(ms) : 0, units.minute},
                                         {d == 0 && h == 0 ? secondsOfMinute(ms) : 0, units.second}},
                                        units.separator);
    return useI18n ? asAge(text) : text;
}

CoarseTime getSimpleUserFriendlyTimeObject(double ms) {
    const std::int32_t minutes = getMinutes(ms), hours = minutes / 60, wholeDays = hours / 24,
                       weeks = wholeDays / 7;
    if (minutes < 60) return {"i", minutes};
    if (hours < 24) return {"h", hours};
    if (wholeDays < 14) return {"d", wholeDays};
    if (weeks < 4) return {"w", weeks};
    return {"m", weeks / 4};
}

std::int32_t getSeconds(double ms) {
    return toInt32(ms / second);
}
std::int32_t getMinutes(double ms) {
    return toInt32(ms / minute);
}
std::string getDaysFromDurationWithCeil(double ms) {
    return decimalText(std::ceil(ms / day));
}
std::string getWeeksFromDurationWithCeil(double ms) {
    return decimalText(std::ceil(ms / week));
}

Date utcDate(double moment) {
    return fields(moment, gmtime_r);
}
Date localDate(double moment) {
    return fields(moment, localtime_r);
}

double localMidnight(double moment) {
    const Date date = localDate(moment);
    return startOfLocalDay(date.year, date.month, date.day);
}

std::string getFormattedTimeFromDate(const Date& date, std::string_view separator) {
    return joined({two(date.hours), two(date.minutes), two(date.seconds)}, separator);
}

std::string getFormattedTimeWithMilliseconds(const Date& date, std::string_view timeSeparator,
                                             std::string_view msSeparator) {
    return joined({getFormattedTimeFromDate(date, timeSeparator), leftPadOrCrop(date.milliseconds, 3)},
                  msSeparator);
}

std::string getFormattedDate(const Date& date, std::string_view separator, int yearLength) {
    return joined(
        {two(date.day), two(date.month + 1), leftPadOrCrop(date.year, static_cast<std::size_t>(yearLength))},
        separator);
}

std::string getFormattedTimeAndDate(const Date& date, std::string_view dateSeparator,
                                    std::string_view timeSeparator, std::string_view dateTimeSeparator) {
    return joined({getFormattedDate(date, dateSeparator), getFormattedTimeFromDate(date, timeSeparator)},
                  dateTimeSeparator);
}

std::string getFormattedTimeAndDateWithMilliseconds(const Date& date, std::string_view dateSeparator,
                                                    std::string_view timeSeparator,
                                                    std::string_view dateTimeSeparator,
                                                    std::string_view msSeparator) {
    return joined({getFormattedDate(date, dateSeparator),
                   getFormattedTimeWithMilliseconds(date, timeSeparator, msSeparator)},
                  dateTimeSeparator);
}

std::string getFormattedDateAndTimeDescendingOrder(const Date& date, std::string_view dateSeparator,
                                                   std::string_view timeSeparator,
                                                   std::string_view dateTimeSeparator) {
    return joined({joined({two(date.year), two(date.month + 1), two(date.day)}, dateSeparator),
                   getFormattedTimeFromDate(date, timeSeparator)},
                  dateTimeSeparator);
}

std::string getTimestampFromDate(double moment) {
    return decimalText(roundHalfUp(moment / second));
}

std::string calculateCompletionTime(double duration) {
    return getFormattedTimeFromDate(localDate(theClock().wallTime() + duration));
}

double calculateServerTime(double offset) {
    return theClock().wallTime() + offset;
}
std::string getServerTimeString(double offset) {
    return getFormattedTimeFromDate(localDate(calculateServerTime(offset)));
}

std::int32_t dayDifference(double moment1, double moment2) {
    return toInt32(std::floor(moment1 / day) - std::floor(moment2 / day));
}

double getTimezoneWithoutDST() {
    const auto eastOfUtc = [](int month) {
        const double midnight = startOfLocalDay(2000, month, 1);
        const auto time = static_cast<std::time_t>(midnight / second);
        std::tm parts{};
        localtime_r(&time, &parts);
        return static_cast<double>(parts.tm_gmtoff) * second;
    };
    return std::min(eastOfUtc(0), eastOfUtc(6));
}

std::string leftPadOrCrop(std::int64_t number, std::size_t targetLength, std::string_view fill) {
    const std::string text = leftPad(number, targetLength, fill);
    return text.size() > targetLength && fill.size() == 1 ? text.substr(text.size() - targetLength) : text;
}

std::string leftPad(std::int64_t number, std::size_t targetLength, std::string_view fill) {
    std::string text = std::to_string(number);
    for (std::size_t missing = targetLength > text.size() ? targetLength - text.size() : 0; missing > 0;
         --missing)
        text.insert(0, fill);
    return text;
}

}  // namespace DateTimeUtil
