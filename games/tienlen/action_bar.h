// The buttons below the player's hand, and the cards that the player has selected.
#pragma once
#include "core/popup_button.h"
#include "table/card_ui.h"
#include "table/user_add_ui.h"

namespace plazio {

class TienlenPlayerUI;

class TienlenUserAddUI : public UserAddUI {
 public:
  void SetRoomInfo() override { SetGameStart(); }
  void SetGameStart() override;
  void SetGameResult() override { SetGameStart(); }
  virtual void SetRoundEnd();  // hides the button to return to the round
  // Shows the button with which the player can return to the round after a pass, if these cards allow that. Never hides
  // the button.
  virtual void RefreshReserveButton(const std::vector<CardData>& hand);

  void CardReceiveComplete();  // from now on the hand can be sorted
  // stageCardList: the cards to beat; empty: the player leads.
  void StartTurn(std::vector<CardData> stageCardList);
  void EndTurn();
  // Shows the pass button again, since the player has returned to the round.
  void TurnResume() { ShowReserveOrPassButton(false); }
  // Ends the player's turn. No cards can be sorted or played until the next deal.
  void ButtonSetInitialize();
  bool IsTurn() const { return isTurn_; }
  bool AreCardsDealt() const { return areCardsDealt_; }

  void OnSelectCard(const CardUI& card);  // selects or deselects this card
  bool IsSelectedCard(const CardUI& card) const { return std::ranges::count(selectedCardList_, card.Get()) > 0; }
  const std::vector<CardData>& Selected() const { return selectedCardList_; }
  void ClearSelectCardList(const std::vector<CardData>& played);  // deselects the cards that were played

  void OnActive() override;

 private:
  void RefreshTurnButtons();
  // One button takes the place of the other. The reserve button is the one to return to the round after a pass.
  void ShowReserveOrPassButton(bool isReserveShown);
  const char* DisabledPlayReasonKey() const;      // a text's key; never null
  void Play(const std::vector<CardData>& cards);  // empty: passes
  void OnBtnSort();
  void OnBtnCancleSelect();
  void OnBtnPass();
  void OnBtnReserve();  // asks to return to the round
  void OnBtnThrowCard();

  bool isTurn_ = false, areCardsDealt_ = false;
  // A play or a pass was sent, and the server hasn't replied yet. isTurn_ is already false then.
  bool isPlayPending_ = false;
  std::vector<CardData> stageCardList_;     // the cards to beat
  std::vector<CardData> selectedCardList_;  // in the order in which they were selected
  Ref<TienlenPlayerUI> player_;
  Ref<PopupButton> sort_, cancleSelect_, pass_, throw_;
  OptionalRef<PopupButton> reserve_;  // null if players can't come back into a round
  FIELDS(TienlenUserAddUI, UserAddUI, player_, sort_, cancleSelect_, reserve_, pass_, throw_)
};

}  // namespace plazio
