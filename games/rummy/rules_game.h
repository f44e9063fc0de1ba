// One hand of rummy as its judge sees it: who holds what, whose turn it is, and what he may do. It knows no clock and
// no screen. Cards that a player names are looked up in his hand, so whatever else he says about them does not count.
#pragma once
#include <array>
#include <span>

#include "games/rummy/rules.h"

namespace plazio {

class RummyGame {
 public:
  static constexpr int seatCount = 4;
  enum class Step { Draw, Discard, Over };
  struct Hand {
    bool isPlaying = false;
    RummyCards cards;                    // that he holds, those of stolen melds too
    std::vector<RummyMeld> stolenMelds;  // each with a card that he has taken; they stay together
    std::vector<RummyMeld> laidDown;
    RummyCards discards;
  };
  struct Result {
    int seat;
    Kimbo::RummyPlayerResultType type;
    int price = 0;  // stakes that he pays the best one
  };

  bool isChainable = false;  // cards can be laid off
  std::array<Hand, seatCount> hands;
  RummyCards drawPile;  // drawn from its end
  int turnSeat = -1, starterSeat = -1;
  Step step = Step::Over;
  int lastDiscarder = -1;       // whose last card may be taken; -1: nobody's
  int rummySeat = -1;           // who has ended the hand by it
  bool isPerfectRummy = false;  // with ten cards

  // Ten cards for the starter, nine for the others, and four draws for each; what is left of the deck is out of play.
  void Deal(std::span<const int> seats, int starter, RummyCards deck);

  // ---- of the seat on turn. None or false: he may not, and nothing has changed.
  std::optional<RummyCard> Draw();
  std::optional<RummyCard> Steal(const RummyCards& partners);  // the card that he has taken
  bool Discard(const RummyCard& card);
  bool CanDiscard(const RummyCard& card) const;
  bool LayDown(std::vector<RummyMeld>& melds);  // they come back as they lay in his hand
  bool LayOff(RummyCards& cards);
  bool Rummy(RummyDeclaration& call);
  std::optional<RummyCard> EditMeld(const RummyCards& partners);  // the taken card that now lies with these
  void EndTurn();                                                 // of whoever has no card left to discard

  bool IsLastRound() const { return std::ssize(drawPile) < CountPlayers(); }
  std::vector<RummyMeld> MeldsOnTable() const;

  // The best one first. He gets a stake from the second, two from the third, and so on; rummy costs the others more.
  // Whoever holds the mission wins or pays `multi` times as much.
  std::vector<Result> Settle(int missionSeat, int multi) const;

 private:
  Hand& CurrentHand() { return hands[turnSeat]; }
  bool CanLayDown() const { return step == Step::Discard && IsLastRound(); }
  std::ptrdiff_t CountPlayers() const { return std::ranges::count(hands, true, &Hand::isPlaying); }
  int Next(int seat) const;
  void MoveMeldsToTable(const std::vector<RummyMeld>& melds, const RummyCards& others);
  bool IsBurned(int seat) const;
  std::vector<int> RankSeats() const;
  int turnsInLastRound_ = 0;  // that have ended in the last round: each has one, whatever is left of the pile
};

}  // namespace plazio
