#include "games/tienlen/action_bar.h"

#include "games/tienlen/network.h"
#include "games/tienlen/rules.h"
#include "games/tienlen/seat.h"

namespace plazio {

COMPONENT(TienlenUserAddUI)

void TienlenUserAddUI::OnActive() {
  ListenUntilInactive(sort_->clicked, &TienlenUserAddUI::OnBtnSort);
  ListenUntilInactive(cancleSelect_->clicked, &TienlenUserAddUI::OnBtnCancleSelect);
  ListenUntilInactive(pass_->clicked, &TienlenUserAddUI::OnBtnPass);
  ListenUntilInactive(throw_->clicked, &TienlenUserAddUI::OnBtnThrowCard);
  if (reserve_) ListenUntilInactive(reserve_->clicked, &TienlenUserAddUI::OnBtnReserve);
  ButtonSetInitialize();
}

// ---- button states ------------------------------------------------------------------------------
void TienlenUserAddUI::RefreshTurnButtons() {
  sort_->Enable(canSortCards_);
  cancleSelect_->Enable(!selectedCardList_.empty());
  ShowAsAllowed(*pass_, isTurn_ && !stageCardList_.empty());  // a player who leads can't pass
  ShowAsAllowed(*throw_, isTurn_ && CheckCard(stageCardList_, selectedCardList_));
}

void TienlenUserAddUI::SwitchToPassButton() {
  if (!reserve_) return;
  reserve_->object.SetActive(false);
  pass_->object.SetActive(true);
}

void TienlenUserAddUI::SwitchToUndoPassButton() {
  if (!reserve_) return;
  reserve_->object.SetActive(true);
  pass_->object.SetActive(false);
}

void TienlenUserAddUI::ButtonSetInitialize() {
  isTurn_ = canSortCards_ = isPlayPending_ = false;
  SwitchToPassButton();
  RefreshTurnButtons();
}

void TienlenUserAddUI::SetGameStart() {
  selectedCardList_.clear();
  ButtonSetInitialize();
}

void TienlenUserAddUI::SetRoundEnd() { SwitchToPassButton(); }

void TienlenUserAddUI::RefreshReserveButton(const std::vector<CardData>& hand) {
  if (GetStraight4Pair(hand)) SwitchToUndoPassButton();
}

void TienlenUserAddUI::CardReceiveComplete() {
  canSortCards_ = true;
  RefreshTurnButtons();
}

void TienlenUserAddUI::StartTurn(std::vector<CardData> stageCardList) {
  isTurn_ = true;
  isPlayPending_ = false;
  stageCardList_ = std::move(stageCardList);
  SwitchToPassButton();
  HideNotAllowedReason();
  RefreshTurnButtons();
}

void TienlenUserAddUI::EndTurn() {
  isTurn_ = isPlayPending_ = false;
  RefreshTurnButtons();
}

// ---- selected cards -----------------------------------------------------------------------------
void TienlenUserAddUI::OnSelectCard(const CardUI& card) {
  const bool wasSelected = std::erase(selectedCardList_, card.Get()) > 0;
  if (!wasSelected) selectedCardList_.push_back(card.Get());
  RefreshTurnButtons();
}

void TienlenUserAddUI::ClearSelectCardList(const std::vector<CardData>& played) {
  std::erase_if(selectedCardList_, [&](auto& card) { return std::ranges::count(played, card) > 0; });
  RefreshTurnButtons();
}

// ---- the buttons --------------------------------------------------------------------------------
void TienlenUserAddUI::OnBtnSort() { player_->SwitchSortCard(); }

void TienlenUserAddUI::OnBtnCancleSelect() {
  selectedCardList_.clear();
  RefreshTurnButtons();
  player_->AllCardDown();
}

void TienlenUserAddUI::OnBtnReserve() {
  SwitchToPassButton();
  TienlenNetworkManager::SendResumedGame();
}

void TienlenUserAddUI::Play(const std::vector<CardData>& cards) {
  TienlenNetworkManager::SendThrowCard(cards);
  EndTurn();
  isPlayPending_ = true;
}

void TienlenUserAddUI::OnBtnPass() {
  if (isPlayPending_ || !CheckAllowed(*pass_, isTurn_ ? "@Tienlen_Why_Lead" : "@Tienlen_Why_NoTurn")) return;
  Play(/*cards=*/{});
}

const char* TienlenUserAddUI::DisabledPlayReasonKey() const {
  if (!isTurn_) return "@Tienlen_Why_NoTurn";
  if (selectedCardList_.empty()) return "@Tienlen_Why_Choose";
  const bool isPlayableSet = CheckCard(/*tableCards=*/{}, selectedCardList_);
  return isPlayableSet ? "@Tienlen_Why_TooLow" : "@Tienlen_Why_NoSet";
}

void TienlenUserAddUI::OnBtnThrowCard() {
  if (isPlayPending_ || !CheckAllowed(*throw_, DisabledPlayReasonKey())) return;
  Play(selectedCardList_);
}

}  // namespace plazio
