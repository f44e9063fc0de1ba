// The buttons below the player's hand, and the cards that the player has selected.
#pragma once
#include "core/popup_button.h"
#include "table/card_ui.h"
#include "table/user_add_ui.h"

namespace plazio {

class TienlenPlayerUI;

// The player's buttons and selected cards. Only the player's own seat has this component.
class TienlenUserAddUI : public UserAddUI {
 public:
  void SetGameStart() override;  // clears the selection, and disables the buttons until the cards are dealt
  void SetRoomInfo() override { SetGameStart(); }    // clears the selection and disables the buttons
  void SetGameResult() override { SetGameStart(); }  // clears the selection and disables the buttons

  virtual void SetRoundEnd();  // shows the pass button instead of the button to return to the round
  // Shows the button with which the player can return to the round after a pass, if these cards allow that. Never hides
  // the button.
  virtual void RefreshReserveButton(const std::vector<CardData>& hand);

  void CardReceiveComplete();  // from now on the hand can be sorted
  // stageCardList: the cards to beat; empty: the player leads.
  void StartTurn(std::vector<CardData> stageCardList);
  void EndTurn();  // greys the buttons to pass and play; the selection stays
  // Shows the pass button again, since the player has returned to the round.
  void TurnResume() { ShowReturnOrPassButton(false); }
  // Ends the player's turn. No cards can be sorted or played until the next deal.
  void ButtonSetInitialize();

  bool IsTurn() const { return isTurn_; }  // false as soon as the player's play is sent
  bool AreCardsDealt() const { return areCardsDealt_; }

  void OnSelectCard(const CardUI& card);  // changes only the selection; the caller moves the card
  bool IsSelectedCard(const CardUI& card) const { return std::ranges::count(selectedCardList_, card.Get()) > 0; }
  const std::vector<CardData>& Selected() const { return selectedCardList_; }
  void ClearSelectCardList(const std::vector<CardData>& played);  // deselects the cards that were played

  void OnActive() override;  // connects the buttons, and disables them

 private:
  void RefreshTurnButtons();  // greys all buttons that the player can't use now
  // One button takes the place of the other. The return button (reserve_) brings the player back into the round.
  void ShowReturnOrPassButton(bool isReturnShown);
  const char* DisabledPlayReasonKey() const;      // a text's key; only valid if the play is impossible
  void Play(const std::vector<CardData>& cards);  // sends the play and ends the turn; empty: passes
  void OnBtnSort();                               // switches between sorting by rank and by suit
  void OnBtnCancleSelect();                       // deselects all cards
  void OnBtnPass();                               // passes, or shows why the player can't
  void OnBtnReserve();                            // asks to return to the round
  void OnBtnThrowCard();                          // plays the selected cards, or shows why the player can't

  bool isTurn_ = false, areCardsDealt_ = false;
  // A play or a pass was sent, and the server hasn't replied yet. isTurn_ is already false then.
  bool isPlayPending_ = false;
  std::vector<CardData> stageCardList_;     // the cards to beat
  std::vector<CardData> selectedCardList_;  // in the order in which they were selected
  Ref<TienlenPlayerUI> player_;
  Ref<PopupButton> sort_, cancleSelect_, pass_, throw_;  // to sort, deselect all cards, pass, and play
  OptionalRef<PopupButton> reserve_;  // to return to the round after a pass; null if the table doesn't allow that
  FIELDS(TienlenUserAddUI, UserAddUI, player_, sort_, cancleSelect_, reserve_, pass_, throw_)
};

}  // namespace plazio
