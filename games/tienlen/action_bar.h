// The buttons below the hand, and what the player has chosen of it. They can only be pressed when that is allowed.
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
  virtual void SetRoundEnd();
  virtual void RefreshReserveButton(const std::vector<CardData>& hand);  // what brings him back after a pass

  void CardReceiveComplete();                           // the hand may be sorted
  void StartTurn(std::vector<CardData> stageCardList);  // to be beaten; none: he leads
  void EndTurn();
  void TurnResume() { ShowReserveButton(false); }
  void ButtonSetInitialize();  // nothing can be pressed
  bool IsTurn() const { return isTurn_; }
  bool IsDealt() const { return isDealt_; }

  void OnSelectCard(const CardUI& card);  // or not any more
  bool IsSelectedCard(const CardUI& card) const { return std::ranges::count(selectedCardList_, card.Get()) > 0; }
  const std::vector<CardData>& Selected() const { return selectedCardList_; }
  void ClearSelectCardList(const std::vector<CardData>& played);

  void OnActive() override;

 private:
  void RefreshTurnButtons();
  void ShowReserveButton(bool isOffered);
  const char* WhyCannotPlay() const;  // play what he has chosen
  void Play(const std::vector<CardData>& cards);
  void OnBtnSort();
  void OnBtnCancleSelect();
  void OnBtnPass();
  void OnBtnReserve();
  void OnBtnThrowCard();

  bool isTurn_ = false, isDealt_ = false;
  bool isPlaySent_ = false;  // what he has played is on its way: it is neither his turn nor another's
  std::vector<CardData> stageCardList_;
  std::vector<CardData> selectedCardList_;  // in the order in which they were chosen
  Ref<TienlenPlayerUI> player_;
  Ref<PopupButton> sort_, cancleSelect_, pass_, throw_;
  OptionalRef<PopupButton> reserve_;  // none: nobody comes back into a round
  FIELDS(TienlenUserAddUI, UserAddUI, player_, sort_, cancleSelect_, reserve_, pass_, throw_)
};

}  // namespace plazio
