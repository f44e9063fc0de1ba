// The local player's buttons and selected cards. Only the local player's seat has this component.
#pragma once
#include "core/popup_button.h"
#include "table/card_ui.h"
#include "table/user_add_ui.h"

namespace plazio {

class TienlenPlayerUI;

class TienlenUserAddUI : public UserAddUI {
 public:
  void SetGameStart() override;  // clears the selection, and disables the buttons
  void SetRoomInfo() override { SetGameStart(); }
  void SetGameResult() override { SetGameStart(); }

  virtual void SetRoundEnd();  // shows the pass button instead of the button to return to the round
  // Shows the button to return to the round after a pass, if these cards allow that. Never hides it.
  virtual void RefreshReserveButton(const std::vector<CardData>& hand);

  void CardReceiveComplete();  // the cards can be sorted after this call
  // `stageCardList` contains the cards to beat. It is empty if the local player leads.
  void StartTurn(std::vector<CardData> stageCardList);
  void EndTurn();                              // greys the buttons to pass and play; the selection stays
  void TurnResume() { SwitchToPassButton(); }  // the local player is back in the round, and waits for a turn
  // Ends the turn. No cards can be sorted or played until the next deal.
  void ButtonSetInitialize();

  bool IsTurn() const { return isTurn_; }              // false as soon as the player's play is sent
  bool CanSortCards() const { return canSortCards_; }  // from the end of the deal until the player's last card

  void OnSelectCard(const CardUI& card);  // selects or deselects the card; the caller moves it
  bool IsSelectedCard(const CardUI& card) const { return std::ranges::count(selectedCardList_, card.Get()) > 0; }
  const std::vector<CardData>& Selected() const { return selectedCardList_; }
  void ClearSelectCardList(const std::vector<CardData>& played);  // deselects the cards that were played

  void OnActive() override;

 private:
  void RefreshTurnButtons();                      // enables or greys all buttons except reserve_
  void SwitchToPassButton();                      // hides reserve_
  void SwitchToUndoPassButton();                  // shows reserve_, if the table has this button
  const char* DisabledPlayReasonKey() const;      // key of the text that says why the play is impossible
  void Play(const std::vector<CardData>& cards);  // sends the play and ends the turn; passes if `cards` is empty
  void OnBtnSort();                               // switches between sorting by rank and by suit
  void OnBtnCancleSelect();
  void OnBtnPass();       // passes, or shows why that is impossible
  void OnBtnReserve();    // asks to return to the round
  void OnBtnThrowCard();  // plays the selected cards, or shows why that is impossible

  bool isTurn_ = false, canSortCards_ = false;
  // A play or a pass was sent, and the server hasn't replied yet. isTurn_ is already false then.
  bool isPlayPending_ = false;
  std::vector<CardData> stageCardList_;     // the cards to beat; only valid if isTurn_
  std::vector<CardData> selectedCardList_;  // in the order in which they were selected
  Ref<TienlenPlayerUI> player_;
  Ref<PopupButton> sort_, cancleSelect_, pass_, throw_;
  OptionalRef<PopupButton> reserve_;  // returns to the round after a pass; null in two-player Tien len
  FIELDS(TienlenUserAddUI, UserAddUI, player_, sort_, cancleSelect_, reserve_, pass_, throw_)
};

}  // namespace plazio
