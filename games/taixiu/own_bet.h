// What the player has bet in the running round of a dice game: on which side, how much of it counts already, and
// whether he may bet more. It knows no widgets.
#pragma once
#include "games/taixiu/sides.h"

namespace plazio {

enum class TaiXiuBettingType { NONE, ISBETTING, TAI, XIU };  // closed; open; open, and bet on that side

class TaiXiuOwnBet {
 public:
  TaiXiuBettingType betType = TaiXiuBettingType::NONE;

  bool IsBettingClosed() const { return betType == TaiXiuBettingType::NONE; }
  bool CanBetOn(TaiXiuBettingType side) const { return betType == TaiXiuBettingType::ISBETTING || betType == side; }
  int64_t CurrentAcceptBetting() const { return currentAcceptBetting_; }  // taken
  int64_t CurrentCheckingMoney() const { return currentCheckingMoney_; }  // not matched yet
  int64_t MyCurrentTotalBet() const { return myCurrentTotalBet_; }
  int64_t TotalBet() const { return currentAcceptBetting_ + currentCheckingMoney_; }
  bool WaitingMode() const { return currentCheckingMoney_ > 0; }  // for others to bet as much against it
  static bool NeedsMatchingBets() { return versionTaiXiu == Overunder::OVER_UNDER; }  // in this version of the game

  // ---- a new round, and what the server answers
  void Reset() { currentAcceptBetting_ = currentCheckingMoney_ = myCurrentTotalBet_ = 0; }
  void HandleRefusedBet();
  void AddBet(const Overunder::MyBettingReply& reply);
  void Restore(const Overunder::MyCurrentBetRes& bet, int64_t totalOver, int64_t totalUnder, int64_t myTotalBet);
  void ReturnAcceptMoney(int64_t totalOver, int64_t totalUnder);  // of everybody, as it is now

 private:
  int64_t currentAcceptBetting_ = 0, currentCheckingMoney_ = 0;
  int64_t myCurrentTotalBet_ = 0;  // everybody's on his side, when some of his had to wait
};

}  // namespace plazio
