#include "games/tienlen/leader_pick.h"

#include "core/sound_manager.h"
#include "core/text_markup.h"
#include "games/tienlen/network.h"
#include "toolkit/logger.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(TienlenSelectCardInfo)
COMPONENT(TienlenBossDecideManager)

// Cells are counted from the left: 0 to 4 in the lower row, 5 to 9 in the upper row.
static constexpr int cellsInDealOrder[] = {1, 0, 5, 6, 7, 8, 9, 4, 3, 2};
static constexpr int cellByCardIndex[] = {0, 1, 8, 9, 4, 3, 2, 7, 6, 5};  // by the server's index
static constexpr Vec2 SelectCardPadding{126, 130};  // distances between the centres of neighbouring cards
static constexpr float cardScale = 0.78f;
static constexpr int lowestCardDepth = 5;

// ---- a picked card ------------------------------------------------------------------------------
void TienlenSelectCardInfo::Show(const PlayerText& nickName, Colour nickNameColor, int depth) {
  object.SetActive(true);
  maxDepth = depth;
  object.Get<Panel>()->depth = depth;
  lbName_->text = nickName.EscapedForMarkup();
  lbName_->colour = nickNameColor;
  bossMark_->object.SetActive(false);
  bg_->object.SetActive(false);
}

void TienlenSelectCardInfo::ShowVS(bool isDown, int depth) {
  const float offset = isDown ? -5 : 5;
  SoundManager::PlaySound("e_card");
  object.SetActive(true);
  maxDepth = depth;
  object.Get<Panel>()->depth = depth;
  bossMark_->object.SetActive(false);
  bg_->picture = isDown ? "img_choice_down" : "img_choice_up";
  arrow_->picture = isDown ? "img_arrow_down" : "img_arrow_up";
  arrow_->object.position = {0, -offset};
  arrow_->alpha = 0;
  arrow_->FadeTo(1, 0.5s);
  arrow_->MoveTo({0, offset}, 0.5s);
}

Seconds TienlenSelectCardInfo::ShowBossAnimation(Vec2 avatarPosition) {
  constexpr Seconds step = 0.5s;  // the mark appears, waits, flies, waits, and disappears
  constexpr Vec2 besideAvatar{30, 30};
  Object& mark = bossMark_->object;
  bg_->object.SetActive(true);
  mark.SetActive(true);
  mark.position = {};
  mark.scale = {3, 3, 1};
  bossMark_->alpha = 0.1f;
  bossMark_->ScaleTo(1, step);
  bossMark_->FadeTo(1, step);
  const Vec2 target = avatarPosition + besideAvatar - object.position.Flat();
  bossMark_->MoveTo(target, step).After(2 * step).Then([this, step] {
    bossMark_->ScaleTo(3, step).After(step);
    bossMark_->FadeTo(0, step).After(step);
  });
  return 5 * step;
}

void TienlenSelectCardInfo::EndUse() {
  bossMark_->StopObjectTweens();
  RecycleMono::EndUse();
}

// ---- the cards ----------------------------------------------------------------------------------
Routine TienlenBossDecideManager::ShowCardList(int cardCount, bool isShowAnimation, bool isPlayerAsked) {
  HideAll();
  if (cardCount != static_cast<int>(std::size(cellsInDealOrder))) {
    Logger::Error("No layout for a leader pick with " + std::to_string(cardCount) + " cards");
    co_return;
  }
  const Vec2 centre = object.position.Flat();
  titleBG_->object.SetActive(isPlayerAsked);
  titleBG_->alpha = lbTitle_->alpha = 1;
  lbTitle_->object.scale = {1, 1, 1};
  if (isShowAnimation) {
    titleBG_->alpha = lbTitle_->alpha = 0;
    titleBG_->FadeTo(1, 0.3s);
    lbTitle_->object.scale = {0.5f, 0.5f, 1};
    lbTitle_->FadeTo(1, 0.5s).After(0.24s);
    lbTitle_->ScaleTo(1, 0.5s).After(0.24s).With(OutBack);
    co_await 0.24s;
  }
  std::vector<Ref<CardUI>> pile;
  for (int i = 0; i < cardCount; ++i) {
    CardUI& card = CardManager::GetFreeCard(CardData::DefaultCard, centre + Vec2{0, 2.f * i}, lowestCardDepth + i);
    card.object.scale = {cardScale, cardScale, 1};
    pile.push_back(card);
    cardList_.push_back(card);  // so that HideAll removes it, even if this routine is stopped
    if (!isShowAnimation) continue;
    SoundManager::PlaySound("fx_delivery");
    co_await 0.045s;
  }
  std::vector<Ref<CardUI>> dealt(pile.size());  // by cell
  for (int i = 0; i < cardCount; ++i) {
    CardUI& card = *pile[cardCount - 1 - i];
    const int cell = cellsInDealOrder[i];
    dealt[cell] = card;
    const auto columnFromCentre = static_cast<float>(cell % 5 - 2), row = static_cast<float>(cell / 5);
    const Vec2 position = centre + Vec2{columnFromCentre * SelectCardPadding.x, row * SelectCardPadding.y};
    if (!isShowAnimation) {
      card.object.position = position;
      continue;
    }
    card.MoveAnimation(position, 0.15s);
    SoundManager::PlaySound("fx_delivery");
    co_await 0.045s;
  }
  for (int index = 0; index < cardCount; ++index) cardList_[index] = dealt[cellByCardIndex[index]];
  co_await NextFrame();
}

CardUI* TienlenBossDecideManager::CardAt(int cardIndex) const {
  // The list is empty after a reconnect, until the message with all cards of the pick arrives.
  if (cardList_.empty()) return nullptr;
  if (cardIndex >= 0 && cardIndex < static_cast<int>(cardList_.size())) return cardList_[cardIndex].Get();
  Logger::Error(Format("CardIndex is invalid listCount({0}), serverIndex({1})", cardList_.size(), cardIndex));
  return nullptr;
}

// ---- picking ------------------------------------------------------------------------------------
std::vector<CardUI*> TienlenBossDecideManager::UnpickedCards() const {
  std::vector<CardUI*> unpicked;
  for (int i = 0; i < static_cast<int>(cardList_.size()); ++i) {
    if (!std::ranges::count(selectedCardIndexList_, i)) unpicked.push_back(cardList_[i].Get());
  }
  return unpicked;
}

void TienlenBossDecideManager::RefreshCardTouch() {
  for (CardUI* unpicked : UnpickedCards()) unpicked->EnableTouch([this](CardUI& card) { OnCardSelect(card); });
}

void TienlenBossDecideManager::DefaultSelectCard() {
  const std::vector<CardUI*> unpicked = UnpickedCards();
  if (!unpicked.empty()) OnCardSelect(*unpicked[RandomBetween<size_t>(0, unpicked.size() - 1)]);
}

void TienlenBossDecideManager::OnCardSelect(CardUI& selectCard) {
  const auto found = std::ranges::find(cardList_, &selectCard, &Ref<CardUI>::Get);
  const bool isKnown = found != cardList_.end();
  if (!isKnown) Logger::Error("OnCardSelect _cardList not contain selectCard ");
  for (auto& card : cardList_) card->DisableTouch();
  constexpr int unknownCard = -1;
  TienlenNetworkManager::SendSelectTurnCard(isKnown ? static_cast<int>(found - cardList_.begin()) : unknownCard);
}

Routine TienlenBossDecideManager::SelectCard(int cardIndex, CardData data, Ref<PlayerUI> player, bool isAnimation) {
  CardUI* card = CardAt(cardIndex);
  if (!card) co_return;
  selectedCardIndexList_.push_back(cardIndex);
  card->DisableTouch();
  if (isAnimation) co_await card->OpenFlip(data);
  card->Set(data);
  SetSelectCardInfo(*card, *player);
}

Seconds TienlenBossDecideManager::FlipCard(int cardIndex, const CardData& data, PlayerUI& player) {
  CardUI* card = CardAt(cardIndex);
  if (!card) return 0s;
  if (!selectPlayerList_.contains(player.clientIndex)) SetSelectCardInfo(*card, player);
  if (data.IsDefaultCard()) return 0s;
  if (card->Get().IsDefaultCard()) return card->OpenFlip(data);
  card->Set(data);
  return 0s;
}

void TienlenBossDecideManager::SetSelectCardInfo(CardUI& card, PlayerUI& player) {
  if (selectPlayerList_.contains(player.clientIndex)) {
    return Logger::Error("Boss Decide FlipCard player Select multiCard playerClient : " +
                         std::to_string(player.clientIndex));
  }
  auto& info = selectEffectPool_.GetFreeObject<TienlenSelectCardInfo>(object);
  info.object.position = card.object.position - object.position;
  const int depthAboveAllCards = card.maxDepth + 10;
  ShowWhoPicked(info, player, depthAboveAllCards);
  selectPlayerList_[player.clientIndex] = info;
}

void TienlenBossDecideManager::ShowWhoPicked(TienlenSelectCardInfo& info, PlayerUI& player, int depth) {
  const size_t pickIndex = selectPlayerList_.size(), lastColor = selectNicknameColor_.size() - 1;
  if (pickIndex > lastColor) {
    Logger::Error(
        Format("SelectIndex Over ColorCount listCount({0}), serverIndex({1})", pickIndex, player.clientIndex));
  }
  info.Show(player.player.nickname, selectNicknameColor_[std::min(pickIndex, lastColor)], depth);
}

// ---- the first player ---------------------------------------------------------------------------
Routine TienlenBossDecideManager::ShowBoss(TienlenPlayerUI* player) {
  if (cardList_.empty()) co_return;  // the local player reconnected after the pick
  if (!player) {
    Logger::Error("BossDecide Result playerIndex invalid");
    co_return;
  }
  const auto picked = selectPlayerList_.find(player->clientIndex);
  if (picked == selectPlayerList_.end()) {
    Logger::Error("Boss Decide ShowBoss player not SelectCard : " + std::to_string(player->clientIndex));
    co_return;
  }
  co_await picked->second->ShowBossAnimation(player->AvatarPositionOnTable() - object.position.Flat());
}

void TienlenBossDecideManager::HideAll() {
  if (titleBG_) titleBG_->object.SetActive(false);
  for (auto& card : std::exchange(cardList_, {})) {
    if (card && card->isUsed) card->EndUse();
  }
  selectEffectPool_.AllEndUse();
  selectPlayerList_.clear();
  selectedCardIndexList_.clear();
}

void TienlenBossDecideManager::SetRoomInfo() {
  StopRoutines();
  HideAll();
}

}  // namespace plazio
