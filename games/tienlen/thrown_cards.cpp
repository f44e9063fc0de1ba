#include "games/tienlen/thrown_cards.h"

#include "core/sound_manager.h"
#include "games/tienlen/rules.h"
#include "toolkit/random.h"
#include "widgets/small_effects.h"

namespace plazio {

COMPONENT(TienlenCardEffectManager)

static constexpr int tableDepth = 2, flyingDepth = 60;

TienlenCardEffectManager::Slot TienlenCardEffectManager::SlotOf(size_t index, size_t count) const {
  const float off = static_cast<float>(index) - (static_cast<float>(count) - 1) / 2;  // from the middle, in cards
  const float steps = std::floor(std::abs(off));
  const Vec2 place = Vec2{46 * off, 50 - 2 * steps + RandomBetween(-2.f, 2.f)};
  return {object.position.Flat() + place, -3 * off + RandomBetween(-1.f, 1.f)};
}

static float PeakOf(const std::vector<CardData>& cards) {  // how large they fly
  switch (GetTienlenEffectType(cards)) {
    case TienlenJocbo::Card2:
    case TienlenJocbo::Triple:
    case TienlenJocbo::Straight34: return 2;
    case TienlenJocbo::FourCard:
    case TienlenJocbo::OverFiveCard: return 2.5f;
    default: return cards.size() * 2 / 13.f + 1;
  }
}

Routine TienlenCardEffectManager::CoThrowCard(TienlenPlayerUI& player, std::vector<CardData> cards) {
  ClearThrowCard();
  cards_ = cards;
  const float peak = PeakOf(cards);
  const TienlenJocbo kind = GetTienlenEffectType(cards);
  if (kind != TienlenJocbo::None) sparks_->Play();
  if (kind == TienlenJocbo::OverFiveCard) SoundManager::PlaySound("e_3Pair");
  if (kind == TienlenJocbo::Straight34) SoundManager::PlaySound("e_Straight");
  if (kind == TienlenJocbo::FourCard && CameraShake::_instance) CameraShake::_instance->Action(1, 0.3f);
  for (size_t i = 0; i < cards.size(); ++i) {
    CardUI& card = player.RemoveThrowCard(cards[i]);
    tableCardList_.push_back(card);
    card.SetDepth(flyingDepth + static_cast<int>(i));
    if (card.Get().IsDefaultCard()) card.OpenFlip(cards[i]);
    const Slot slot = SlotOf(i, cards.size());
    card.MoveAnimation(slot.place, 0.2s).Then([&card, i] { card.SetDepth(tableDepth + static_cast<int>(i)); });
    Slide(card.object, std::span(&card.object.turn.z, 1), std::span(&slot.turn, 1), 0.2s);
    card.ScaleTo(peak, 0.1s).Then([&card] {
      card.ScaleTo(1, 0.1s);
      SoundManager::PlaySound("e_card");
    });
    co_await 0.15s;
  }
  co_await 0.2s;
  if (player.CardCount()) co_return;
  SoundManager::PlaySound(IsWoman(player.player.sex) ? "21072" : "21071");
  if (CameraShake::_instance) CameraShake::_instance->Action(1, 0.3f);
}

void TienlenCardEffectManager::ShowThrowCard(const std::vector<CardData>& cards) {
  ClearThrowCard();
  cards_ = cards;
  for (size_t i = 0; i < cards.size(); ++i) {
    const Slot slot = SlotOf(i, cards.size());
    CardUI& card = CardManager::GetFreeCard(cards[i], slot.place, tableDepth + static_cast<int>(i));
    card.object.turn.z = slot.turn;
    tableCardList_.push_back(card);
  }
}

void TienlenCardEffectManager::ClearThrowCard() {
  cards_.clear();
  for (auto& card : std::exchange(tableCardList_, {})) {
    if (card && card->isUsed) card->EndUse();
  }
}

// ---- what a bomb has caught ---------------------------------------------------------------------
static constexpr float catchedScale = 0.32f;

static Vec2 CatchedPlace(size_t index) { return {292 - 35.f * static_cast<float>(index), 167}; }

Routine TienlenCardEffectManager::CoShowCatchedCard(std::vector<CardData> cards) {
  if (cards.empty() || tableCardList_.empty()) co_return;
  for (auto& card : tableCardList_) {
    card->MoveAnimation(CatchedPlace(catchedCardList_.size()), 0.5s);
    card->ScaleTo(0.1f, 0.5s);
  }
  co_await 0.5s;
  ClearThrowCard();
  ShowCatchedCard(cards);
}

void TienlenCardEffectManager::ShowCatchedCard(const std::vector<CardData>& cards) {
  for (const CardData& data : cards) {
    CardUI& card = CardManager::GetFreeCard(data, CatchedPlace(catchedCardList_.size()), 1);
    card.object.scale = {catchedScale, catchedScale, 1};
    catchedCardList_.push_back(card);
  }
}

void TienlenCardEffectManager::ClearRound() {
  ClearThrowCard();
  for (auto& card : std::exchange(catchedCardList_, {})) {
    if (card && card->isUsed) card->EndUse();
  }
}

}  // namespace plazio
