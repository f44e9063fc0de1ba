// Turns, marks and numbers of a seat. Its cards are in seat_cards.cpp.
#include "games/tienlen/seat.h"

#include "core/sound_manager.h"
#include "games/tienlen/rules.h"

namespace plazio {

COMPONENT(TienlenPlayerUI)

void TienlenPlayerUI::Reset() {
  PlayerUI::Reset();
  passMark_->Hide();
  ShowCardCount(false);
  result_->Hide();
}

void TienlenPlayerUI::SitDown(const Data& data, bool enableShowWait) {
  PlayerUI::SitDown(data, enableShowWait);
  // SetCard places the card without an animation, so the card has already arrived.
  for (const CardData& card : data.handCards) OnCardMoveComplete(SetCard(card));
  if (IsUser()) ForUserUI().ShowLevelGauge(data.level);
}

void TienlenPlayerUI::SetGameResult() {
  PlayerUI::SetGameResult();
  ShowCardCount(false);
  passMark_->Hide();
  ShowWait(false);
  LayOutOwnResult();
  for (size_t i = 0; i < cardList_.size(); ++i) {
    cardList_[i]->ShowSelected(false);
    cardList_[i]->object.position = GetCardPosition(static_cast<int>(i));
  }
}

void TienlenPlayerUI::SetGameResultEnd() {
  PlayerUI::SetGameResultEnd();
  ShowCardCount(false);
  result_->Hide();
}

void TienlenPlayerUI::LayOutOwnResult() {
  constexpr Vec2 badgeWithoutCards{0, 49};
  if (!gain_) return;
  const bool hasCards = !cardList_.empty();
  const float scale = hasCards ? 1 : 1.5f;
  gain_->position = hasCards ? gainAside_ : Vec2{};
  badge_->position = hasCards ? badgeAside_ : badgeWithoutCards;
  badge_->scale = {scale, scale, 1};
}

void TienlenPlayerUI::SetDie() {
  SetState(PlayerState::DIE);
  LayOutOwnResult();
  ShowWait(true);
  ShowCardCount(false);
  // Usually changes nothing, since no cards are left.
  SetCardAll(/*isDim=*/true, /*isSetDefault=*/true, /*isDiePos=*/false, /*isShowAnimation=*/false);
  if (IsUser()) ForUserUI().ButtonSetInitialize();
}

void TienlenPlayerUI::SetRoundEnd() {
  HidePass(/*isAnimation=*/true);
  if (IsUser()) ForUserUI().SetRoundEnd();
}

// ---- turns --------------------------------------------------------------------------------------
void TienlenPlayerUI::PlaySoundTurnStart() const { SoundManager::PlaySound(IsWoman(player.sex) ? "22031" : "21031"); }

Seconds TienlenPlayerUI::ShowPass(bool isAnimation) {
  if (isAnimation) PlayPassSound();
  if (IsUser()) ForUserUI().RefreshReserveButton(Cards());
  return passMark_->Show(isAnimation);
}

void TienlenPlayerUI::PlayPassSound() const { SoundManager::PlaySound(IsWoman(player.sex) ? "21062" : "21061"); }

// ---- numbers ------------------------------------------------------------------------------------
void TienlenPlayerUI::ShowCardCount(bool isShow) {
  const Vec2 onPile = GetCardPosition(0) - Vec2{0, 15};
  countBadge_->object.position = onPile - AvatarPositionOnTable();
  countBadge_->object.SetActive(isShow && !IsUser());
}

void TienlenPlayerUI::RefreshCardCount(int count) {
  cardCount_->text = std::to_string(count < 0 ? static_cast<int>(cardList_.size()) : count);
}

void TienlenPlayerUI::ShowCardSum() {
  if (cardList_.empty()) return;
  RefreshCardCount(PointsOfUnplayedCards(Cards()));
  ShowCountBadgeAtRevealedCards();
}

void TienlenPlayerUI::ShowCountBadgeAtRevealedCards() {
  const Vec2 first = OpenCardPosition(0), last = OpenCardPosition(cardList_.size() - 1);
  const Vec2 half = CardUI::normalSize * (cardList_[0]->object.scale.x / 2);
  // For other players, the number is below their cards, since the cards may reach to the centre of the table. For the
  // local player, it is beside the last card, since the button bar is below the cards.
  const Vec2 position = IsUser() ? last + Vec2{half.x - 4, 0} : (first + last) * 0.5f - Vec2{0, half.y};
  countBadge_->object.position = position - AvatarPositionOnTable();
  countBadge_->object.SetActive(true);
}

}  // namespace plazio
