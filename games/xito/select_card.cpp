#include "games/xito/select_card.h"

#include "core/localizing.h"
#include "core/sound_manager.h"
#include "games/xito/network.h"
#include "protocol/numbers.h"
#include "table/last_seconds_ticker.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(PopupSelectCard)

void PopupSelectCard::SetData(float maxTime, float flowTime, const std::vector<CardData>& cardList, bool isDiscardMode,
                              SelectionCallback selectCallback) {
  selectCallback_ = std::move(selectCallback);
  isDiscardMode_ = isDiscardMode;
  maxTime_ = maxTime;
  flowTime_ = flowTime;
  SetPhase(isDiscardMode ? SelectPhase::Discard : SelectPhase::Open);
  // Players select from two cards in rooms with five cards, and from three in rooms with seven. A discard adds one.
  const bool isFiveCardRoom = cardList.size() == (isDiscardMode ? 3 : 2);
  const auto& positions = isFiveCardRoom ? cardPos2_ : cardPos3_;
  for (size_t i = 0; i < std::min(cardList.size(), positions.size()); ++i) {
    CardUI& card = *CopyTree(*card_.prototype, *positions[i]).Get<CardUI>();
    card.SetDepth(GetDepth() + 1);
    card.Set(cardList[i]);
    card.DisableTouch();  // disables dragging, so that a finger that moves a little still taps the card
    AllowNextTap(card);   // DisableTouch has also disabled taps
    AddPointerEffects(card);
    cardList_.push_back(card);
  }
  defaultDiscardCard_ = cardList.back();
  defaultSelectCard_ = isDiscardMode ? cardList[cardList.size() - 2] : cardList.back();
  Start(SelectDefaultOnTimeout());
}

void PopupSelectCard::SetPhase(SelectPhase phase) {
  currentPhase_ = phase;
  const bool isDiscard = phase == SelectPhase::Discard;
  popupTitleText_->text = Translate(isDiscard ? "@PopupSelectDiscardCard_Title" : "@PopupSelectCard_Title");
}

// ---- touch input --------------------------------------------------------------------------------
void PopupSelectCard::AddPointerEffects(CardUI& card) {
  Button& button = *card.object.Get<Button>();
  ListenUntilInactive(button.hoverChanged.Add([this, &card](bool isOver) {
    if (isOver) {
      OnCardHover(card);
    } else {
      OnCardHoverOut(card);
    }
  }));
  ListenUntilInactive(button.pressBegan.Add([this, &card] { OnCardPress(card); }));
  ListenUntilInactive(button.pressEnded.Add([this, &card] { OnCardRelease(card); }));
}

void PopupSelectCard::OnCardHover(CardUI& card) {
  card.SetColor(currentPhase_ == SelectPhase::Discard ? CardDiscardHover : CardColorHover);
  card.DiscardHover(true);
}

void PopupSelectCard::OnCardHoverOut(CardUI& card) {
  card.SetColor(CardColorNormal);
  card.DiscardHover(false);
}

void PopupSelectCard::OnSelectCard(CardUI& card) {
  // The server's reply to the last tap decides whether the next card is discarded or shown. Until then, taps do
  // nothing.
  if (IsReplyPending()) return AllowNextTap(card);
  const bool isMarked = tempDiscardCardUI_ == card;
  if (currentPhase_ == SelectPhase::Open && !isMarked) {
    SoundManager::PlaySound("e_sort");
    return OpenCard(card.Get());
  }
  const int number = card.Get().GetServerData();
  if (isMarked) Logger::Info("xito 4 cards: OnSelectCard -> SendRegisterDiscardCard " + std::to_string(number));
  // A player who takes the discard back discards the default card, unless they select another one in time.
  discardUntilReply_ = isMarked ? defaultDiscardCard_ : card.Get();
  XitoNetworkManager::SendRegisterDiscardCard(number, isMarked);
}

std::optional<CardData> PopupSelectCard::ChosenDiscard() const {
  if (!tempDiscardCardUI_) return discardUntilReply_;
  if (IsReplyPending()) return std::nullopt;  // the player takes the discard back
  return tempDiscardCardUI_->Get();
}

void PopupSelectCard::ResendDiscard(const CardData& card) {
  discardUntilReply_ = card;
  XitoNetworkManager::SendRegisterDiscardCard(card.GetServerData(), /*isCancel=*/false);
}

void PopupSelectCard::EndWaitForReply() {
  discardUntilReply_.reset();
  for (auto& card : cardList_) AllowNextTap(*card);
}

CardData PopupSelectCard::SelectedOrDefaultDiscard() const {
  return discardUntilReply_.value_or(tempDiscardCardUI_ ? tempDiscardCardUI_->Get() : defaultDiscardCard_);
}

void PopupSelectCard::OpenCard(const CardData& card) {
  const CardData discarded = SelectedOrDefaultDiscard();
  selectCallback_(isDiscardMode_ ? &discarded : nullptr, card);
  Hide();
}

// ---- the server's replies -----------------------------------------------------------------------
void PopupSelectCard::UpdateDiscardCard(int cardNumber, bool isCancel) {
  Logger::Info("xito 4 cards: UpdateDiscardCard" + std::to_string(cardNumber));
  EndWaitForReply();
  if (isCancel) {
    if (tempDiscardCardUI_) return Cancel();
    return Logger::Error("Current discard card null!");
  }
  const auto found = std::ranges::find(cardList_, CardData(cardNumber), [](auto& card) { return card->Get(); });
  if (found != cardList_.end()) Discard(**found);
}

void PopupSelectCard::Discard(CardUI& card) {
  SoundManager::PlaySound("e_sort");
  card.DiscardSelect(true);
  tempDiscardCardUI_ = card;
  SetPhase(SelectPhase::Open);
}

void PopupSelectCard::Cancel() {
  SoundManager::PlaySound("e_sort");
  tempDiscardCardUI_->DiscardSelect(false);
  tempDiscardCardUI_ = nullptr;
  SetPhase(SelectPhase::Discard);
}

// ---- time ---------------------------------------------------------------------------------------
Routine PopupSelectCard::SelectDefaultOnTimeout() {
  const double start = GameTime() - flowTime_;
  LastSecondsTicker ticker;
  for (double passed = flowTime_; passed < maxTime_; passed = GameTime() - start) {
    timer_->value = static_cast<float>(1 - passed / maxTime_);
    ticker.Update(SaturatingCast(std::ceil(maxTime_ - passed)), /*isOwnTimer=*/true);
    co_await NextFrame();
  }
  // If the player discarded the card that is shown by default, the other default card is shown.
  const bool isDefaultDiscarded = SelectedOrDefaultDiscard() == defaultSelectCard_;
  OpenCard(isDefaultDiscarded ? defaultDiscardCard_ : defaultSelectCard_);
}

}  // namespace plazio
