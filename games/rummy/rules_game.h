// The state and the rules of one hand of rummy, as the server applies them, without timers.
#pragma once
#include <array>
#include <span>

#include "games/rummy/rules.h"

namespace plazio {

class RummyGame {
 public:
  static constexpr int seatCount = 4;
  enum class Step {
    Draw,     // the current player has to draw or steal a card
    Discard,  // the current player has to discard; in the last round, they can lay down and lay off before that
    Over
  };
  struct Hand {  // the cards of one player
    bool isPlaying = false;
    RummyCards cards;  // including those of stolen melds
    std::vector<RummyMeld> stolenMelds;
    std::vector<RummyMeld> laidDown;  // include the cards that were laid off on them
    RummyCards discardPile;           // the latest discard is the last
  };
  struct Result {  // of one player
    int seat;
    Kimbo::RummyPlayerResultType type;
    int stakesPaidToWinner = 0;
  };

  bool allowsLayoffs = false;  // the room's rule; Deal keeps it
  std::array<Hand, seatCount> hands;
  RummyCards drawPile;                  // the last card is drawn first
  int turnSeat = -1, starterSeat = -1;  // -1 only before the first deal
  Step step = Step::Over;
  int lastTurnDiscardSeat = -1;  // seat of the player whose last discard can be stolen in Step::Draw, or -1
  int rummySeat = -1;            // seat that declared rummy, or -1
  bool isPerfectRummy = false;   // the declared rummy has ten cards, which doubles the payments

  // Deals ten cards to the starter and nine to the others. The draw pile lasts for four draws per player, including the
  // starter's tenth card. The rest of the deck is not used.
  void Deal(std::span<const int> seats, int starter, RummyCards deck);

  // ---- moves of the current player
  // If a move is not allowed, the game does not change, and the result is false or empty. Of the cards in an argument,
  // only rank and suit count. LayDown, LayOff and DeclareRummy replace them by the player's own, which have the right
  // isStolenCard.
  std::optional<RummyCard> Draw();
  std::optional<RummyCard> Steal(const RummyCards& partners);  // returns the stolen card
  bool Discard(const RummyCard& card);                         // also ends the turn
  bool CanDiscard(const RummyCard& card) const;
  bool LayDown(std::vector<RummyMeld>& melds);
  bool LayOff(RummyCards& cards);  // also puts the cards into the order in which they extend the melds on the table
  // Ends the hand. The player can also declare rummy before drawing a card.
  bool DeclareRummy(RummyDeclaration& declaration);
  // Replaces the two other cards of a stolen meld. Returns the stolen card.
  std::optional<RummyCard> EditMeld(const RummyCards& partners);
  // Begins the next player's turn, or ends the hand after the last round. Only needed if the player has no card left to
  // discard.
  void EndTurn();

  // Returns whether fewer cards than players remain to be drawn. Only then can melds be laid down.
  bool IsLastRound() const { return std::ssize(drawPile) < CountPlayers(); }
  std::vector<RummyMeld> MeldsOnTable() const;

  // Returns the results, the winner first. The second player pays the winner one stake, the third two, and so on.
  // Players without a meld pay more, but nobody pays if no player has one. After a rummy, all players pay more. A
  // payment is multiplied by `thiefMultiplier` if the winner or the paying player sits at `lastThiefSeat`. That seat is
  // -1 if nobody stole a card.
  std::vector<Result> CalculateResults(int lastThiefSeat, int thiefMultiplier) const;

 private:
  Hand& CurrentHand() { return hands[turnSeat]; }
  bool CanLayDown() const { return step == Step::Discard && IsLastRound(); }
  std::ptrdiff_t CountPlayers() const { return std::ranges::count(hands, true, &Hand::isPlaying); }
  int NextPlayingSeat(int seat) const;
  void MoveMeldsToTable(const std::vector<RummyMeld>& melds);
  // Returns whether the player has laid down a meld. After a rummy, melds in the hand also count, because the player
  // may have had no turn to lay them down.
  bool HasMeld(int seat) const;
  std::vector<int> RankSeats() const;  // the seats of all players in the hand, the winner's first
  // Each player has one turn in the last round, even if cards remain in the draw pile.
  int lastRoundTurnsPlayed_ = 0;
};

}  // namespace plazio
