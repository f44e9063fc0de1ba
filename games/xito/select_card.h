// The player's first choice: which of his cards he shows to the table, and before that, in some rooms, which he throws
// away.
#pragma once
#include "engine/widgets/controls.h"
#include "table/card_ui.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupSelectCard : public PopupBase {
 public:
  enum class SelectPhase { Open, Discard };
  // Nothing is thrown away where that is not the rule.
  using Answer = std::function<void(const CardData* discardCard, const CardData& openCard)>;

  void SetData(float maxTime, float flowTime, const std::vector<CardData>& cardList, bool isDiscardMode,
               Answer selectCallback);                    // seconds
  void UpdateDiscardCard(int cardNumber, bool isCancel);  // so the server has it now
  void AllowSelectionAgain();                             // the server has answered his last touch
  void OnReceiveEscape() override {}                      // he has to choose
  SelectPhase Phase() const { return currentPhase_; }

  void OnCardHover(CardUI& card);  // by a mouse
  void OnCardHoverOut(CardUI& card);
  void OnCardPress(CardUI& card) { card.SetColor(CardColorSelect); }
  void OnCardRelease(CardUI& card) { card.SetColor(CardColorNormal); }

 private:
  Routine RunTimer();
  void AllowSelection(CardUI& card) {
    card.EnableTouch([this](CardUI& touched) { OnSelectCard(touched); });
  }
  void AddPointerEffects(CardUI& card);
  void OnSelectCard(CardUI& card);
  void OpenCard(const CardData& card);
  void Discard(CardUI& card);
  void Cancel();
  CardData CardToDiscard() const;
  void SetPhase(SelectPhase phase);

  Answer selectCallback_;
  bool isDiscardMode_ = false;
  float maxTime_ = 6, flowTime_ = 0;
  SelectPhase currentPhase_ = SelectPhase::Open;
  CardData defaultSelectCard_, defaultDiscardCard_;  // for whoever does not choose
  std::vector<Ref<CardUI>> cardList_;
  Ref<CardUI> confirmedDiscard_;            // the one that he throws away, as far as the server knows
  std::optional<CardData> pendingDiscard_;  // the one that is to go since his last touch; the answer is on its way
  Colour CardColorSelect, CardColorHover, CardColorNormal, CardDiscardHover;
  Ref<Label> popupTitleText_;
  Ref<Gauge> timer_;
  std::vector<Ref<Object>> cardPos2_, cardPos3_;  // for the fewest cards of this popup, and for one more
  Template card_;
  FIELDS(PopupSelectCard, PopupBase, CardColorSelect, CardColorHover, CardColorNormal, CardDiscardHover,
         popupTitleText_, timer_, cardPos2_, cardPos3_, card_)
};

}  // namespace plazio
