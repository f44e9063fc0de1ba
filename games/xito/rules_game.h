// One hand of Xi to, from the stakes to the pot: who holds what and whose turn it is. It knows no clock and no screen.
#pragma once
#include "games/xito/rules.h"
#include "games/xito/rules_bets.h"

namespace plazio {

struct XitoGame {
  struct Hand {
    std::vector<CardData> cards;     // as they lie on the table, from the first one
    std::vector<CardData> coming;    // nobody knows them yet
    std::optional<CardData> marked;  // what he means to throw away
    std::optional<CardData> discarded;
    bool hasOpened = false;
  };
  XitoMode mode;
  XitoBets bets;  // whoever is in there plays
  std::array<Hand, XitoBets::seatCount> hands = {};
  int round = 0;              // 1: the first in which they bet
  int leader = 0, turn = -1;  // who bets first; who has to bet now, if anybody

  // Takes the stakes and deals the first cards. Each seat's lie together, the first one's on top.
  void Begin(const std::vector<CardData>& deck);
  // He shows one of them, and throws one away where that is the rule. False: he can't.
  bool Open(int seat, const CardData& shown, const CardData& discarded = {});
  void OpenLast(int seat);  // for whoever does not choose
  bool HaveAllOpened() const;
  void Lead();  // the best cards that lie open
  void DealRound();
  std::optional<XitoPaid> Bet(XitoBet bet);  // of the seat on turn
  bool IsOver() const { return bets.CountIn() < 2 || (round == mode.Rounds() && turn < 0); }

  std::vector<CardData> OpenCards(int seat) const;
  std::vector<int> InOrder() const;    // those who are in, from the leader on
  std::vector<int> BestFirst() const;  // the same by their hands

 private:
  void DealOne(int seat);
};

}  // namespace plazio
