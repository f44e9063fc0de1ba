// Dates and times as the portal means them: its day is that of Vietnam, seven hours ahead of UTC.
#pragma once
#include <chrono>
#include <optional>
#include <string>

namespace plazio {

using LocalTime = std::chrono::local_time<std::chrono::milliseconds>;  // a date and a time, without a zone

constexpr int vietnamOffsetHours = 7;                        // hours ahead of UTC
LocalTime MakeDateTime(int64_t milliseconds, int utcHours);  // since 1970, and so far ahead of UTC; up to year 9999
LocalTime VietnamNow();
std::optional<LocalTime> ReadDateTime(const std::string& text);  // "2030-01-31 23:59:59", or the date alone
std::string FormatDateTime(LocalTime time);                      // "26 - 05 - 2020  21:40"

int DayOfYear(LocalTime time);                             // 1 to 366
std::string TwoDigits(int64_t number);                     // 7: "07"
std::string ConvertTimeFromSecond(int seconds);            // a short wait: "04 : 30"; whole hours are left out
std::string ConvertHourFromSeconds(int64_t milliseconds);  // of a UTC time; when that is in Vietnam: "07:00:00"

}  // namespace plazio
