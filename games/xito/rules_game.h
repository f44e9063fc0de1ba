// One hand of Xi to, from the stakes to the pot: the players' cards, bets and turns. It has no timers and no display.
#pragma once
#include "games/xito/rules.h"
#include "games/xito/rules_bets.h"

namespace plazio {

struct XitoGame {
  struct Hand {
    std::vector<CardData> cards;            // in the order on the table
    std::vector<CardData> undealtCards;     // for later rounds
    std::optional<CardData> markedDiscard;  // the player can still change it
    std::optional<CardData> discarded;
    bool hasOpenedCard = false;
  };
  XitoMode mode;
  XitoBettingState bets;
  std::array<Hand, XitoBettingState::seatCount> hands = {};
  int startedRounds = 0;  // rounds of bets, including the current one
  int leaderSeat = 0;     // the player with the best face-up cards, who bets first
  int turnSeat = -1;      // -1 if nobody has to bet

  // Collects the stakes and deals the first cards. `deck` begins with all cards of the first active seat, followed by
  // those of the next one.
  void StartHand(const std::vector<CardData>& deck);
  // Shows one of the player's cards to all. In rooms with a discard, also discards another one. Returns false if that
  // is not possible.
  bool OpenCard(int seat, const CardData& shown, const CardData& discarded = {});
  void OpenDefaultCard(int seat);  // for a player who selected none in time
  bool HaveAllOpenedCard() const;
  void UpdateLeader();
  void StartNextRound();
  std::optional<XitoPayment> Bet(XitoBet bet);  // for the seat whose turn it is
  bool IsOver() const { return bets.CountActivePlayers() < 2 || (startedRounds == mode.RoundCount() && turnSeat < 0); }

  std::vector<CardData> FaceUpCards(int seat) const;
  std::vector<int> ActiveSeats() const;  // in turn order, the leader first
  std::vector<int> RankSeats() const;    // active seats, the best cards first

 private:
  void DealCardTo(int seat);
};

}  // namespace plazio
