#include "games/taixiu/own_bet.h"

namespace plazio {

static TaiXiuBettingType SideOf(Overunder::BettingType side) {
  return side == Overunder::OVER ? TaiXiuBettingType::TAI : TaiXiuBettingType::XIU;
}

void TaiXiuOwnBet::HandleRefusedBet() {
  if (!TotalBet() && !IsBettingClosed()) betType = TaiXiuBettingType::ISBETTING;
}

void TaiXiuOwnBet::AddBet(const Overunder::MyBettingReply& reply) {
  if (betType == TaiXiuBettingType::ISBETTING)
    betType = SideOf(reply.choose());  // an earlier bet was refused meanwhile
  currentCheckingMoney_ += reply.bet_money();
  const int64_t ofSide = betType == TaiXiuBettingType::TAI ? reply.total_over_money() : reply.total_under_money();
  myCurrentTotalBet_ = reply.waitting() ? ofSide : 0;  // 0: nothing waits, even after the popup is opened again
  ReturnAcceptMoney(reply.total_over_money(), reply.total_under_money());
}

void TaiXiuOwnBet::Restore(const Overunder::MyCurrentBetRes& bet, int64_t totalOver, int64_t totalUnder,
                           int64_t myTotalBet) {
  if (bet.choose() == Overunder::NONE) {  // also when a bet was lost with the connection
    if (!IsBettingClosed()) betType = TaiXiuBettingType::ISBETTING;
    return;
  }
  betType = SideOf(bet.choose());
  currentAcceptBetting_ = 0;
  currentCheckingMoney_ = bet.total_bet_money();
  if (myTotalBet) myCurrentTotalBet_ = myTotalBet;
  ReturnAcceptMoney(totalOver, totalUnder);
}

// Updates the part of the bet that counts. In the first version, gold counts once the other side has bet as much.
void TaiXiuOwnBet::ReturnAcceptMoney(int64_t totalOver, int64_t totalUnder) {
  const int64_t against = betType == TaiXiuBettingType::XIU ? totalOver : totalUnder;
  const int64_t excess = NeedsMatchingBets() ? std::max<int64_t>(myCurrentTotalBet_ - against, 0) : 0;
  if (currentCheckingMoney_ <= excess) return;
  currentAcceptBetting_ += currentCheckingMoney_ - excess;
  currentCheckingMoney_ = excess;
}

}  // namespace plazio
