// Deals the thirteen cards of every player, and takes them away again.
#pragma once
#include "games/maubinh/card_view.h"

namespace plazio {

class MBSeatController;

class MBDeckController : public Singleton<MBDeckController> {
 public:
  // One by one, round the table; the own seat gets these. `finish` comes when the last one has left the deck.
  void DealCardToSeat(CardList cards, std::function<void()> finish);
  void DealCardToPlayingPlayer(const CardList* myCards);  // a game is on already; none: the player only watches
  void ClearTable();

 private:
  Routine Deal(CardList cards, std::function<void()> finish);
  MBCardView& CreateCard(MBSeatController& seat, const CardList& myCards, int slot);
  Ref<Object> cardStartTransform_;
  FIELDS(MBDeckController, Component, cardStartTransform_)
};

}  // namespace plazio
