#include "games/tienlen/action_bar.h"

#include "games/tienlen/network.h"
#include "games/tienlen/rules.h"

namespace plazio {

COMPONENT(TienlenUserAddUI)

void TienlenUserAddUI::OnActive() {
  Listen(hand_->selectionChanged, &TienlenUserAddUI::Refresh);
  Listen(sort_->clicked, &TienlenUserAddUI::OnBtnSort);
  Listen(cancleSelect_->clicked, &TienlenUserAddUI::OnBtnCancleSelect);
  Listen(reserve_->clicked, &TienlenUserAddUI::OnBtnReserve);
  Listen(pass_->clicked, &TienlenUserAddUI::OnBtnPass);
  Listen(throw_->clicked, &TienlenUserAddUI::OnBtnThrowCard);
  OfferResume(false);
  SetGameResult();
}

static void Enable(Ref<PopupButton>& button, bool isEnabled) {
  button->SetState(isEnabled ? PopupButton::State::Normal : PopupButton::State::Disable);
}

void TienlenUserAddUI::Refresh() {
  const std::vector<CardData> selected = hand_->Selected();
  Enable(sort_, isDealt_ && hand_->Count() > 1);
  Enable(cancleSelect_, !selected.empty());
  Enable(pass_, isTurn_ && !stageCardList_.empty());
  Enable(throw_, isTurn_ && CheckCard(stageCardList_, selected));
}

void TienlenUserAddUI::CardReceiveComplete() {
  isDealt_ = true;
  Refresh();
}

void TienlenUserAddUI::StartTurn(std::vector<CardData> stageCardList) {
  isTurn_ = true;
  stageCardList_ = std::move(stageCardList);
  Refresh();
}

void TienlenUserAddUI::EndTurn() {
  isTurn_ = false;
  Refresh();
}

void TienlenUserAddUI::SetGameResult() {
  isTurn_ = isDealt_ = false;
  OfferResume(false);
  Refresh();
}

void TienlenUserAddUI::OfferResume(bool isOffered) {
  reserve_->object.SetActive(isOffered);
  pass_->object.SetActive(!isOffered);
}

void TienlenUserAddUI::OnBtnSort() { hand_->SwitchSortCard(); }
void TienlenUserAddUI::OnBtnCancleSelect() { hand_->AllCardDown(); }

void TienlenUserAddUI::OnBtnReserve() {
  OfferResume(false);
  TienlenNetworkManager::Instance()->SendResumedGame();
}

void TienlenUserAddUI::OnBtnPass() {
  TienlenNetworkManager::Instance()->SendThrowCard({}, false);
  EndTurn();
}

void TienlenUserAddUI::OnBtnThrowCard() {
  TienlenNetworkManager::Instance()->SendThrowCard(hand_->Selected(), false);
  EndTurn();
}

}  // namespace plazio
