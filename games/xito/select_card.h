// The player selects the card that all players will see. In rooms with a discard, the player first selects a card to
// throw away.
#pragma once
#include "engine/widgets/controls.h"
#include "table/card_ui.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupSelectCard : public PopupBase {
 public:
  enum class SelectPhase { Open, Discard };  // Open: the player selects the card to show
  // discardCard is null in rooms without a discard.
  using SelectionCallback = std::function<void(const CardData* discardCard, const CardData& openCard)>;

  // maxTime, flowTime: seconds that the player has, and those that have already passed.
  void SetData(float maxTime, float flowTime, const std::vector<CardData>& cardList, bool isDiscardMode,
               SelectionCallback selectCallback);
  // The server has confirmed the discard. isCancel: it has confirmed that the player takes the discard back.
  void UpdateDiscardCard(int cardNumber, bool isCancel);
  void AllowSelectionAgain();         // after the server's reply to the last touch
  void OnReceiveEscape() override {}  // the player has to select a card
  SelectPhase Phase() const { return currentPhase_; }
  // Returns the card that the player wants to throw away, even if the server has not confirmed it yet. Empty: none, or
  // the player is taking it back.
  std::optional<CardData> ChosenDiscard() const;
  void SendDiscard(const CardData& card);  // as if the player had tapped this card

  void OnCardHover(CardUI& card);                                       // only with a mouse
  void OnCardHoverOut(CardUI& card);                                    // undoes OnCardHover
  void OnCardPress(CardUI& card) { card.SetColor(CardColorSelect); }    // selects nothing; see OnSelectCard
  void OnCardRelease(CardUI& card) { card.SetColor(CardColorNormal); }  // selects nothing; see OnSelectCard

 private:
  Routine RunTimerThenSelectDefault();
  void AllowNextTap(CardUI& card) {
    card.EnableTouch([this](CardUI& touched) { OnSelectCard(touched); });
  }
  void AddPointerEffects(CardUI& card);
  void OnSelectCard(CardUI& card);      // a tap shows the card, discards it, or takes the discard back
  void OpenCard(const CardData& card);  // reports the selection and closes the popup
  void Discard(CardUI& card);           // the server has confirmed the discard
  void Cancel();                        // the server has confirmed that the player takes the discard back
  CardData CardToDiscard() const;
  void SetPhase(SelectPhase phase);

  SelectionCallback selectCallback_;
  bool isDiscardMode_ = false;  // whether the player also selects a discard; stays true after that
  // Seconds that the player has, and those that had already passed when the popup opened.
  float maxTime_ = 6, flowTime_ = 0;
  SelectPhase currentPhase_ = SelectPhase::Open;     // what the player selects now
  CardData defaultSelectCard_, defaultDiscardCard_;  // for a player who selects none
  std::vector<Ref<CardUI>> cardList_;
  Ref<CardUI> tempDiscardCardUI_;  // the discard that the server has confirmed; null: none
  // What the discard will be after the player's last tap, until the server replies. If the player has taken the discard
  // back, this is defaultDiscardCard_.
  std::optional<CardData> unconfirmedDiscard_;
  // Colours of the cards. CardColorSelect: while a card is pressed. CardDiscardHover: under the mouse, while the player
  // selects the discard.
  Colour CardColorSelect, CardColorHover, CardColorNormal, CardDiscardHover;

  Ref<Label> popupTitleText_;
  Ref<Gauge> timer_;  // the time left
  // Positions of the cards: cardPos2_ in rooms with five cards, cardPos3_ in rooms with seven.
  std::vector<Ref<Object>> cardPos2_, cardPos3_;

  TemplateRef card_;
  FIELDS(PopupSelectCard, PopupBase, CardColorSelect, CardColorHover, CardColorNormal, CardDiscardHover,
         popupTitleText_, timer_, cardPos2_, cardPos3_, card_)
};

}  // namespace plazio
