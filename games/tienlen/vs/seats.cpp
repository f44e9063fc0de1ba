#include "games/tienlen/vs/seats.h"

#include "core/sound_manager.h"
#include "games/tienlen/vs/mascots.h"
#include "protocol/numbers.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(TienlenVSPlayerUI)
COMPONENT(TienlenVSBossDecideManager)
COMPONENT(TienlenVSPlayerManager)

// ---- a seat -------------------------------------------------------------------------------------
void TienlenVSPlayerUI::SetGameResult() {
  TienlenPlayerUI::SetGameResult();
  for (auto& card : cardList_) card->Set(CardData::DefaultCard);
}

void TienlenVSPlayerUI::PlaySoundTurnStart() const { SoundManager::PlaySound("myturn"); }

void TienlenVSPlayerUI::PlayPassSound() const {
  RandomPlaySound(player.sex, {"10042", "10043", "10044", "10045", "10038"});  // "I pass this round"
}

// ---- leader pick --------------------------------------------------------------------------------
Routine TienlenVSBossDecideManager::ShowCardList(int cardCount, bool isShowAnimation, bool isPlayerAsked) {
  constexpr float scale = 0.78f, distanceOfCards = 110;
  constexpr int lowestDepth = 5;
  HideAll();
  for (int i = 0; i < cardCount; ++i) {
    const float x = (static_cast<float>(i) - (cardCount - 1) / 2.f) * distanceOfCards;
    const Vec2 position = object.position.Flat() + Vec2{x, 20};
    CardUI& card = CardManager::GetFreeCard(CardData::DefaultCard, position, lowestDepth + i);
    cardList_.push_back(card);
    card.object.scale = {scale, scale, 1};
    if (!isShowAnimation) continue;
    card.object.scale = {2, 2, 1};
    card.ScaleTo(scale, 0.1s);
    SoundManager::PlaySound("fx_delivery");
    co_await 0.15s;
  }
  if (isPlayerAsked) MascotManager::Play(MascotType::ChooseCard);
}

void TienlenVSBossDecideManager::ShowWhoPicked(TienlenSelectCardInfo& info, PlayerUI& player, int depth) {
  info.ShowVS(player.IsUser(), depth);
  if (player.IsUser()) MascotManager::Hide(MascotType::ChooseCard);
}

Routine TienlenVSBossDecideManager::ShowBoss(TienlenPlayerUI* player) {
  const Ref<TienlenPlayerUI> boss = player;  // empty if the seat is destroyed during the animation
  SoundManager::PlaySound("cardstart");
  co_await MascotManager::Play(MascotType::Firstgo);
  co_await TienlenBossDecideManager::ShowBoss(boss.Get());
}

// ---- both seats ---------------------------------------------------------------------------------
TienlenPlayerUI* TienlenVSPlayerManager::GetOtherPlayerUI(int serverIndex) const {
  if (serverIndex < 0) return nullptr;
  TienlenPlayerUI* other = nullptr;
  ForEachPlayer([&](TienlenPlayerUI& seat) {
    if (seat.serverIndex != serverIndex) other = &seat;
  });
  return other;
}

Routine TienlenVSPlayerManager::CoDealCard(std::vector<ReceiveCardData> cards) {
  constexpr Seconds interval = 0.05s;
  const std::string voice = IsWoman(User().player.sex) ? "W_" : "M_";
  SoundManager::Stop(voice + "10005");          // the voice that asks "Shall we play again?"
  SoundManager::PlaySound(voice + "10002-01");  // "come on, deal"
  const double mascotEndsAt = GameTime() + MascotManager::Play(MascotType::Sendcard).count();
  Seconds flight = 0s;
  for (const ReceiveCardData& next : cards) {
    if (!next.player || next.player->serverIndex < 0) continue;  // the player left
    CardUI& card = CardManager::GetFreeCard(CardData::DefaultCard, {0, -15}, /*depth=*/60);
    card.object.scale = {0.28f, 0.28f, 1};
    flight = next.player->ReceiveCard(card, next.card);
    next.player->RefreshCardCount();
    co_await interval;
  }
  co_await std::max(flight, Seconds(mascotEndsAt - GameTime()));
}

Seconds TienlenVSPlayerManager::ShowPenalty(int losePlayerServerIndex, PenaltyData& penalty) {
  TienlenPlayerUI* seat = GetPlayerUI(losePlayerServerIndex);
  if (!seat) return 0s;
  Seconds delay = 0s;
  CardUI* last = nullptr;
  for (const CardData& data : penalty.cards) {
    CardUI* card = seat->GetCard(data);
    if (!card) continue;
    last = card;
    delay += 0.06s;
    // The sound rises with each card, up to the eighth.
    const int soundNumber = std::min(static_cast<int>(seat->IndexOf(*card)) + 1, 8);
    const auto atTarget = [soundNumber, isForAllCards = penalty.MultipliesByCardCount()](CardUI& hopping) {
      if (isForAllCards) {
        SoundManager::PlaySound("NS_Combo_" + std::to_string(soundNumber));
      } else {
        hopping.ShowDimMark(true);
      }
    };
    card->PlayPingPong(card->object.position.Flat() + Vec2{0, 10}, 0.2s, delay, /*restTime=*/0s, atTarget);
  }
  if (penalty.MultipliesByCardCount()) {
    penalty.multiple =
        SaturatingMultiply(penalty.multiple, static_cast<int>(std::max<size_t>(seat->CardList().size(), 1)));
    seat->RefreshCardCount(penalty.multiple);  // the multiplier flies from this badge
    penalty.position = seat->CardCountPositionOnTable();
    return delay;
  }
  constexpr Vec2 lowerLeftOfCard{-40, -55};  // from its centre
  penalty.position =
      last ? last->object.position.Flat() + lowerLeftOfCard * last->object.scale.x : seat->AvatarPositionOnTable();
  return delay + 0.4s;  // longer than the last card hops
}

}  // namespace plazio
