// For tests and demonstrations: arranges the cards as a bot would, one drag after the other.
#pragma once
#include "core/popup_util.h"
#include "games/maubinh/arrange_controller.h"
#include "games/maubinh/help.h"
#include "games/maubinh/seat_manager.h"
#include "table/auto_player.h"

namespace plazio {

class MauBinhAutoPlayer : public TableAutoPlayer {
 public:
  using TableAutoPlayer::TableAutoPlayer;

  static MBArrangeCardController* ReadyController() {  // null while no card can be moved
    auto controller = MBArrangeCardController::Instance();
    if (!controller || !controller->IsArrangging() || controller->HasPendingRequests()) return nullptr;
    const bool isInputEnabled = controller->view->mySeat->object.GetInTree<MBCardSelectAble>();
    return isInputEnabled ? controller.Get() : nullptr;
  }
  static Vec2 PositionOfSlot(int slot) {
    return TestFinger::CentreOf(MBArrangeCardController::Instance()->view->mySeat->GetCard(slot)->object);
  }

  bool HasToAct() const override { return ReadyController(); }
  void PlayOneStep() override {  // closes the help, exchanges two cards or presses Done
    if (auto* help = PopupUtil::FindPopup<PopupTuvoHelp>()) {
      finger_.Tap(*help->object.FindDescendant("close"));
      return wait_(0.5s);  // until the help has disappeared
    }
    const CardList cards = ReadyController()->GetCardArranged().GetListCard(),
                   wanted = ArrangeAsBot(cards).GetListCard();
    for (int slot = 0; slot < MBSeatView::cardCount; ++slot) {
      if (cards[slot] == wanted[slot]) continue;
      const auto from = std::ranges::find(cards, wanted[slot]) - cards.begin();
      return finger_.Drag({PositionOfSlot(static_cast<int>(from)), PositionOfSlot(slot)}, 0.2s);
    }
    finger_.Tap(ReadyController()->view->doneBtn);
  }
  std::string ClientSnapshot() const override;
};

}  // namespace plazio
