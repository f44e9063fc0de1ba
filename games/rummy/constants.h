// How long things take at the rummy table, and the preference that its help leaves.
#pragma once
#include <chrono>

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

}  // namespace plazio
