// The buttons below the hand. They can only be pressed when that is allowed.
#pragma once
#include "core/popup_button.h"
#include "games/tienlen/hand.h"

namespace plazio {

class TienlenUserAddUI : public Component {
 public:
  void CardReceiveComplete();                           // the hand may be sorted
  void StartTurn(std::vector<CardData> stageCardList);  // to be beaten; none: he leads
  void EndTurn();
  bool IsTurn() const { return isTurn_; }
  void OfferResume(bool isOffered);  // he has passed, and holds what brings him back
  void SetGameResult();              // nothing can be pressed

  void OnActive() override;

 private:
  void Refresh();
  void OnBtnSort();
  void OnBtnCancleSelect();
  void OnBtnPass();
  void OnBtnReserve();
  void OnBtnThrowCard();

  bool isTurn_ = false, isDealt_ = false;
  std::vector<CardData> stageCardList_;
  Ref<TienlenHand> hand_;
  Ref<PopupButton> sort_, cancleSelect_, reserve_, pass_, throw_;
  FIELDS(TienlenUserAddUI, Component, hand_, sort_, cancleSelect_, reserve_, pass_, throw_)
};

}  // namespace plazio
