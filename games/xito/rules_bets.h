// The bets of Xi to: which bets are possible and what they cost, who bets next, and how the pot is shared.
#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace plazio {

// The values are those in messages. They look like flags, but are never combined.
enum class XitoBet {
  Die = 1,  // to fold
  Check = 2,
  BetStake = 4,
  Call = 8,
  Double = 16,   // never offered
  Quarter = 32,  // a call, then a raise by a quarter of the pot
  Half = 64,     // a call, then a raise by half the pot
  Full = 128,    // a call, then a raise by the whole pot
  Allin = 256
};

struct XitoBettingState {
  static constexpr int seatCount = 5;
  struct Seat {
    int64_t gold = 0;        // the player's gold that is not in the pot yet
    int64_t paidInHand = 0;  // includes the stake
    int64_t paidInRound = 0;
    bool isActivePlayer = false;  // takes part and didn't fold
    bool hasActedInRound = false;
  };
  std::array<Seat, seatCount> seats = {};
  int64_t stake = 0;  // each player pays it at the start of a hand
  int64_t pot = 0;
  int64_t highestPaidInRound = 0;

  // Can be more than the player's gold.
  int64_t AmountToCall(int seat) const { return highestPaidInRound - seats[seat].paidInRound; }
  int CountActivePlayers() const;
};

struct XitoBetCost {
  XitoBet bet;
  int64_t cost;  // in gold, including the call; -1 if the bet is not possible now, as in messages
};
struct XitoBetPayment {
  int64_t call = 0, raise = 0;
};

void CollectStakes(XitoBettingState& bets);  // each active player pays the stake into the pot
void StartBettingRound(XitoBettingState& bets);
// Returns the first seat from `startSeat` on that has to bet, or -1 if the round is over.
int FindSeatToBet(const XitoBettingState& bets, int startSeat);
// Includes bets that are not possible now. Contains Call if there is a bet to call, otherwise BetStake.
std::vector<XitoBetCost> GetBetCosts(const XitoBettingState& bets, int seat);
// Returns the bet that the server makes for a player if the first round is automatic: the call, or a bet of the stake
// if there is nothing to call. A player with less gold goes all in.
XitoBet ChooseAutomaticFirstRoundBet(const XitoBettingState& bets, int seat);
// Returns nothing if the bet is not possible.
std::optional<XitoBetPayment> PlaceBet(XitoBettingState& bets, int seat, XitoBet bet);

// Returns the gold that each seat gets. No player wins more from an opponent than they paid themselves. Gold that no
// other player matched goes back. `bestFirst` lists the active seats, the best cards first.
std::array<int64_t, XitoBettingState::seatCount> SharePot(const XitoBettingState& bets,
                                                          const std::vector<int>& bestFirst);

}  // namespace plazio
