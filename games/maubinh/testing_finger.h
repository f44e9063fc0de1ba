// For tests and demonstrations: a finger that arranges the cards as a bot would, one drag after the other.
#pragma once
#include "engine/run/test_finger.h"
#include "games/maubinh/arrange_controller.h"

namespace plazio {

class MauBinhFinger {
 public:
  explicit MauBinhFinger(TestFinger& finger) : finger_(finger) {}

  static MBArrangeCardController* Arranging() {
    auto table = MBArrangeCardController::Instance();
    const bool mayAct = table && table->IsArrangging() && !table->IsWaiting() && table->view->doneBtn->IsActive();
    return mayAct ? table.Get() : nullptr;
  }
  Vec2 PlaceOf(int slot) const { return TestFinger::MiddleOf(Arranging()->view->mySeat->GetCard(slot)->object); }

  // Starts a game, exchanges two cards or is done, if it is time for one of them.
  void Play() {
    Object* start = Stage::current->Scene().FindBelow("startGameBtn");
    if (start && start->IsActive()) return finger_.Tap(*start);
    if (!Arranging()) return;
    const CardList cards = Arranging()->GetCardArranged().GetListCard(), wanted = ArrangeAsBot(cards).GetListCard();
    for (int slot = 0; slot < MBSeatView::cardCount; ++slot) {
      if (cards[slot] == wanted[slot]) continue;
      const auto from = std::ranges::find(cards, wanted[slot]) - cards.begin();
      return finger_.Drag({PlaceOf(static_cast<int>(from)), PlaceOf(slot)}, 0.2s);
    }
    finger_.Tap(Arranging()->view->doneBtn);
  }

 private:
  TestFinger& finger_;
};

}  // namespace plazio
