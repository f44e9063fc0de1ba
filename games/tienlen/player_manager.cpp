#include "games/tienlen/player_manager.h"

#include "core/sound_manager.h"
#include "games/tienlen/network.h"
#include "games/tienlen/rules.h"
#include "toolkit/logger.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(TienlenPlayerManager)

// Seconds that the server still waits after the player's timer has ended.
static constexpr float StoC_GapTimeSelectCard = 3, StoC_GapTimeThrowCard = 5;

std::vector<int> TienlenPlayerManager::GetSeatOrder(int playerMaxCount) const {
  switch (playerMaxCount) {
    case 2: return {0, 2};  // opposite each other
    case 3: return {0, 1, 2};
    case 4: return {0, 1, 2, 3};
  }
  Logger::Assert("room max player Count Error " + std::to_string(playerMaxCount));
  return {0, 1, 2, 3};
}

bool TienlenPlayerManager::IsShowCardCount(ChannelType channel) const {
  return channel == ChannelType::Street || channel == ChannelType::Free || channel == ChannelType::NoIpLimit;
}

// ---- the room -----------------------------------------------------------------------------------
void TienlenPlayerManager::SetRoomInfo(const Tienlen::RoomInfoReply& info) {
  const Tienlen::TienLenRoomInfo& room = info.room_info();
  maxTimeThrowCard_ = std::max(1.f, static_cast<float>(info.max_throw_timer_count()) - StoC_GapTimeThrowCard);
  isCardCountPublic_ = IsShowCardCount(ParseChannelType(room.channel_type()));
  User().ForUserUI().SetRoomInfo();
  for (auto& card : std::exchange(effectCardStack_, {})) card->EndUse();
  for (const auto& player : info.room_player_infos()) {
    TienlenPlayerUI* seat = GetPlayerUI(player.seat_index());
    if (seat && player.is_pass()) seat->ShowPass(/*isAnimation=*/false);
  }
  bossDecideManager_->SetRoomInfo();
  std::vector<CardData> bottom = CardData::ConvertCardList(room.bottom_cards());  // the cards to beat
  std::ranges::stable_sort(bottom, SortTienlenCard);
  SetThrowCard(std::move(bottom));
}

void TienlenPlayerManager::SetGameStart() {
  PlayerManager::SetGameStart();
  bossDecideManager_->HideAll();  // the local player may have reconnected during the pick
  throwCardList_.clear();
}

void TienlenPlayerManager::SetRoundEnd() {
  throwCardList_.clear();
  ForEachPlayer([](TienlenPlayerUI& seat) { seat.SetRoundEnd(); });
}

std::vector<TienlenPlayerUI*> TienlenPlayerManager::Playing() const {
  std::vector<TienlenPlayerUI*> playing;
  ForEachPlayer([&](TienlenPlayerUI& seat) {
    if (seat.IsPlaying()) playing.push_back(&seat);
  });
  return playing;
}

void TienlenPlayerManager::ShowCardCountAll() {
  for (TienlenPlayerUI* seat : Playing()) {
    seat->ShowCardCount(isCardCountPublic_);
    seat->RefreshCardCount();
  }
}

// ---- turns --------------------------------------------------------------------------------------
void TienlenPlayerManager::SetTurnStart(int playerServerIndex, float flowTime) {
  turnStartedAt_ = GameTime() - flowTime;
  StartTurn(playerServerIndex, maxTimeThrowCard_, flowTime);
  if (User().serverIndex != playerServerIndex) return;
  User().PlaySoundTurnStart();
  if (User().IsPlaying()) User().ForUserUI().StartTurn(throwCardList_);
}

void TienlenPlayerManager::SendMoveOnTimeOut() {
  TienlenNetworkManager::SendTurnTimeOut();
  User().ForUserUI().EndTurn();
}

void TienlenPlayerManager::AllowTurnRetry() {
  SetTurnStart(User().serverIndex, static_cast<float>(GameTime() - turnStartedAt_));
}

// ---- leader pick --------------------------------------------------------------------------------
Routine TienlenPlayerManager::StartSelectTurnCard(Tienlen::SelectTurnCardToC pick) {
  maxTimeSelectCard_ = std::max(1.f, static_cast<float>(pick.max_select_timer_count()) - StoC_GapTimeSelectCard);
  // The cards that were picked before the local player reconnected, by seat index.
  std::map<int, Tienlen::SunSelectCardInfo> earlierPicks;
  for (const auto& card : pick.suncardinfos()) {
    if (card.select_seat_index() >= 0) earlierPicks[card.select_seat_index()] = card;
  }
  const bool hasJustBegun = pick.timer_count() < 1 && earlierPicks.empty();
  const bool isPlayerAsked = std::ranges::count(pick.seat_indexes(), User().serverIndex) > 0;
  co_await bossDecideManager_->ShowCardList(pick.suncardinfos_size(), /*isShowAnimation=*/hasJustBegun, isPlayerAsked);
  turnStartedAt_ = GameTime() - pick.timer_count();
  bool canSelectCard = false;
  for (int index : pick.seat_indexes()) {
    TienlenPlayerUI* seat = GetPlayerUI(index);
    if (!seat) {
      Logger::Error("StartSelectTurnCard player is null Server Index : " + std::to_string(index));
      continue;
    }
    seat->SetState(PlayerState::PLAYER);
    if (earlierPicks.contains(index)) continue;
    if (seat->IsUser()) canSelectCard = true;
    seat->StartTimer(maxTimeSelectCard_, static_cast<float>(pick.timer_count()));
  }
  for (const auto& [index, picked] : earlierPicks) {
    TienlenPlayerUI* seat = GetPlayerUI(index);
    if (!seat) continue;
    co_await bossDecideManager_->SelectCard(picked.card_index(), CardData(picked.card()), *seat, /*isAnimation=*/false);
  }
  if (canSelectCard) bossDecideManager_->RefreshCardTouch();
}

Routine TienlenPlayerManager::SelectTurnCard(Tienlen::SunSelectCardInfo picked) {
  TienlenPlayerUI* seat = GetPlayerUI(picked.select_seat_index());
  if (!seat) co_return;
  seat->StopTimer();
  co_await bossDecideManager_->SelectCard(picked.card_index(), CardData(picked.card()), *seat, /*isAnimation=*/true);
}

void TienlenPlayerManager::AllowPickRetry() {
  if (!User().IsPlaying()) return;
  User().StartTimer(maxTimeSelectCard_, static_cast<float>(GameTime() - turnStartedAt_));
  bossDecideManager_->RefreshCardTouch();
}

Routine TienlenPlayerManager::ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result) {
  AllStopTimer();
  for (const auto& picked : result.selectsuncardinfos()) {
    TienlenPlayerUI* seat = GetPlayerUI(picked.select_seat_index());
    if (seat) co_await bossDecideManager_->FlipCard(picked.card_index(), CardData(picked.card()), *seat);
  }
  co_await bossDecideManager_->ShowBoss(GetPlayerUI(result.boss_seat_index()));
  bossDecideManager_->HideAll();
}

// ---- the deal -----------------------------------------------------------------------------------
Routine TienlenPlayerManager::CoReceiveCard(Tienlen::StartGameToC start) {
  ForEachPlayer([](TienlenPlayerUI& seat) {  // players who get no cards wait for the next hand
    seat.SetState(PlayerState::WAITER);
    seat.ShowWait(true);
  });
  int maxCards = 0;
  for (const auto& info : start.start_infos()) {
    TienlenPlayerUI* seat = GetPlayerUI(info.seat_index());
    if (!seat) continue;
    seat->SetGameMoney(info.game_money());
    if (info.cards().empty()) continue;
    seat->SetState(PlayerState::PLAYER);
    seat->ShowWait(false);
    maxCards = std::max(maxCards, info.cards_size());
  }
  std::vector<ReceiveCardData> cards;
  for (int index = 0; index < maxCards; ++index) {
    for (const auto& info : start.start_infos()) {
      TienlenPlayerUI* seat = GetPlayerUI(info.seat_index());
      if (seat && index < info.cards_size()) cards.push_back({seat, CardData(info.cards(index))});
    }
  }
  ShowCardCountAll();
  co_await CoDealCard(std::move(cards));
  co_await 0.75s;
  if (!User().IsPlaying()) co_return;
  User().SortCard(/*isAnimation=*/true);
  co_await 0.5s;
  User().ForUserUI().CardReceiveComplete();
}

Routine TienlenPlayerManager::CoDealCard(std::vector<ReceiveCardData> cards) {
  constexpr int pileDepth = 60;
  constexpr float pileScale = 0.6f;
  constexpr Seconds StackCardInterval = 0.005s, ReceiveCardInterval = 0.01s;
  const Vec2 centre = bossDecideManager_->object.position.Flat();
  double nextCardAt = GameTime();  // several cards can move in one frame
  for (size_t i = 0; i < cards.size(); ++i) {
    const Vec2 position = centre + Vec2{RandomBetween(-5.f, 5.f), static_cast<float>(i)};
    CardUI& card = CardManager::GetFreeCard(CardData::DefaultCard, position, pileDepth + static_cast<int>(i));
    card.object.scale = {pileScale, pileScale, 1};
    effectCardStack_.push_back(card);
    SoundManager::PlaySound("e_card");
    nextCardAt += StackCardInterval.count();
    if (nextCardAt > GameTime()) co_await Seconds(nextCardAt - GameTime());
  }
  Seconds flight = 0s;
  while (!effectCardStack_.empty()) {
    Ref<CardUI> card = effectCardStack_.back();
    effectCardStack_.pop_back();
    const ReceiveCardData& next = cards.back();
    if (next.player && next.player->serverIndex >= 0) {
      flight = next.player->ReceiveCard(*card, next.card);
      next.player->RefreshCardCount();
    } else {
      card->EndUse();  // the player left
    }
    cards.pop_back();
    nextCardAt += ReceiveCardInterval.count();
    if (nextCardAt > GameTime()) co_await Seconds(nextCardAt - GameTime());
  }
  co_await flight;
}

// ---- the result ---------------------------------------------------------------------------------
Seconds TienlenPlayerManager::ResultCardOpen(const std::vector<Tienlen::GameResultInfo>& results) {
  Seconds longest = 0s;
  for (const auto& result : results) {
    TienlenPlayerUI* seat = GetPlayerUI(result.seat_index());
    if (!seat || result.hand_cards().empty()) continue;
    longest =
        std::max(longest, seat->ResultOpenCard(CardData::ConvertCardList(result.hand_cards()),
                                               CardData::ConvertCardList(result.handstrength().handstrength_cards()),
                                               ShowCardCountOnResult()));
  }
  return longest;
}

std::vector<int> TienlenPlayerManager::GetOrderedServerListByBoss() const {
  std::vector<int> seatIndexes;
  ForEachPlayer([&](TienlenPlayerUI& seat) { seatIndexes.push_back(seat.serverIndex); });
  const auto boss = std::ranges::find(seatIndexes, BossServerIndex());
  if (boss == seatIndexes.end()) {
    Logger::Error("GetOrderedServerList boss is null index : " + std::to_string(BossServerIndex()));
    return {};
  }
  std::ranges::rotate(seatIndexes, boss);
  return seatIndexes;
}

}  // namespace plazio
