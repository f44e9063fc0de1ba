#pragma once
#include "games/maubinh/card_view.h"

namespace plazio {

class MBSeatController;

// Deals thirteen cards to each player and removes them after the hand.
class MBDeckController : public Singleton<MBDeckController> {
 public:
  // Deals one card at a time around the table. The local player gets `cards`, the others the same number of hidden
  // cards. Calls `finish` when the last card leaves the deck.
  void DealCardToSeat(CardList cards, std::function<void()> finish);
  // Shows all cards of a hand in progress without dealing them. `myCards` is null if the local player only watches.
  void DealCardToPlayingPlayer(const CardList* myCards);
  void ClearTable();

 private:
  Routine Deal(CardList cards, std::function<void()> finish);
  // The card is face down. Only the local player's cards get a rank and suit, from `myCards`.
  MBCardView& CreateCard(MBSeatController& seat, const CardList& myCards, int slot);
  Ref<Object> cardStartTransform_;  // position of the deck
  FIELDS(MBDeckController, Component, cardStartTransform_)
};

}  // namespace plazio
