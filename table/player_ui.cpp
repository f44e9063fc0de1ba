#include "table/player_ui.h"

#include "core/sound_manager.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(PlayerUI)

Vec2 CardSpaceInfo::GetCardPosition(int card, bool isDie, int count) const {
  const float space = isDie ? dieSpace : normalSpace;
  const float distanceFromFirstCard = space * static_cast<float>(card);
  switch (pivot) {
    case Pivot::Left: return firstCardPos + Vec2{distanceFromFirstCard, 0};
    case Pivot::Right: return firstCardPos - Vec2{distanceFromFirstCard, 0};
    case Pivot::Top: return firstCardPos - Vec2{0, distanceFromFirstCard};
    case Pivot::Bottom: return firstCardPos + Vec2{0, distanceFromFirstCard};
    case Pivot::Middle: return firstCardPos + Vec2{distanceFromFirstCard - space * (count - 1) / 2, 0};
  }
  return {};
}

// ---- the player ---------------------------------------------------------------------------------
void PlayerUI::OnActive() { CallEachFrameEndUntilInactive(*this, &PlayerUI::MoveCardsWithSeat); }

void PlayerUI::MoveCardsWithSeat() {
  const Object& origin = cardGroupPos_ ? *cardGroupPos_ : object;
  if (auto* edge = origin.Get<AtEdge>()) edge->MoveWithScreenEdges();  // otherwise, the position could be one frame old
  const Vec2 position = CardGroupPos(), offset = position - cardGroupPosInLastFrame_;
  cardGroupPosInLastFrame_ = position;
  if (offset == Vec2()) return;
  for (auto& card : cardList_) ShiftObjectAndTweens(card->object, offset);
}

void PlayerUI::Reset() {
  PlayerCanvasUI::Reset();
  ClearCards();
}

void PlayerUI::SetGameStart() {
  PlayerCanvasUI::SetGameStart();
  if (!cardList_.empty()) Logger::Error("--------------cards are on the seat at game start!!!");
  ClearCards();
  if (forUserUI_) forUserUI_->SetGameStart();
}

void PlayerUI::SetGameResult() {
  for (auto& card : cardList_) {
    card->AllAnimationCancle();
    card->DisableTouch();
  }
  if (forUserUI_) forUserUI_->SetGameResult();
}

void PlayerUI::SetGameResultEnd() {
  PlayerCanvasUI::SetGameResultEnd();
  ClearCards();
  if (forUserUI_) forUserUI_->SetGameResultEnd();
}

void PlayerUI::SetLocationInfo(RoomType roomType) {
  const auto fits = [&](const CardSpaceInfo& space) {
    return space.roomType == roomType || space.roomType == RoomType::NONE;
  };
  const auto layout = std::ranges::find_if(cardSpaceList_, fits);
  if (layout == cardSpaceList_.end()) {
    Logger::Error("[PlayerManager] MakePlayerUI cardSpaceData is null. index : " + std::to_string(clientIndex));
  } else {
    cardSpaceInfo_ = *layout;
  }
  if (forUserUI_) forUserUI_->OnCreate(roomType);
}

bool PlayerUI::RefreshLevel(float newLevel, bool isShowAnimation) {
  if (forUserUI_) forUserUI_->ShowLevelGauge(player.level, newLevel, isShowAnimation);
  return PlayerCanvasUI::RefreshLevel(newLevel, isShowAnimation);
}

// ---- cards --------------------------------------------------------------------------------------
size_t PlayerUI::IndexOf(const CardUI& card) const {
  return static_cast<size_t>(std::ranges::find(cardList_, &card, &Ref<CardUI>::Get) - cardList_.begin());
}

std::vector<CardData> PlayerUI::Cards() const {
  std::vector<CardData> cards;
  for (auto& card : cardList_) cards.push_back(card->Get());
  return cards;
}

void PlayerUI::ClearCards() {
  for (auto& card : std::exchange(cardList_, {})) {
    if (card && card->isUsed) card->EndUse();
  }
}

int PlayerUI::GetUpperCardDepth() const {
  int depth = lowestCardDepth - 1;
  for (auto& card : cardList_) depth = std::max(depth, card->maxDepth);
  return depth;
}

Vec2 PlayerUI::GetCardPosition(int card, bool isDie) const {
  return CardGroupPos() + cardSpaceInfo_.GetCardPosition(card, isDie, static_cast<int>(cardList_.size()));
}

float PlayerUI::GetCardRotation() const {
  if (cardSpaceInfo_.pivot == Pivot::Bottom) return 90;
  return cardSpaceInfo_.pivot == Pivot::Top ? -90 : 0;
}

CardUI& PlayerUI::SetCard(const CardData& card) {
  CardUI& added = CardManager::GetFreeCard(card, /*position=*/{}, GetUpperCardDepth() + 1);
  cardList_.push_back(added);
  added.object.position = GetCardPosition(static_cast<int>(cardList_.size()) - 1);
  added.object.scale = {cardSpaceInfo_.cardScale, cardSpaceInfo_.cardScale, 1};
  added.object.rotation.z = GetCardRotation();
  return added;
}

void PlayerUI::SetCardAll(bool isDim, bool isSetDefault, bool isDiePos, bool isShowAnimation) {
  for (int i = 0; i < static_cast<int>(cardList_.size()); ++i) {
    CardUI& card = *cardList_[i];
    card.MoveAnimation(GetCardPosition(i, isDiePos), isShowAnimation ? 0.1s : 0s);
    if (isSetDefault) card.Set(CardData::DefaultCard);
    card.ShowDimMark(isDim);
  }
}

Seconds PlayerUI::ShowJocboCardEffect(const std::vector<CardData>& jocboCardList, bool isShowPingpong) {
  if (jocboCardList.empty()) return 0s;
  Seconds time = 0s;
  for (size_t i = 0; i < cardList_.size(); ++i) {
    CardUI& card = *cardList_[i];
    const bool isInCombination = std::ranges::count(jocboCardList, card.Get()) > 0;
    if (isInCombination && isShowPingpong) {
      time = card.ShowJocboEffect(i * 0.05s);
    } else {
      card.ShowWinMark(isInCombination);
    }
  }
  return time;
}

void PlayerUI::SetResultCard(std::vector<CardData> resultCard) {
  if (resultCard.empty()) return;
  for (auto& card : cardList_) {  // removes the cards that are already face-up, so that only the others remain
    const auto faceUp = std::ranges::find(resultCard, card->Get());
    if (faceUp != resultCard.end()) resultCard.erase(faceUp);
  }
  auto next = resultCard.begin();
  const size_t count = cardList_.size();
  for (size_t i = 0; i < count; ++i) {
    CardData newFace = CardData::DefaultCard;  // makes ShowResultEffect keep the card's face
    if (cardList_[i]->Get().IsDefaultCard() && next != resultCard.end()) {
      newFace = *next;
      ++next;
    }
    // The last card starts first. All cards gather at the first one, and spread out again.
    const Seconds playTime = (i + 1) * 0.04s, delay = (count - i) * 0.02s;
    cardList_[i]->ShowResultEffect(GetCardPosition(0), playTime, delay, newFace);
  }
}

void PlayerUI::PlayJocboSound(JocboType jocbo) const {
  // In the order of JocboType.
  static const char* const names[] = {"Rotiple",  "Stiple", "Fourcard", "Fullhouse", "Flush", "Mountain",
                                      "Straight", "Triple", "Twopair",  "Onepair",   "Top"};
  if (jocbo == JocboType::None) return;
  SoundManager::QueueSimultaneousSounds(
      {std::string("pow_") + names[int(jocbo)] + (IsWoman(player.sex) ? "_W" : "_M")});
}

}  // namespace plazio
