// The player's bet in the running round of the dice game: on which side it is, how much of it counts already, and
// whether more can be bet. Has no UI.
#pragma once
#include "games/taixiu/sides.h"

namespace plazio {

enum class TaiXiuBettingType { NONE, ISBETTING, TAI, XIU };  // betting is closed; open; open, with a bet on this side

class TaiXiuOwnBet {
 public:
  TaiXiuBettingType betType = TaiXiuBettingType::NONE;

  bool IsBettingClosed() const { return betType == TaiXiuBettingType::NONE; }
  bool CanBetOn(TaiXiuBettingType side) const { return betType == TaiXiuBettingType::ISBETTING || betType == side; }
  int64_t CurrentAcceptBetting() const { return currentAcceptBetting_; }  // the part that counts
  // The part that waits for bets on the other side.
  int64_t CurrentCheckingMoney() const { return currentCheckingMoney_; }
  int64_t MyCurrentTotalBet() const { return myCurrentTotalBet_; }
  int64_t TotalBet() const { return currentAcceptBetting_ + currentCheckingMoney_; }
  bool WaitingMode() const { return currentCheckingMoney_ > 0; }  // a part of the bet waits for bets on the other side
  // True in the first version of the game: a bet counts only when others have bet as much against it.
  static bool NeedsMatchingBets() { return versionTaiXiu == Overunder::OVER_UNDER; }

  // ---- a new round, and replies from the server
  void Reset() { currentAcceptBetting_ = currentCheckingMoney_ = myCurrentTotalBet_ = 0; }
  void HandleRefusedBet();
  void AddBet(const Overunder::MyBettingReply& reply);
  void Restore(const Overunder::MyCurrentBetRes& bet, int64_t totalOver, int64_t totalUnder, int64_t myTotalBet);
  void ReturnAcceptMoney(int64_t totalOver, int64_t totalUnder);  // with the present bets of all players

 private:
  int64_t currentAcceptBetting_ = 0, currentCheckingMoney_ = 0;
  // Bets of all players on the player's side when a part of the player's bet had to wait; 0 if nothing waits.
  int64_t myCurrentTotalBet_ = 0;
};

}  // namespace plazio
