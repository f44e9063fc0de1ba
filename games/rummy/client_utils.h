// Small things that all of the rummy table uses: its times, money and voices, and points on the arc of a hand.
#pragma once
#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <string>

namespace plazio {

namespace RummyConstant {
using std::chrono::milliseconds;
inline constexpr auto HELP_POPUP_NOT_SHOW_KEY = "helppopupnotshowkey";  // preference: the player has had enough of it
inline constexpr milliseconds TIME_DEAL_CARD_WHEN_START_GAME{1000};     // the whole deal
inline constexpr milliseconds TIME_CARD_MOVE{500};                      // one card from place to place
inline constexpr milliseconds TIME_MULTI_MARK_MOVE{1000};
inline constexpr milliseconds TIME_BETWEEN_MOVES{0};  // the next card moves with the next frame
inline constexpr milliseconds TIME_CARD_FACE_UP{200};
inline constexpr milliseconds TIME_SHOW_GAME_RESULT_POPUP{5000};  // then the table is cleared
inline constexpr milliseconds TIME_DELAY_WHEN_RUMMY{2000};        // the result waits for the banner
inline constexpr milliseconds TIME_MONEY_SHOW{2000};
}  // namespace RummyConstant

// "999,999", then thousands: "1,235K". Never a sign.
std::string MakeStringMoneyRangeK(int64_t money);

// A voice's key: "11051" for gender 1, "12051" for any other.
std::string GetSoundNameByGender(int gender, const std::string& sound);

// Counter-clockwise, in degrees.
template <class Point> Point RotateByAngle(Point point, Point centre, float angle) {
  const float a = angle * std::numbers::pi_v<float> / 180;
  const float x = point.x - centre.x, y = point.y - centre.y;
  return {centre.x + x * std::cos(a) - y * std::sin(a), centre.y + x * std::sin(a) + y * std::cos(a)};
}

// Moves a point along its circle until it is that far from where it was; `angle` tells by how many degrees.
template <class Point> Point RotateByDistance(Point point, Point centre, float distance, float& angle) {
  const float radius = std::hypot(point.x - centre.x, point.y - centre.y);
  const float halfChord = radius > 0 ? std::min(std::abs(distance) / 2 / radius, 1.0f) : 0;
  angle = std::copysign(2 * std::asin(halfChord) * 180 / std::numbers::pi_v<float>, distance);
  return RotateByAngle(point, centre, angle);
}

}  // namespace plazio
