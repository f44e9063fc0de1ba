// The bets of Xi to: what a player may do and what it costs, who is next, and how the pot is shared in the end.
#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace plazio {

enum class XitoBet {  // as messages write them
  Die = 1,
  Check = 2,
  Chip = 4,  // as much as the stake
  Call = 8,
  Double = 16,
  Quarter = 32,  // of the pot as it is after the call; so are the next two
  Half = 64,
  Full = 128,
  Allin = 256
};

struct XitoBettingState {
  static constexpr int seatCount = 5;
  struct Seat {
    int64_t gold = 0;             // that he has left
    int64_t paidInHand = 0;       // in this hand
    int64_t paidInRound = 0;      // and of that, in this round
    bool isActivePlayer = false;  // he plays, and has not folded
    bool hasActed = false;
  };
  std::array<Seat, seatCount> seats = {};
  int64_t stake = 0, pot = 0;
  int64_t highestPaidInRound = 0;  // that somebody has paid in this round

  int64_t AmountToCall(int seat) const { return highestPaidInRound - seats[seat].paidInRound; }
  int CountActivePlayers() const;
};

struct XitoOfferedBet {
  XitoBet bet;
  int64_t cost;  // all that he pays for it; -1: not now
};
struct XitoPayment {
  int64_t call = 0, raise = 0;
};

void CollectStakes(XitoBettingState& bets);  // all who are in
void StartBettingRound(XitoBettingState& bets);
int NextToBet(const XitoBettingState& bets, int from);  // this seat or one after it; -1: the round is over
std::vector<XitoOfferedBet> GetOfferedBets(const XitoBettingState& bets, int seat);
XitoBet AutomaticBet(const XitoBettingState& bets,
                     int seat);  // the stake, or what it costs to stay; at most all he has
std::optional<XitoPayment> PlaceBet(XitoBettingState& bets, int seat, XitoBet bet);  // none: that was not on offer

// What each seat gets. Whoever could not pay all takes part in as much as he has paid; what nobody has answered goes
// back. The seats that are in, the best hand first.
std::array<int64_t, XitoBettingState::seatCount> SharePot(const XitoBettingState& bets,
                                                          const std::vector<int>& bestFirst);

}  // namespace plazio
