// The pile in the middle of the table. Every card that comes into play comes from here.
#pragma once
#include "games/rummy/seat.h"
#include "toolkit/base_controller.h"

namespace plazio {

class RummyDeckController : public BaseControllerSingleTon<RummyDeckController> {
 public:
  RummyCardUI& CreateCardUI(const RummyCard& info, bool isFaceDown = true);
  RummyCardUI& CreateEmptyCardUI() { return CreateCardUI(RummyCard::Hidden()); }
  // false: there is no such seat. The callback, if any, comes when the card has arrived.
  bool DealCardToSeat(const RummyCard& card, RummySeatController* seat, std::function<void()> callback = {});
  void UpdateRemainCards(int count);
  void SetGlowEffect(bool isOn);  // the player has to draw

  // One card to each seat in turn, and one more to whoever starts; the player's own turn over when all are there.
  Routine DealCardsWhenStartGame(Kimbo::RummyGameStartedNoti data, std::vector<int> playingSeatPos);

 private:
  Ref<Object> cardHolder_;    // where new cards lie
  OptionalRef<Object> pile_;  // those that may still be drawn
  Ref<Widget> glowEffect_;
  Ref<Label> remainCardsText_;
  FIELDS(RummyDeckController, BaseController, cardHolder_, pile_, glowEffect_, remainCardsText_)
};

}  // namespace plazio
