// One hand of Xi to, from the stakes to the pot: the players' cards, bets and turns. It has no timers and no display.
#pragma once
#include "games/xito/rules.h"
#include "games/xito/rules_bets.h"

namespace plazio {

// The next hand needs a new XitoGame.
struct XitoGame {
  // The cards of one player.
  struct Hand {
    std::vector<CardData> cards;  // in the order on the table; OpenCard moves the shown card to the end
    std::vector<CardData> ownCardsForLaterRounds;
    std::optional<CardData> defaultDiscard;  // the discard if time runs out; can change until hasOpenedCard is true
    std::optional<CardData> discarded;
    bool hasOpenedCard = false;
  };
  XitoMode mode;
  XitoBettingState bets;  // the players' gold and the pot
  std::array<Hand, XitoBettingState::seatCount> hands = {};
  int startedRounds = 0;  // rounds of bets, including the current one
  int leaderSeat = 0;     // the player with the best face-up cards, who bets first
  int turnSeat = -1;      // -1 if nobody has to bet

  // Collects the stakes and deals the first cards. The caller sets `mode` and `bets` before. `deck` begins with all
  // cards that the active seat with the lowest index gets in this hand, followed by the next seat's cards.
  void StartHand(const std::vector<CardData>& deck);
  // Shows one of the player's cards to all. In rooms with a discard, also discards another one. Returns false if the
  // player doesn't have these cards, or already showed one.
  bool OpenCard(int seat, const CardData& shown, const CardData& discarded = {});
  void SelectDefaultCards(int seat);  // for a player who selected none in time
  bool HaveAllOpenedCard() const;
  // Call this when all players have shown a card. StartNextRound updates the leader again.
  void UpdateLeader();
  void StartNextRound();                           // also deals a card to each active player
  std::optional<XitoBetPayment> Bet(XitoBet bet);  // for the player whose turn it is; also updates turnSeat
  bool IsOver() const {
    return bets.CountActivePlayers() < 2 || (startedRounds == mode.BettingRoundCount() && turnSeat < 0);
  }

  std::vector<CardData> FaceUpCards(int seat) const;
  std::vector<int> ActiveSeats() const;  // players who didn't fold, in turn order from leaderSeat
  std::vector<int> RankSeats() const;    // the same players, the best cards first

 private:
  void DealCardTo(int seat);
};

}  // namespace plazio
