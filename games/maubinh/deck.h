// Deals thirteen cards to each player, and removes them after the game.
#pragma once
#include "games/maubinh/card_view.h"

namespace plazio {

class MBSeatController;

class MBDeckController : public Singleton<MBDeckController> {
 public:
  // Deals one card at a time around the table. The player's own seat gets `cards`. `finish` is called when the last
  // card has left the deck.
  void DealCardToSeat(CardList cards, std::function<void()> finish);
  // Puts all cards of a running game on the table at once. `myCards`: null if the player only watches.
  void DealCardToPlayingPlayer(const CardList* myCards);
  void ClearTable();  // removes the cards of all seats

 private:
  Routine Deal(CardList cards, std::function<void()> finish);  // see DealCardToSeat
  // Puts a new card into the slot, face down. Only at the player's own seat, it gets its rank and suit from `myCards`.
  MBCardView& CreateCard(MBSeatController& seat, const CardList& myCards, int slot);
  Ref<Object> cardStartTransform_;  // position of the deck
  FIELDS(MBDeckController, Component, cardStartTransform_)
};

}  // namespace plazio
