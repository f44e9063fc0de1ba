// One hand of Xi to, from the stakes to the pot: who holds what and whose turn it is. It knows no clock and no screen.
#pragma once
#include "games/xito/rules.h"
#include "games/xito/rules_bets.h"

namespace plazio {

struct XitoGame {
  struct Hand {
    std::vector<CardData> cards;            // as they lie on the table, from the first one
    std::vector<CardData> undealtCards;     // nobody knows them yet
    std::optional<CardData> markedDiscard;  // what he means to throw away
    std::optional<CardData> discarded;
    bool hasOpenedCard = false;
  };
  XitoMode mode;
  XitoBettingState bets;  // whoever is in there plays
  std::array<Hand, XitoBettingState::seatCount> hands = {};
  int round = 0;                      // 1: the first in which they bet
  int leaderSeat = 0, turnSeat = -1;  // who bets first; who has to bet now, if anybody

  // Takes the stakes and deals the first cards. Each seat's lie together, the first one's on top.
  void StartHand(const std::vector<CardData>& deck);
  // He shows one of them, and throws one away where that is the rule. False: he can't.
  bool Open(int seat, const CardData& shown, const CardData& discarded = {});
  void OpenDefaultCard(int seat);  // for whoever does not choose
  bool HaveAllOpenedCard() const;
  void UpdateLeader();  // the best cards that lie open
  void StartNextRound();
  std::optional<XitoPayment> Bet(XitoBet bet);  // of the seat on turn
  bool IsOver() const { return bets.CountActivePlayers() < 2 || (round == mode.RoundCount() && turnSeat < 0); }

  std::vector<CardData> FaceUpCards(int seat) const;
  std::vector<int> ActiveSeatsFromLeader() const;  // those who are in, from the leader on
  std::vector<int> RankSeats() const;              // the same by their hands

 private:
  void DealCardTo(int seat);
};

}  // namespace plazio
