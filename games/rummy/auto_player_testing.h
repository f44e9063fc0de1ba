// For tests and demonstrations: plays rummy with a simulated finger. Steals whenever that is possible, and keeps cards
// that form a meld.
#pragma once
#include "core/popup_util.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/help.h"
#include "games/rummy/table.h"
#include "table/auto_player.h"

namespace plazio {

class RummyAutoPlayer : public TableAutoPlayer {
 public:
  using TableAutoPlayer::TableAutoPlayer;

  bool HasToAct() const override {
    return FindHelpPopup() || CanPress("rummyButton") || CanPress("createRummyButton") || CanPress("drawCardButton") ||
           CanPress("laydownButton") || CanPress("discardButton") || IsMeldPickerOpen();
  }
  void PlayOneStep() override {
    if (FindHelpPopup()) return finger_.Tap(*FindHelpPopup()->object.FindDescendant("close"));
    if (IsMeldPickerOpen()) return Tap("setButton");
    for (const char* button : {"rummyButton", "laydownButton"}) {
      if (CanPress(button)) return Tap(button);
    }
    if (CanPress("discardButton")) {
      RummyCards unneeded = Hand().GetUnmeldCardlist();
      GetAllMeldsOf(unneeded, /*blockedMelds=*/{});  // also removes melds that are not stolen
      if (!unneeded.empty()) PickCard(*std::ranges::max_element(unneeded, RummyCardComparer));
      if (CanPress("discardButton")) Tap("discardButton");  // the turn may have ended while the card was picked
      return;
    }
    PickStealPartners();
    // createRummyButton steals the discard, with the cards that were just picked.
    Tap(CanPress("createRummyButton") ? "createRummyButton" : "drawCardButton");
  }
  std::string ClientSnapshot() const override;

  // Returns a point on a card of the local player, in design pixels. The next card covers the card's right side.
  static Vec2 VisiblePartOf(const RummyCardUI& card) { return TestFinger::CentreOf(card.object) - Vec2{45, 0}; }

 private:
  static PopupHelp_Kimbo* FindHelpPopup() { return PopupUtil::FindPopup<PopupHelp_Kimbo>(); }
  static RummySeatCardsUI& Hand() { return RummyTableController::Share()->GetUserSeat().Hand(); }
  // Whether the player has to choose between a set and a run.
  bool IsMeldPickerOpen() const { return Find("setButton") && Find("setButton")->IsActive(); }
  void PickStealPartners() {  // picks two cards that form a meld with the last discard, if there are any
    const auto& discard = RummyGameManager::Instance()->StealableDiscard();
    if (!discard) return;
    const RummyCards cards = Hand().GetUnmeldCardlist();
    for (size_t i = 0; i < cards.size(); ++i) {
      for (size_t j = 0; j < i; ++j) {
        if (!IsARummy({cards[i], cards[j], discard->info})) continue;
        PickCard(cards[i]);
        return PickCard(cards[j]);
      }
    }
  }
  void PickCard(const RummyCard& info) {
    if (RummyCardUI* card = Hand().FindCard(info.GetCardId())) finger_.Tap(VisiblePartOf(*card));
    wait_(0.3s);
  }
};

}  // namespace plazio
