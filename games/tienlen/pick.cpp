#include "games/tienlen/pick.h"

#include "core/sound_manager.h"
#include "games/tienlen/network.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(TienlenBossDecideManager)

static constexpr int order[] = {1, 0, 5, 6, 7, 8, 9, 4, 3, 2};  // in which the cells are dealt
static constexpr Vec2 padding{110, 130};
static constexpr float cardScale = 0.78f;

int TienlenBossDecideManager::CellOf(int cardIndex) { return order[order[cardIndex]]; }

Routine TienlenBossDecideManager::ShowCardList(int cardCount, bool isShowAnimation) {
  HideAll();
  title_->SetActive(true);
  cardCount = std::min(cardCount, static_cast<int>(std::size(order)));
  isPicked_.assign(cardCount, false);
  const Vec2 middle = object.position.Flat();
  for (int i = 0; i < cardCount; ++i) {
    const int cell = CellOf(i);
    const Vec2 place = middle + Vec2{(cell % 5 - 2) * padding.x, (cell / 5) * padding.y};
    CardUI& card = CardManager::GetFreeCard(CardData::DefaultCard, isShowAnimation ? middle : place, 5 + i);
    card.object.scale = {cardScale, cardScale, 1};
    cardList_.push_back(card);
    if (!isShowAnimation) continue;
    card.MoveAnimation(place, 0.15s);
    SoundManager::PlaySound("fx_delivery");
    co_await 0.045s;
  }
  if (isShowAnimation) co_await 0.2s;
}

void TienlenBossDecideManager::RefreshCardTouch() {
  for (size_t i = 0; i < cardList_.size(); ++i) {
    if (!isPicked_[i]) cardList_[i]->EnableTouch([this](CardUI& card) { OnCardSelect(card); });
  }
}

void TienlenBossDecideManager::OnCardSelect(CardUI& touched) {
  const auto index = std::ranges::find(cardList_, &touched, &Ref<CardUI>::Get) - cardList_.begin();
  for (auto& card : cardList_) card->DisableTouch();
  TienlenNetworkManager::Instance()->SendSelectTurnCard(static_cast<int>(index));
}

Seconds TienlenBossDecideManager::SelectCard(int cardIndex, const CardData& data, PlayerUI& player, bool isAnimation) {
  if (cardIndex < 0 || cardIndex >= static_cast<int>(cardList_.size())) {
    Logger::Error(Format("CardIndex is invalid listCount({0}), serverIndex({1})", cardList_.size(), cardIndex));
    return 0s;
  }
  if (isPicked_[cardIndex]) return 0s;
  isPicked_[cardIndex] = true;
  CardUI& card = *cardList_[cardIndex];
  pickedAt_[player.clientIndex] = card.object.position.Flat();
  Object& name = CopyTree(*nameLabel_.prototype, object);
  name.position = card.object.position - object.position + Vec3{0, -44};
  name.GetBelow<Label>()->text = Typed(player.player.nickname);
  names_.push_back(name);
  if (isAnimation) {
    card.OpenFlip(data);
  } else {
    card.Set(data);
  }
  return isAnimation ? CardUI::flipTime : 0s;
}

Routine TienlenBossDecideManager::ShowBoss(PlayerUI* player) {
  if (!player || !pickedAt_.contains(player->clientIndex)) co_return;
  Object& mark = bossMark_->object;
  mark.SetActive(true);
  mark.position = pickedAt_[player->clientIndex] - object.position.Flat();
  mark.scale = {3, 3, 1};
  bossMark_->alpha = 0.1f;
  bossMark_->ScaleTo(1, 0.5s);
  bossMark_->FadeTo(1, 0.5s);
  co_await 1s;
  bossMark_->MoveTo(player->object.position - object.position + Vec3{30, 30}, 0.5s);
  co_await 1s;
  bossMark_->ScaleTo(3, 0.5s);
  bossMark_->FadeTo(0, 0.5s);
  co_await 0.5s;
}

void TienlenBossDecideManager::HideAll() {
  for (auto& card : std::exchange(cardList_, {})) {
    if (card && card->isUsed) card->EndUse();
  }
  for (auto& name : std::exchange(names_, {})) name->DestroyNow();
  pickedAt_.clear();
  title_->SetActive(false);
  bossMark_->object.SetActive(false);
}

}  // namespace plazio
