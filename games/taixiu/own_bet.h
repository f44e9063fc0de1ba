// The local player's bet in the current round of the dice game: its side, how much of it counts, and whether the player
// can add to it. Has no UI.
//
// In the first version of the game, a bet counts only as far as other players match it with bets on the other side. The
// rest waits for such bets. In the second version, the whole bet counts immediately.
#pragma once
#include "games/taixiu/sides.h"

namespace plazio {

enum class TaiXiuBettingType {
  NONE,       // betting is closed
  ISBETTING,  // betting is open, and the local player has no bet yet
  TAI,        // the local player has a bet on Tai and can add to it
  XIU         // the same for Xiu
};

class TaiXiuOwnBet {
 public:
  // Becomes NONE only 3 s after the server ends betting, because replies to bets may still arrive.
  TaiXiuBettingType betType = TaiXiuBettingType::NONE;

  bool AreBetRepliesOver() const { return betType == TaiXiuBettingType::NONE; }
  bool CanBetOn(TaiXiuBettingType side) const { return betType == TaiXiuBettingType::ISBETTING || betType == side; }
  // Returns the part of the bet that counts.
  int64_t MatchedAmount() const { return currentAcceptBetting_; }
  // Returns the part of the bet that still waits for bets on the other side.
  int64_t UnmatchedAmount() const { return currentCheckingMoney_; }
  // Returns the total that the other side has to reach before the whole bet counts. This is the total that the bet's
  // own side had right after the local player's last bet. Returns 0 if no part of that bet had to wait.
  int64_t TotalNeededOnOtherSide() const { return myCurrentTotalBet_; }
  // Returns the whole bet, without amounts that the server did not confirm yet.
  int64_t ConfirmedBetAmount() const { return currentAcceptBetting_ + currentCheckingMoney_; }
  bool WaitingMode() const { return currentCheckingMoney_ > 0; }  // a part of the bet still waits
  static bool NeedsMatchingBets() { return openedTaiXiuVersion == Overunder::OVER_UNDER; }

  // ---- a new round, and replies from the server
  void ClearAmounts() { currentAcceptBetting_ = currentCheckingMoney_ = myCurrentTotalBet_ = 0; }
  void HandleRefusedBet();  // if there is no other bet, both sides are open again
  void AddConfirmedBet(const Overunder::MyBettingReply& reply);
  // Restores the bet after the popup was closed or the connection was lost. `totalOver` and `totalUnder` are the bets
  // of all players. `savedTotalNeeded` is TotalNeededOnOtherSide() from when the popup was closed. If it is 0, for
  // example after a reconnect, the current value stays.
  void Restore(const Overunder::MyCurrentBetRes& bet, int64_t totalOver, int64_t totalUnder, int64_t savedTotalNeeded);
  // Updates which part of the bet counts. `totalOver` and `totalUnder` are the bets of all players.
  void ReturnAcceptMoney(int64_t totalOver, int64_t totalUnder);

 private:
  int64_t currentAcceptBetting_ = 0;  // see MatchedAmount
  int64_t currentCheckingMoney_ = 0;  // see UnmatchedAmount
  int64_t myCurrentTotalBet_ = 0;     // see TotalNeededOnOtherSide; includes other players' bets
};

}  // namespace plazio
