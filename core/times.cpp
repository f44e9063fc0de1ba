#include "core/times.h"

#include <algorithm>

#include "engine/content/texts.h"

namespace plazio {

using namespace std::chrono;

std::optional<DateTime> ParseIsoDateTime(const std::string& text) {
  int y = 0, m = 0, d = 0, h = 0, min = 0, s = 0;
  // "%*1[ T]" skips the space or T between date and time.
  const int numbersRead = std::sscanf(text.c_str(), "%4d-%2d-%2d%*1[ T]%2d:%2d:%2d", &y, &m, &d, &h, &min, &s);
  const bool hasDate = numbersRead >= 3;
  if (!hasDate) return {};
  const year_month_day date{year(y), month(static_cast<unsigned>(m)), day(static_cast<unsigned>(d))};
  if (!date.ok()) return {};
  return DateTime(local_days(date)) + hours(h) + minutes(min) + seconds(s);
}

int DayOfYear(DateTime time) {
  const auto day = floor<days>(time);
  const local_days newYear(year_month_day(day).year() / January / 1);
  return static_cast<int>((day - newYear).count()) + 1;
}

std::string TwoDigits(int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); }

DateTime MakeDateTime(int64_t millisecondsSince1970, int offsetHours) {
  constexpr std::chrono::milliseconds year10000 = sys_days(year(10000) / 1 / 1).time_since_epoch();
  // The upper limit keeps the year at four digits. The lower limit only prevents an overflow.
  return DateTime(std::clamp(std::chrono::milliseconds(millisecondsSince1970), -year10000, year10000 - 24h) +
                  hours(offsetHours));
}

DateTime VietnamNow() {
  return MakeDateTime(duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count(), vietnamOffsetHours);
}

std::string FormatDateTime(DateTime time) {
  const year_month_day day(floor<days>(time));
  const hh_mm_ss clock(floor<minutes>(time - floor<days>(time)));
  return engine::Format("{0} - {1} - {2}  {3}:{4}", TwoDigits(unsigned(day.day())), TwoDigits(unsigned(day.month())),
                        int(day.year()), TwoDigits(clock.hours().count()), TwoDigits(clock.minutes().count()));
}

std::string ConvertTimeFromSecond(int seconds) {
  return engine::Format("{0} : {1}", TwoDigits(seconds / 60 % 60), TwoDigits(seconds % 60));
}

std::string ConvertHourFromSeconds(int64_t millisecondsSince1970) {
  DateTime time = MakeDateTime(millisecondsSince1970, vietnamOffsetHours);
  hh_mm_ss clock(floor<seconds>(time - floor<days>(time)));
  return engine::Format("{0}:{1}:{2}", TwoDigits(clock.hours().count()), TwoDigits(clock.minutes().count()),
                        TwoDigits(clock.seconds().count()));
}

}  // namespace plazio
