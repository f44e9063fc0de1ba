#include "games/tienlen/thrown_cards.h"

#include "core/sound_manager.h"
#include "games/tienlen/rules.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(TienlenCardEffectManager)

static constexpr int tableCardDepth = 2, flyingCardDepth = 60;

// ---- positions ----------------------------------------------------------------------------------
TienlenCardEffectManager::CardPose TienlenCardEffectManager::RandomFanPose(size_t index, size_t count) {
  // Distance from the row's centre, in cards.
  const float offset = static_cast<float>(index) - (static_cast<float>(count) - 1) / 2;
  const float steps = std::floor(std::abs(offset));
  const Vec2 position{46 * offset, 50 - 2 * steps + RandomBetween(-2.f, 2.f)};
  const float rotation = (offset < 0 ? 3 : -3) * steps + RandomBetween(-3.f, 3.f);
  return {position, rotation};
}

TienlenCardEffectManager::CardPose TienlenCardEffectManager::OutrightWinPose(TienlenJocbo jocbo, size_t index) {
  using Arc = std::vector<CardPose>;
  static const Arc four{{{-71, 67}, 15}, {{-22, 77}, 5}, {{29, 73}, -5}, {{79, 62}, -15}};
  auto arc = [](float left, std::vector<float> heights, std::vector<float> rotations) {
    Arc poses;
    for (size_t i = 0; i < heights.size(); ++i) {
      poses.push_back({{left + 40 * static_cast<float>(i), heights[i]}, rotations[i]});
    }
    return poses;
  };
  static const Arc ten = arc(-180, {46, 56, 64, 72, 74, 74, 72, 64, 56, 46}, {15, 12, 9, 6, 3, -3, -6, -9, -12, -15});
  static const Arc twelve =
      arc(-220, {34, 46, 56, 64, 72, 74, 74, 72, 64, 56, 46, 34}, {18, 15, 12, 9, 6, 3, -3, -6, -9, -12, -15, -18});
  static const Arc thirteen = arc(-240, {34, 46, 56, 64, 72, 74, 75, 74, 72, 64, 56, 46, 34},
                                  {18, 15, 12, 9, 6, 3, 0, -3, -6, -9, -12, -15, -18});
  const Arc* poses = &twelve;
  if (jocbo == TienlenJocbo::FourCard2) poses = &four;
  if (jocbo == TienlenJocbo::StraightPair5) poses = &ten;
  if (jocbo == TienlenJocbo::DragonStraight) poses = &thirteen;
  return (*poses)[std::min(index, poses->size() - 1)];
}

Vec2 TienlenCardEffectManager::GetFirstCardWorlPosition() const {
  return object.position.Flat() + RandomFanPose(/*index=*/0, /*count=*/1).position;
}

Vec2 TienlenCardEffectManager::GetLastCardPosition() const {
  return object.position.Flat() + RandomFanPose(tableCardList_.size() - 1, tableCardList_.size()).position;
}

void TienlenCardEffectManager::ShowThrowCard(const std::vector<CardData>& cards) {
  for (size_t i = 0; i < cards.size(); ++i) {
    const CardPose pose = RandomFanPose(i, cards.size());
    const Vec2 position = object.position.Flat() + pose.position;
    CardUI& card = CardManager::GetFreeCard(cards[i], position, tableCardDepth + static_cast<int>(i));
    card.object.rotation.z = pose.rotation;
    tableCardList_.push_back(card);
  }
}

// ---- a play -------------------------------------------------------------------------------------
static float MidFlightScale(TienlenJocbo kind, size_t count) {
  switch (kind) {
    case TienlenJocbo::Card2:
    case TienlenJocbo::Triple:
    case TienlenJocbo::Straight34: return 2;
    case TienlenJocbo::FourCard:
    case TienlenJocbo::OverFiveCard: return 2.5f;
    default: return static_cast<float>(count) * 2 / fullHandSize + 1;
  }
}

CardUI& TienlenCardEffectManager::SetThrowCard(TienlenPlayerUI& player, const CardData& data) {
  if (CardUI* card = player.RemoveThrowCard(data)) return *card;
  // The seat doesn't show this card. The client still shows the play that the server sent.
  return CardManager::GetFreeCard(data, player.AvatarPositionOnTable(), flyingCardDepth);
}

void TienlenCardEffectManager::ThrowCard(TienlenPlayerUI& player, CardPose target, const CardData& data,
                                         float midFlightScale) {
  CardUI& card = SetThrowCard(player, data);
  const int index = static_cast<int>(tableCardList_.size());
  tableCardList_.push_back(card);
  card.AllAnimationCancle();
  card.SetDepth(flyingCardDepth + index);
  if (card.Get().IsDefaultCard()) card.OpenFlip(data);
  card.MoveAnimation(object.position.Flat() + target.position, 0.2s).Then([&card, index] {
    card.SetDepth(tableCardDepth + index);
  });
  // Rotates around the z axis only, since OpenFlip turns the card around the y axis.
  StartTween(card.object, std::span(&card.object.rotation.z, 1), std::span(&target.rotation, 1), 0.2s);
  card.ScaleTo(midFlightScale, 0.1s).Then([&card] {
    card.ScaleTo(1, 0.1s);
    SoundManager::PlaySound("e_card");
  });
}

Routine TienlenCardEffectManager::CoThrowCard(Ref<TienlenPlayerUI> player, std::vector<CardData> cards) {
  ClearThrowCard();
  const TienlenJocbo kind = GetTienlenEffectType(cards);
  const auto effect = std::ranges::find(throwEffectList_, kind, [](auto& other) { return other->jocbo; });
  Seconds effectTimeLeft = effect == throwEffectList_.end() ? 0s : (*effect)->Show();
  for (size_t i = 0; i < cards.size(); ++i) {
    ThrowCard(*player, RandomFanPose(i, cards.size()), cards[i], MidFlightScale(kind, cards.size()));
    effectTimeLeft -= 0.15s;
    co_await 0.15s;
  }
  effectTimeLeft -= 0.2s;
  co_await 0.2s;  // until the last card has arrived
  if (effectTimeLeft > 0s) co_await effectTimeLeft;
  if (player->CardList().empty()) PlayLastCardAnimation(player->player.sex);
}

void TienlenCardEffectManager::PlayLastCardAnimation(int gender) {
  SoundManager::PlaySound(IsWoman(gender) ? "21072" : "21071");
  if (CameraShake::_instance) CameraShake::_instance->Action(/*strength=*/1, 0.3s);
}

Routine TienlenCardEffectManager::CoThrowCardOnResult(Ref<TienlenPlayerUI> player, std::vector<CardData> cards,
                                                      TienlenJocbo jocbo) {
  ClearThrowCard();
  for (size_t i = 0; i < cards.size(); ++i) {
    ThrowCard(*player, OutrightWinPose(jocbo, i), cards[i], /*midFlightScale=*/3);
    co_await 0.1s;
  }
  if (!cards.empty()) co_await 0.1s;  // until the last card has arrived
  player->CloseRevealedCardGaps();
  SoundManager::PlaySound(IsWoman(player->player.sex) ? "W_10028" : "M_10028");
  co_await (specialEffect_->Show(jocbo) / 2);
  ShrinkWinningHand();
}

void TienlenCardEffectManager::ShrinkWinningHand() {
  int depth = flyingCardDepth;  // above the other players' cards, which are revealed on both sides
  constexpr float scale = 0.6f;
  const Vec2 centre = object.position.Flat();
  for (auto& card : tableCardList_) {
    card->MoveAnimation(centre + Vec2{0, 34} + (card->object.position.Flat() - centre) * scale, 0.2s);
    card->ScaleTo(scale, 0.2s);
    card->SetDepth(depth++);
  }
}

// ---- beaten cards -------------------------------------------------------------------------------
size_t TienlenCardEffectManager::CountBeatenCards(int clientIndex) const {
  size_t count = 0;
  for (const auto& [client, cards] : catchedCardList_) {
    if (clientIndex == allPlayers || client == clientIndex) count += cards.size();
  }
  return count;
}

// All beaten cards lie in one row, which grows to the left.
Vec2 TienlenCardEffectManager::CatchedCardStartPos(int) const {
  return {292 - 35 * static_cast<float>(CountBeatenCards(allPlayers)), 167};
}

void TienlenCardEffectManager::ShowCatchedCard(const std::vector<CardData>& cards, int clientIndex) {
  for (const CardData& data : cards) {
    const Vec2 position = CatchedCardStartPos(clientIndex);
    Object& parent = BeatenCardsParent(clientIndex);
    SmallCard& card = SmallCardManager::GetFreeCard(parent);
    card.Show(data, /*depth=*/1);
    card.object.position = position - PlayerCanvasUI::PositionOnTable(parent);
    catchedCardList_[clientIndex].push_back(card);
  }
}

Routine TienlenCardEffectManager::CoShowCatchedCard(std::vector<CardData> cards) {
  constexpr Seconds ThrowCardCatchTime = 0.5s;
  if (cards.empty() || tableCardList_.empty()) co_return;
  const Vec2 target = CatchedCardStartPos(lastPlayerClientIndex);
  for (auto& card : tableCardList_) {
    card->MoveAnimation(target, ThrowCardCatchTime);
    card->ScaleTo(0.1f, ThrowCardCatchTime);
    card->object.Get<Panel>()->FadeTo(0, ThrowCardCatchTime);
  }
  co_await ThrowCardCatchTime;
  ClearThrowCard();
  ShowCatchedCard(cards, lastPlayerClientIndex);
}

// ---- phases of a hand ---------------------------------------------------------------------------
void TienlenCardEffectManager::ClearThrowCard() {
  for (auto& card : std::exchange(tableCardList_, {})) {
    if (card && card->isUsed) card->EndUse();
  }
}

void TienlenCardEffectManager::ClearBeatenCards() {
  for (auto& [client, cards] : std::exchange(catchedCardList_, {})) {
    for (auto& card : cards) card->EndUse();
  }
}

void TienlenCardEffectManager::Initialize() {
  StopRoutines();
  SetRoundEnd();
  for (auto& effect : throwEffectList_) effect->Hide();
  specialEffect_->Hide();
}

void TienlenCardEffectManager::SetRoundEnd() {
  ClearThrowCard();
  ClearBeatenCards();
}

void TienlenCardEffectManager::SetGameResultEnd() {
  SetRoundEnd();
  specialEffect_->Hide();
}

}  // namespace plazio
