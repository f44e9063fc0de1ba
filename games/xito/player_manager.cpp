#include "games/xito/player_manager.h"

#include "games/xito/network.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(XitoPlayerManager)

// Seconds that the server waits after a player's timer ends.
static constexpr float StoC_GapTimeOpenCard = 2, StoC_GapTimeBetting = 3;

std::vector<int> XitoPlayerManager::GetSeatOrder(int playerMaxCount) const {
  switch (playerMaxCount) {
    case 2: return {0, 1};
    case 3: return {0, 1, 4};
    case 4: return {0, 1, 2, 4};
    case 5: return {0, 1, 2, 3, 4};
  }
  Logger::Assert("room max player Count Error " + std::to_string(playerMaxCount));
  return {0, 1, 2, 3, 4};
}

void XitoPlayerManager::SetRoomInfo(const Xito::RoomInfoReply& info) {
  mode.roomType = info.room_info().room_type();
  maxTimeOpenCard_ = std::max(1.f, static_cast<float>(info.max_opencard_timer_count()) - StoC_GapTimeOpenCard);
  maxTimeBetting_ = std::max(1.f, static_cast<float>(info.max_betting_timer_count()) - StoC_GapTimeBetting);
}

// ---- the card that each player shows ------------------------------------------------------------
void XitoPlayerManager::StartOpenCard(float flowTime, const std::vector<CardData>& userCardList) {
  ForEachPlayer([&](XitoPlayerUI& seat) {
    if (seat.IsPlaying() && !seat.IsUser()) seat.StartTimer(maxTimeOpenCard_, flowTime);
  });
  const bool hasSelectedCard = userCardList.empty();
  if (!User().IsPlaying() || hasSelectedCard) return;
  if (userCardList.size() < 2) {
    return Logger::Error("The player cannot select from " + std::to_string(userCardList.size()) + " cards");
  }
  User().ForUserUI().ShowSelectOpenCardPopup(maxTimeOpenCard_, flowTime, userCardList, mode.HasDiscard());
}

Routine XitoPlayerManager::CoOpenCardResult(int bossIndex, Jocbo jocbo) {
  SetBoss(bossIndex);
  if (!User().IsPlaying()) co_return;
  co_await User().ForUserUI().ShowOpenCardFlip(User());
  jocbo.cardList.clear();  // shows only the name; the next deal also marks the cards
  if (jocbo.jocbo != JocboType::None) User().ShowJocbo(jocbo, /*isShowStr=*/true);
}

// ---- bets ---------------------------------------------------------------------------------------
void XitoPlayerManager::StartBetting(int playerServerIndex, float flowTime, const BetButtonCosts& offers,
                                     bool isAutoBetting) {
  AllHideTurnNotice();
  XitoPlayerUI* seat = GetPlayerUI(playerServerIndex);
  if (isAutoBetting) {
    AllStopTimer();
    if (seat) seat->ShowTurnMark(true);
  } else {
    StartTurn(playerServerIndex, maxTimeBetting_, flowTime);
  }
  if (seat) seat->HideBettingResult();
  if (!User().IsPlaying()) return;
  const bool isOwnTurn = playerServerIndex == User().serverIndex;
  // Players must see their cards before they bet.
  if (isOwnTurn && !isAutoBetting) User().LastCardOpen(/*isShowJocboStr=*/true);
  // In another player's turn, the buttons change only if the bets are automatic.
  User().ForUserUI().RefreshBettingButton(isOwnTurn ? offers : BetButtonCosts(), isAutoBetting);
}

void XitoPlayerManager::SendMoveOnTimeOut() {
  XitoBettingButtonManager& buttons = *User().ForUserUI().BettingButtonManagerInst;
  const BettingType bet = buttons.IsBetButtonEnabled(BettingType::Check) ? BettingType::Check : BettingType::Die;
  buttons.AllButtonDisable();
  XitoNetworkManager::SendBetting(ParseToInt(bet), bet == BettingType::Die);
}

}  // namespace plazio
