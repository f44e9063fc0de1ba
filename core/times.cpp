#include "core/times.h"

#include "engine/content/texts.h"

namespace plazio {

using namespace std::chrono;

std::optional<LocalTime> ReadDateTime(const std::string& text) {
  using namespace std::chrono;
  int y = 0, m = 0, d = 0, h = 0, min = 0, s = 0;
  if (std::sscanf(text.c_str(), "%d-%d-%d%*1[ T]%d:%d:%d", &y, &m, &d, &h, &min, &s) < 3) return {};
  const year_month_day date{year(y), month(static_cast<unsigned>(m)), day(static_cast<unsigned>(d))};
  if (!date.ok()) return {};
  return LocalTime(local_days(date)) + hours(h) + minutes(min) + seconds(s);
}

std::string TwoDigits(int64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); }

LocalTime MakeDateTime(int64_t since, int utcHours) { return LocalTime(milliseconds(since) + hours(utcHours)); }

LocalTime VietnamNow() {
  return MakeDateTime(duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count(), 7);
}

std::string ConvertTimeFromSecond(int seconds) {
  return engine::Format("{0} : {1}", TwoDigits(seconds / 60 % 60), TwoDigits(seconds % 60));
}

std::string ConvertHourFromSeconds(int64_t since) {
  LocalTime time = MakeDateTime(since, 7);
  hh_mm_ss clock(floor<seconds>(time - floor<days>(time)));
  return engine::Format("{0}:{1}:{2}", TwoDigits(clock.hours().count()), TwoDigits(clock.minutes().count()),
                        TwoDigits(clock.seconds().count()));
}

}  // namespace plazio
