// Durations at the rummy table, and the preference of its help popup.
#pragma once
#include <chrono>

namespace plazio {

namespace RummyConstant {
using std::chrono::milliseconds;
// Preference. If it is 1, the help no longer opens automatically.
inline constexpr auto HELP_POPUP_NOT_SHOW_KEY = "helppopupnotshowkey";
inline constexpr milliseconds TIME_DEAL_CARD_WHEN_START_GAME{1000};  // the whole deal
inline constexpr milliseconds TIME_CARD_MOVE{500};                   // the movement of one card
inline constexpr milliseconds TIME_MULTI_MARK_MOVE{1000};            // the mission's multiplier moves to another player
inline constexpr milliseconds TIME_BETWEEN_MOVES{0};                 // pause between the movements of two cards; unused
inline constexpr milliseconds TIME_CARD_FACE_UP{200};                // a card turns over
inline constexpr milliseconds TIME_SHOW_GAME_RESULT_POPUP{5000};     // afterwards the table is cleared
inline constexpr milliseconds TIME_DELAY_WHEN_RUMMY{2000};           // the banner is visible before the result
inline constexpr milliseconds TIME_MONEY_SHOW{2000};                 // how long a change of gold during a hand is shown
}  // namespace RummyConstant

}  // namespace plazio
