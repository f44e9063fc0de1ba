// The popup in which the local player selects the card that all players will see. In rooms with a discard, they first
// select a card to throw away.
#pragma once
#include "engine/widgets/controls.h"
#include "table/card_ui.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupSelectCard : public PopupBase {
 public:
  enum class SelectPhase { Open, Discard };  // what the player selects: the card to show, or the discard
  // Also called when time runs out, with default cards for those that the player didn't select. `discardCard` is null
  // in rooms without a discard.
  using SelectionCallback = std::function<void(const CardData* discardCard, const CardData& openCard)>;

  // The player has `maxTime` seconds, of which `flowTime` have already passed.
  void SetData(float maxTime, float flowTime, const std::vector<CardData>& cardList, bool isDiscardMode,
               SelectionCallback selectCallback);
  // Handles the server's confirmation of the discard. If `isCancel` is true, the player took the discard back.
  void UpdateDiscardCard(int cardNumber, bool isCancel);
  void EndWaitForReply();             // the player can tap a card again
  void OnReceiveEscape() override {}  // the back key doesn't close the popup
  SelectPhase Phase() const { return currentPhase_; }
  // Returns the selected discard, if there is one, even before the server confirms it. Returns nothing while the player
  // takes it back.
  std::optional<CardData> ChosenDiscard() const;
  void ResendDiscard(const CardData& card);  // selects the earlier discard again after a reconnect

  // ---- only change the card's look
  void OnCardHover(CardUI& card);
  void OnCardHoverOut(CardUI& card);
  void OnCardPress(CardUI& card) { card.SetColor(CardColorSelect); }
  void OnCardRelease(CardUI& card) { card.SetColor(CardColorNormal); }

 private:
  Routine SelectDefaultOnTimeout();  // also shows the remaining time
  void AllowNextTap(CardUI& card) {
    card.EnableTouch([this](CardUI& touched) { OnSelectCard(touched); });
  }
  void AddPointerEffects(CardUI& card);
  void OnSelectCard(CardUI& card);      // a tap shows the card, discards it, or takes the discard back
  void OpenCard(const CardData& card);  // reports the selection and closes the popup
  void Discard(CardUI& card);           // marks the discard after the server's confirmation
  void Cancel();                        // takes the discard back after the server's confirmation
  bool IsReplyPending() const { return discardUntilReply_.has_value(); }
  CardData SelectedOrDefaultDiscard() const;
  void SetPhase(SelectPhase phase);

  SelectionCallback selectCallback_;
  bool isDiscardMode_ = false;        // whether the room has a discard
  float maxTime_ = 6, flowTime_ = 0;  // seconds; flowTime_ had already passed when the popup opened
  SelectPhase currentPhase_ = SelectPhase::Open;
  CardData defaultSelectCard_, defaultDiscardCard_;  // for a player who selected none in time
  std::vector<Ref<CardUI>> cardList_;
  Ref<CardUI> tempDiscardCardUI_;  // the confirmed discard, or null
  // The discard after the player's last tap, until the server replies. If the player took the discard back, this is
  // defaultDiscardCard_, which is discarded if the time runs out now.
  std::optional<CardData> discardUntilReply_;
  Colour CardColorSelect;  // while a card is pressed
  Colour CardColorHover, CardColorNormal;
  Colour CardDiscardHover;  // replaces CardColorHover while the player selects the discard

  Ref<Label> popupTitleText_;
  Ref<Gauge> timer_;                   // the time left
  std::vector<Ref<Object>> cardPos2_;  // positions of the cards in rooms with five cards
  std::vector<Ref<Object>> cardPos3_;  // the same in rooms with seven cards
  TemplateRef card_;
  FIELDS(PopupSelectCard, PopupBase, CardColorSelect, CardColorHover, CardColorNormal, CardDiscardHover,
         popupTitleText_, timer_, cardPos2_, cardPos3_, card_)
};

}  // namespace plazio
