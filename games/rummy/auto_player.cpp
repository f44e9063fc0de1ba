#include "games/rummy/auto_player_testing.h"

namespace plazio {

[[maybe_unused]] static const bool isRegistered = TableAutoPlayer::Register<RummyAutoPlayer>(GameType::Kimbo);

std::string RummyAutoPlayer::ClientSnapshot() const {
  RummyTableController& table = *RummyTableController::Share();
  std::string text;
  for (int seat = 0; seat < RummyTableController::maxSeats; ++seat) {
    const Kimbo::RummyPlayerInfo* player = table.GetPlayerInfo(seat);
    if (!player) continue;
    const RummySeatController& seatUI = table.GetSeatOnTable(seat);
    text += std::to_string(seat) + ": " + player->nickname() + ", " + std::to_string(player->money()) + ", cards";
    if (seatUI.IsUser()) {
      CardIds cards = seatUI.Hand().Order();
      std::ranges::sort(cards);
      for (const std::string& card : cards) text += ' ' + card;
    } else {
      text += ' ' + std::to_string(seatUI.Hand().GetNumberOfCardsInHand());
    }
    text += seatUI.isTurn ? ", is to act\n" : "\n";
  }
  return text + std::to_string(RummyGameManager::Instance()->DrawsLeft()) + " to draw\n";
}

}  // namespace plazio
