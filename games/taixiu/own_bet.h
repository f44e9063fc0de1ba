// The player's bet in the running round of the dice game: on which side it is, how much of it counts, and whether more
// can be bet. Has no UI.
//
// In the first version of the game, a bet counts only as far as other players match it with bets on the other side. The
// rest waits for such bets. In the second version, the whole bet counts at once.
#pragma once
#include "games/taixiu/sides.h"

namespace plazio {

// NONE: no more bets can be placed. ISBETTING: bets can be placed, and the player has none yet. TAI, XIU: the player
// has placed a bet on this side, and can add to it.
enum class TaiXiuBettingType { NONE, ISBETTING, TAI, XIU };

class TaiXiuOwnBet {
 public:
  TaiXiuBettingType betType = TaiXiuBettingType::NONE;

  bool IsBettingClosed() const { return betType == TaiXiuBettingType::NONE; }
  bool CanBetOn(TaiXiuBettingType side) const { return betType == TaiXiuBettingType::ISBETTING || betType == side; }
  // Returns the part of the bet that counts. In the second version of the game, this is the whole bet.
  int64_t MatchedAmount() const { return currentAcceptBetting_; }
  // Returns the part of the bet that still waits for bets on the other side.
  int64_t UnmatchedAmount() const { return currentCheckingMoney_; }
  // Returns the total of all players' bets on the player's side, as it was right after the player's last bet. Returns 0
  // if no part of that bet had to wait.
  int64_t OwnSideTotalAtLastBet() const { return myCurrentTotalBet_; }
  // Returns the whole bet, matched and unmatched. Leaves out amounts that the server has not confirmed yet.
  int64_t ConfirmedBetAmount() const { return currentAcceptBetting_ + currentCheckingMoney_; }
  bool HasUnmatchedPart() const { return currentCheckingMoney_ > 0; }
  static bool NeedsMatchingBets() { return openedTaiXiuVersion == Overunder::OVER_UNDER; }

  // ---- a new round, and replies from the server
  void ClearAmounts() { currentAcceptBetting_ = currentCheckingMoney_ = myCurrentTotalBet_ = 0; }
  void HandleRefusedBet();  // if the player has no other bet, both sides are open again
  void AddConfirmedBet(const Overunder::MyBettingReply& reply);  // must not be called for a refused bet
  // Restores the bet after the popup was closed or the connection was lost. `totalOver`, `totalUnder`: bets of all
  // players. `savedTotalOnOwnSide`: OwnSideTotalAtLastBet() when the popup was closed. If it is 0, for example after a
  // reconnect, the present value stays.
  void Restore(const Overunder::MyCurrentBetRes& bet, int64_t totalOver, int64_t totalUnder,
               int64_t savedTotalOnOwnSide);
  // Updates which part of the bet counts. `totalOver`, `totalUnder`: the present bets of all players.
  void ReturnAcceptMoney(int64_t totalOver, int64_t totalUnder);

 private:
  // `currentAcceptBetting_`: see MatchedAmount. `currentCheckingMoney_`: see UnmatchedAmount. `myCurrentTotalBet_`: see
  // OwnSideTotalAtLastBet; it is not the player's bet, but the total of all players' bets on the same side.
  int64_t currentAcceptBetting_ = 0, currentCheckingMoney_ = 0, myCurrentTotalBet_ = 0;
};

}  // namespace plazio
