#include "games/taixiu/own_bet.h"

namespace plazio {

static TaiXiuBettingType SideOf(Overunder::BettingType side) {
  return side == Overunder::OVER ? TaiXiuBettingType::TAI : TaiXiuBettingType::XIU;
}

void TaiXiuOwnBet::HandleRefusedBet() {
  if (!ConfirmedBetAmount() && !AreBetRepliesOver()) betType = TaiXiuBettingType::ISBETTING;
}

void TaiXiuOwnBet::AddConfirmedBet(const Overunder::MyBettingReply& reply) {
  // The refusal of another bet may have reset betType.
  if (betType == TaiXiuBettingType::ISBETTING) betType = SideOf(reply.choose());
  currentCheckingMoney_ += reply.bet_money();
  const int64_t totalOnSide = betType == TaiXiuBettingType::TAI ? reply.total_over_money() : reply.total_under_money();
  myCurrentTotalBet_ = reply.waitting() ? totalOnSide : 0;
  ReturnAcceptMoney(reply.total_over_money(), reply.total_under_money());
}

void TaiXiuOwnBet::Restore(const Overunder::MyCurrentBetRes& bet, int64_t totalOver, int64_t totalUnder,
                           int64_t savedTotalNeeded) {
  if (bet.choose() == Overunder::NONE) {  // the server has received no bet in this round
    if (!AreBetRepliesOver()) betType = TaiXiuBettingType::ISBETTING;
    return;
  }
  betType = SideOf(bet.choose());
  currentAcceptBetting_ = 0;
  currentCheckingMoney_ = bet.total_bet_money();
  if (savedTotalNeeded) myCurrentTotalBet_ = savedTotalNeeded;
  ReturnAcceptMoney(totalOver, totalUnder);
}

// Bets are matched in the order in which they were placed, so later bets on the same side don't matter. The whole bet
// counts when the total of the other side reaches the total that this side had right after the bet.
void TaiXiuOwnBet::ReturnAcceptMoney(int64_t totalOver, int64_t totalUnder) {
  const int64_t totalOnOtherSide = betType == TaiXiuBettingType::XIU ? totalOver : totalUnder;
  const int64_t unmatched = NeedsMatchingBets() ? std::max<int64_t>(TotalNeededOnOtherSide() - totalOnOtherSide, 0) : 0;
  if (currentCheckingMoney_ <= unmatched) return;
  currentAcceptBetting_ += currentCheckingMoney_ - unmatched;
  currentCheckingMoney_ = unmatched;
}

}  // namespace plazio
