// One hand of Xi to, from the stakes to the pot: the players' cards, bets and turns. It has no timers and no display.
#pragma once
#include "games/xito/rules.h"
#include "games/xito/rules_bets.h"

namespace plazio {

struct XitoGame {
  struct Hand {
    std::vector<CardData> cards;            // in the order on the table
    std::vector<CardData> undealtCards;     // cards that the player will get in later rounds
    std::optional<CardData> markedDiscard;  // the card that the player will discard, until the selection is final
    std::optional<CardData> discarded;
    bool hasOpenedCard = false;
  };
  XitoMode mode;
  XitoBettingState bets;  // its active players take part in the hand
  std::array<Hand, XitoBettingState::seatCount> hands = {};
  int startedRounds = 0;  // rounds of bets that have begun
  // leaderSeat bets first. turnSeat has to bet now; -1: none.
  int leaderSeat = 0, turnSeat = -1;

  // Collects the stakes and deals the first cards. In the deck, all cards of a player are together, those of the first
  // seat on top.
  void StartHand(const std::vector<CardData>& deck);
  // Shows one of the player's cards to all, and in rooms with a discard discards another one. Returns false if this is
  // not possible.
  bool OpenCard(int seat, const CardData& shown, const CardData& discarded = {});
  void OpenDefaultCard(int seat);  // for a player who selects none
  bool HaveAllOpenedCard() const;
  void UpdateLeader();  // the leader is the player with the best face-up cards
  void StartNextRound();
  std::optional<XitoPayment> Bet(XitoBet bet);  // for the seat whose turn it is
  bool IsOver() const { return bets.CountActivePlayers() < 2 || (startedRounds == mode.RoundCount() && turnSeat < 0); }

  std::vector<CardData> FaceUpCards(int seat) const;
  std::vector<int> ActiveSeatsFromLeader() const;  // active seats in turn order, the leader first
  std::vector<int> RankSeats() const;              // active seats, the best hand first

 private:
  void DealCardTo(int seat);
};

}  // namespace plazio
