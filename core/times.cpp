#include "core/times.h"

#include "engine/content/texts.h"

namespace plazio {

using namespace std::chrono;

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
