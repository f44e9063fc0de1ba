// The draw pile in the centre of the rummy table. All cards that are dealt or drawn are created here.
#pragma once
#include "games/rummy/seat.h"
#include "toolkit/base_controller.h"

namespace plazio {

class RummyDeckController : public BaseControllerSingleTon<RummyDeckController> {
 public:
  // Creates the card on the pile. The caller moves it.
  RummyCardUI& CreateCardUI(const RummyCard& info, bool isFaceDown = true);
  RummyCardUI& CreateEmptyCardUI() { return CreateCardUI(RummyCard::Hidden()); }  // its face is unknown
  // Moves a new card to the seat, and calls `callback`, if there is one, when the card arrives. Returns false if `seat`
  // is null.
  bool DealCardToSeat(const RummyCard& card, RummySeatController* seat, std::function<void()> callback = {});
  void UpdateRemainCards(int count);  // shows the number; 0 also hides the pile
  void SetGlowEffect(bool isOn);      // the deck glows while the local player has to draw

  // Deals the cards, one to each seat in turn, and a last one to the starter. Then turns the local player's cards face
  // up and sorts them. `playingSeatPos` has the players' seat indexes.
  Routine DealCardsWhenStartGame(Kimbo::RummyGameStartedNoti data, std::vector<int> playingSeatPos);

 private:
  Ref<Object> cardHolder_;  // parent of new cards
  OptionalRef<Object> pile_;
  Ref<Widget> glowEffect_;
  Ref<Label> remainCardsText_;
  FIELDS(RummyDeckController, BaseController, cardHolder_, pile_, glowEffect_, remainCardsText_)
};

}  // namespace plazio
