// The draw pile of the rummy table.
#pragma once
#include "games/rummy/seat.h"
#include "toolkit/base_controller.h"

namespace plazio {

// The draw pile in the middle of the table. All cards that are dealt or drawn are created here.
class RummyDeckController : public BaseControllerSingleTon<RummyDeckController> {
 public:
  // Creates the card on the pile. The caller moves it.
  RummyCardUI& CreateCardUI(const RummyCard& info, bool isFaceDown = true);
  RummyCardUI& CreateEmptyCardUI() { return CreateCardUI(RummyCard::Hidden()); }  // its face is unknown
  // Moves a new card to the seat. Returns false if `seat` is null. `callback` is called when the card has arrived; it
  // may be empty.
  bool DealCardToSeat(const RummyCard& card, RummySeatController* seat, std::function<void()> callback = {});
  void UpdateRemainCards(int count);  // shows the number; 0 also hides the pile
  void SetGlowEffect(bool isOn);      // on while the player has to draw

  // Deals one card to each seat in turn, and one more to the starter. When all cards have arrived, the player's own are
  // turned face up and sorted.
  Routine DealCardsWhenStartGame(Kimbo::RummyGameStartedNoti data, std::vector<int> playingSeatPos);

 private:
  Ref<Object> cardHolder_;    // parent of new cards
  OptionalRef<Object> pile_;  // picture of the pile; hidden when the pile is empty
  Ref<Widget> glowEffect_;    // shown while the player has to draw
  Ref<Label> remainCardsText_;
  FIELDS(RummyDeckController, BaseController, cardHolder_, pile_, glowEffect_, remainCardsText_)
};

}  // namespace plazio
