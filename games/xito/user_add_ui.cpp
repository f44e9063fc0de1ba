#include "games/xito/user_add_ui.h"

#include "core/popup_util.h"
#include "core/sound_manager.h"
#include "games/xito/network.h"
#include "games/xito/seat.h"

namespace plazio {

COMPONENT(XitoUserAddUI)

// ---- phases of a hand ---------------------------------------------------------------------------
void XitoUserAddUI::OnCreate(RoomType) {
  std::vector<JocboType> all;
  for (int hand = int(JocboType::Rotiple); hand <= int(JocboType::Top); ++hand) all.push_back(JocboType(hand));
  jocboRankUI_->SetJocboList(all);
  SetGameResultEnd();  // also disables bets that were offered before a reconnect
}

void XitoUserAddUI::DisableBetsAndHideCombination() {
  HideCombinationEffects();
  jocboRankUI_->Reset();
  BettingButtonManagerInst->SetGameResultEnd();  // disables the buttons
}

void XitoUserAddUI::SetGameStart() { DisableBetsAndHideCombination(); }

void XitoUserAddUI::SetGameResultEnd() {
  reserveJocboData_.reset();
  DisableBetsAndHideCombination();
}

void XitoUserAddUI::RefreshBettingButton(const BetButtonCosts& offers, bool isAuto) {
  if (isAuto) {
    BettingButtonManagerInst->AllButtonDisable();
  } else {
    BettingButtonManagerInst->Refresh(offers);
  }
  BettingButtonManagerInst->ShowAutoMark(isAuto);
}

// ---- combination --------------------------------------------------------------------------------
void XitoUserAddUI::HideCombinationEffects() {
  for (auto& effect : jocboAnimation_) effect->object.SetActive(false);
}

void XitoUserAddUI::ShowJocbo(JocboType jocboCode) {
  HideCombinationEffects();
  const int level = HandEffectLevel(jocboCode);
  const bool isNew = jocboRankUI_->SetJocbo(jocboCode, /*isShowAnimation=*/jocboRankUI_->object.IsActive());
  if (!isNew || level == 0) return;
  Animator& effect = *jocboAnimation_.at(level - 1);
  effect.object.SetActive(true);
  effect.Play("HandRanking_CardEffect_Level" + std::to_string(level));
  SoundManager::PlaySound("QN_MadeJokbo_" + std::to_string(level));
}

// ---- card selection -----------------------------------------------------------------------------
void XitoUserAddUI::ShowSelectOpenCardPopup(float maxTime, float flowTime, const std::vector<CardData>& cardData,
                                            bool isDiscardMode) {
  userOpenCardList_ = cardData;
  HideSelectCardPopup();
  if (cardData != offeredCards_) savedDiscard_.reset();  // a new hand has begun
  offeredCards_ = cardData;
  selectCardPopup_ =
      PopupUtil::ShowPopup<PopupSelectCard>(isDiscardMode ? "PopupSelectCardDiscardMode" : "PopupSelectCard");
  if (!selectCardPopup_) return;
  selectCardPopup_->SetData(maxTime, flowTime, cardData, isDiscardMode,
                            WhileAlive([this](const CardData* discardCard, const CardData& openCard) {
                              if (discardCard) savedDiscard_ = *discardCard;
                              XitoNetworkManager::SendSelectCard(openCard.GetServerData(),
                                                                 discardCard ? discardCard->GetServerData() : 0);
                            }));
  // After a reconnect, the server may not know the discard, so the client sends it again. Otherwise, the player's next
  // tap, which is meant for the card to show, would choose the discard.
  if (savedDiscard_) selectCardPopup_->ResendDiscard(*savedDiscard_);
}

void XitoUserAddUI::HideSelectCardPopup() {
  if (!selectCardPopup_) return;
  savedDiscard_ = selectCardPopup_->ChosenDiscard();
  selectCardPopup_->Hide();
}

void XitoUserAddUI::RemoveCard(const CardData& selectedCard) {
  const auto found = std::ranges::find(userOpenCardList_, selectedCard);
  if (found != userOpenCardList_.end()) userOpenCardList_.erase(found);
}

Routine XitoUserAddUI::ShowOpenCardFlip(Ref<XitoPlayerUI> seat) {
  constexpr Seconds OpenCardDelayTime = 0.1s;
  HideSelectCardPopup();
  Seconds flipTime = 0s;
  for (size_t i = userOpenCardList_.size(); i-- > 0;) {
    co_await OpenCardDelayTime;
    flipTime = seat->CardOpen(i, userOpenCardList_[i], /*isShowJocboStr=*/true);
  }
  if (flipTime > 0s) co_await (flipTime - OpenCardDelayTime);  // until 0.1 s before the last flip ends
}

}  // namespace plazio
