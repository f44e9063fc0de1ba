// For tests and demonstrations: a finger that plays at the rummy table. It takes what it can, and keeps what belongs
// together.
#pragma once
#include "core/popup_util.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/help.h"
#include "games/rummy/table.h"
#include "table/finger.h"

namespace plazio {

class RummyFinger : public TableFinger {
 public:
  using TableFinger::TableFinger;

  bool IsOnTurn() const override {
    return Help() || CanPress("rummyButton") || CanPress("createRummyButton") || CanPress("drawCardButton") ||
           CanPress("laydownButton") || CanPress("discardButton") || Asks();
  }
  void PlayTurn() override {  // one step of it
    if (Help()) return finger_.Tap(*Help()->object.FindBelow("close"));
    if (Asks()) return Tap("setButton");
    for (const char* button : {"rummyButton", "laydownButton"}) {
      if (CanPress(button)) return Tap(button);
    }
    if (CanPress("discardButton")) {
      RummyCards left = Hand().GetUnmeldCardlist();
      GetAllMeldsOf(left, {});
      if (!left.empty()) Pick(*std::ranges::max_element(left, RummyCardComparer));
      if (CanPress("discardButton")) Tap("discardButton");
      return;
    }
    PickPartners();
    Tap(CanPress("createRummyButton") ? "createRummyButton" : "drawCardButton");
  }
  std::string Shown() const override;

 private:
  static PopupHelp_Kimbo* Help() { return PopupUtil::FindPopup<PopupHelp_Kimbo>(); }  // it opens by itself
  static RummySeatCardsUI& Hand() { return RummyTableController::Share()->GetUserSeat().Hand(); }
  bool Asks() const { return Find("setButton") && Find("setButton")->IsActive(); }
  void PickPartners() {  // of the last discard, if it completes a meld
    const auto& discard = RummyGameManager::Instance()->CurrentDiscardCard();
    const RummyCards free = Hand().GetUnmeldCardlist();
    for (size_t i = 0; discard && i < free.size(); ++i) {
      for (size_t j = 0; j < i; ++j) {
        if (!IsARummy({free[i], free[j], discard->info})) continue;
        Pick(free[i]);
        return Pick(free[j]);
      }
    }
  }
  void Pick(const RummyCard& info) {
    if (RummyCardUI* card = Hand().Find(info.GetCardId())) {
      finger_.Tap(TestFinger::MiddleOf(card->object) - Vec2{45, 0});  // its right side lies under the next one
    }
    wait_(0.3);
  }
};

}  // namespace plazio
