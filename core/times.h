// Dates and times of the server, which uses the time zone of Vietnam.
#pragma once
#include <chrono>
#include <optional>
#include <string>

namespace plazio {

using DateTime = std::chrono::local_time<std::chrono::milliseconds>;  // date and time without a time zone

constexpr int vietnamOffsetHours = 7;  // hours ahead of UTC
// Returns the time in a zone that is `offsetHours` ahead of UTC. Times after the year 9999 count as its last day.
DateTime MakeDateTime(int64_t millisecondsSince1970, int offsetHours);

DateTime VietnamNow();
std::optional<DateTime> ParseIsoDateTime(const std::string& text);  // "2030-01-31 23:59:59", or only the date
std::string FormatDateTime(DateTime time);                          // "26 - 05 - 2020  21:40"

int DayOfYear(DateTime time);                    // 1 to 366
std::string TwoDigits(int64_t number);           // "07" for 7
std::string ConvertTimeFromSecond(int seconds);  // "04 : 30"; leaves out the hours
// Takes milliseconds since 1970 UTC, in spite of its name. Returns the time of day in Vietnam: "07:00:00".
std::string ConvertHourFromSeconds(int64_t millisecondsSince1970);

}  // namespace plazio
