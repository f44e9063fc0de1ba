#include "games/tienlen/procedures.h"

#include "core/game_texts.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/sound_manager.h"
#include "games/tienlen/network.h"
#include "games/tienlen/rules.h"
#include "session/tracking.h"
#include "toolkit/logger.h"
#include "widgets/notice.h"
#include "widgets/small_effects.h"

namespace plazio {

COMPONENT(TienlenProcedureManager)

static constexpr float turnSlack = 5;  // the server waits so much longer than a player sees

void TienlenProcedureManager::OnActive() {
  Listen(start_->clicked, &TienlenProcedureManager::OnBtnStart);
  Listen(leave_->clicked, &TienlenProcedureManager::OnBtnLeave);
  ShowStart(false);
}

// ---- seats --------------------------------------------------------------------------------------
TienlenPlayerUI* TienlenProcedureManager::Seat(int serverIndex) const {
  auto found =
      std::ranges::find_if(seats_, [&](auto& seat) { return serverIndex >= 0 && seat->serverIndex == serverIndex; });
  return found == seats_.end() ? nullptr : found->Get();
}

PlayerUI* TienlenProcedureManager::GetPlayerUI(int serverIndex) const { return Seat(serverIndex); }

void TienlenProcedureManager::JoinPlayer(const Tienlen::TienLenRoomPlayerInfo& info) {
  static const std::vector<int> orders[] = {{0, 2}, {0, 1, 2}, {0, 1, 2, 3}};  // of two, three and four seats
  const std::vector<int>& order = orders[std::clamp(maxPlayers_, 2, 4) - 2];
  const int count = static_cast<int>(order.size());
  const int place = order[((info.seat_index() - ownSeat_) % count + count) % count];
  seats_[place]->SitDown(TienlenPlayerUI::Read(info));
  if (isWaiting_) seats_[place]->ShowWait(false);
}

void TienlenProcedureManager::RemovePlayer(int seat, int hostIndex) {
  Seat(seat)->Reset();
  SetHost(hostIndex);
}

void TienlenProcedureManager::SetHost(int hostIndex) {
  for (auto& seat : seats_) seat->ShowHost(seat->serverIndex >= 0 && seat->serverIndex == hostIndex);
}

void TienlenProcedureManager::StopTimers() {
  for (auto& seat : seats_) seat->StopTimer();
}

// ---- the room -----------------------------------------------------------------------------------
void TienlenProcedureManager::Clear() {
  isRoundOver_ = false;
  effects_->HideBomb();
  pick_->HideAll();
  thrown_->ClearRound();
  for (auto& seat : seats_) seat->Reset();
  actions_->SetGameResult();
  ShowStart(false);
}

Routine TienlenProcedureManager::Proc_SetRoomInfo(Tienlen::RoomInfoReply info) {
  const Tienlen::TienLenRoomInfo& room = info.room_info();
  Clear();
  maxPlayers_ = room.max_player_count();
  roomType_ = ParseRoomType(room.room_type(), GameType::Tienlen);
  turnTime_ = std::max(1.f, info.max_throw_timer_count() - turnSlack);
  isWaiting_ = room.room_state() == Tienlen::ROOM_STATE_WAITING || room.room_state() == Tienlen::ROOM_STATE_RESULT;
  roomName_->text = GetString(ParseChannelType(room.channel_type())) + " · " + Translate("@Xito_RoomNum") +
                    std::to_string(room.room_no());
  rule_->text = GetString(roomType_);
  lock_->object.SetActive(!room.password().empty());
  SetSeedMoney(room.seed_money());

  const auto& players = info.room_player_infos();
  auto own = std::ranges::find(players, MyInfo::Instance().UserID(), &Tienlen::TienLenRoomPlayerInfo::user_id);
  if (own == players.end() && !players.empty()) {  // somebody else would sit in his place
    TienlenNetworkManager::Instance()->ForceLeaveRoom(false);
    co_return;
  }
  if (own != players.end()) ownSeat_ = own->seat_index();
  for (const auto& player : players) JoinPlayer(player);
  SetHost(room.room_owner_seat_index());

  std::vector<CardData> bottom = CardData::ConvertCardList(room.bottom_cards());
  std::ranges::stable_sort(bottom, SortTienlenCard);
  thrown_->ShowThrowCard(bottom);
  thrown_->ShowCatchedCard(CardData::ConvertCardList(room.bomb_cards()));
  for (const auto& player : players) {
    TienlenPlayerUI& seat = *Seat(player.seat_index());
    if (player.is_pass()) seat.ShowPass(false);
    if (player.rank()) {
      seat.SetDie();
      seat.ShowRank(player.rank());
    }
  }
  if (!isWaiting_ && seats_[0]->IsPlaying() && seats_[0]->CardCount()) {
    seats_[0]->Hand()->EnableTouch(true);
    seats_[0]->Hand()->Sort();
    actions_->CardReceiveComplete();
  }
  if (TienlenPlayerUI* bombed = Seat(room.bomb_seat_index())) effects_->SetBomb(*bombed, room.bomb_multi());
  TienlenPlayerUI* turn = Seat(room.current_turn_index());
  if (turn && !turn->IsUser()) turn->SetTurnStart(turnTime_, 0);
  co_await NextFrame();
  TienlenNetworkManager::Instance()->SendGameReady();
}

Routine TienlenProcedureManager::Proc_AddPlayer(Tienlen::TienLenRoomPlayerInfo info) {
  JoinPlayer(info);
  ReleaseReserved(info.seat_index());
  SoundManager::PlaySound("e_In");
  co_await NextFrame();
}

void TienlenProcedureManager::SetSeedMoney(int64_t money) { seedMoney_->text = ToMoneyString(money); }

void TienlenProcedureManager::ShowExitReserve(bool isReserve) {
  leaveIcon_->colour = isReserve ? Colour{255, 203, 87} : Colour{232, 192, 122};
  leaveIcon_->picture = isReserve ? "i-clock" : "i-exit";
  SoundManager::PlaySound(isReserve ? "e_OutVol" : "e_OutCan");
}

void TienlenProcedureManager::OnBtnLeave() { RoomNetworkManager::SendExitRoom(false); }

void TienlenProcedureManager::ShowStart(bool isShow) { start_->object.SetActive(isShow); }

void TienlenProcedureManager::OnBtnStart() {
  ShowStart(false);
  SoundManager::PlaySound("e_start");
  TienlenNetworkManager::Instance()->SendStartGame();
}

Routine TienlenProcedureManager::BossCanStartGame() {
  if (isWaiting_) ShowStart(true);
  co_await NextFrame();
}

// ---- who begins ---------------------------------------------------------------------------------
Routine TienlenProcedureManager::Proc_StartSelectTurnCard(Tienlen::SelectTurnCardToC pick) {
  isWaiting_ = false;
  ShowStart(false);
  SoundManager::PlaySound("e_start");
  bool isFresh = pick.timer_count() < 1, mayPick = false;
  for (const auto& card : pick.suncardinfos()) isFresh = isFresh && card.select_seat_index() < 0;
  co_await pick_->ShowCardList(pick.suncardinfos_size(), isFresh);
  for (int index : pick.seat_indexes()) {
    TienlenPlayerUI* seat = Seat(index);
    if (!seat) continue;
    seat->player.state = PlayerState::PLAYER;
    mayPick = mayPick || seat->IsUser();
    seat->StartTimer(std::max(1.f, pick.max_select_timer_count() - 3.f), static_cast<float>(pick.timer_count()));
  }
  for (const auto& card : pick.suncardinfos()) {
    TienlenPlayerUI* seat = Seat(card.select_seat_index());
    if (!seat) continue;
    pick_->SelectCard(card.card_index(), CardData(card.card()), *seat, false);
    seat->StopTimer();
    mayPick = mayPick && !seat->IsUser();
  }
  if (mayPick) pick_->RefreshCardTouch();
}

Routine TienlenProcedureManager::Proc_SelectTurnCard(Tienlen::SelectCardToC pick) {
  if (pick.ret_code() != Tienlen::SelectCardToC::RET_OK) {  // somebody was quicker
    pick_->RefreshCardTouch();
    co_return;
  }
  const auto& card = pick.selectinfo();
  TienlenPlayerUI* seat = Seat(card.select_seat_index());
  if (!seat) co_return;
  seat->StopTimer();
  co_await pick_->SelectCard(card.card_index(), CardData(card.card()), *seat, true);
}

Routine TienlenProcedureManager::Proc_ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result) {
  StopTimers();
  for (const auto& card : result.selectsuncardinfos()) {
    TienlenPlayerUI* seat = Seat(card.select_seat_index());
    if (seat) co_await pick_->SelectCard(card.card_index(), CardData(card.card()), *seat, true);
  }
  co_await pick_->ShowBoss(Seat(result.boss_seat_index()));
  pick_->HideAll();
}

// ---- a hand -------------------------------------------------------------------------------------
Routine TienlenProcedureManager::Proc_SetGameStart(Tienlen::StartGameToC start) {
  isWaiting_ = isRoundOver_ = false;
  ShowStart(false);
  pick_->HideAll();
  thrown_->ClearRound();
  SetSeedMoney(start.seed_money());
  for (auto& seat : seats_) {
    if (seat->serverIndex >= 0) seat->SetGameStart();
  }
  for (const auto& info : start.start_infos()) {
    TienlenPlayerUI* seat = Seat(info.seat_index());
    if (!seat) continue;
    seat->player.state = PlayerState::PLAYER;
    seat->ShowWait(info.cards().empty());
    seat->SetGameMoney(info.game_money());
  }
  co_await CoReceiveCard(start);
}

Routine TienlenProcedureManager::CoReceiveCard(Tienlen::StartGameToC start) {
  bool isDealtIn = false;
  for (int slot = 0; slot < 13; ++slot) {
    for (const auto& info : start.start_infos()) {
      TienlenPlayerUI* seat = Seat(info.seat_index());
      if (!seat || slot >= info.cards_size()) continue;
      isDealtIn = isDealtIn || seat->IsUser();
      seat->ReceiveCard(CardData(info.cards(slot)), thrown_->object.position.Flat());
      co_await 0.02s;
    }
  }
  co_await 0.75s;
  if (!isDealtIn) co_return;
  seats_[0]->Hand()->Sort();
  actions_->CardReceiveComplete();
  co_await 0.2s;
}

Routine TienlenProcedureManager::Proc_StartTurn(int index, float flowTime) {
  BeginRound();
  StopTimers();
  TienlenPlayerUI* seat = Seat(index);
  if (!seat) co_return;
  seat->SetTurnStart(turnTime_, flowTime);
  if (seat->IsUser() && seat->IsPlaying()) actions_->StartTurn(thrown_->Cards());
}

Routine TienlenProcedureManager::Proc_ResultTurn(Tienlen::TurnResultToC result) {
  TienlenPlayerUI* seat = Seat(result.turn_seat_index());
  if (!seat) co_return;
  if (result.ret_code() != Tienlen::TurnResultToC::RET_OK) {  // he may try again
    Logger::Warning("a play was refused");
    if (seat->IsUser()) actions_->StartTurn(thrown_->Cards());
    co_return;
  }
  StopTimers();
  if (seat->IsUser()) actions_->EndTurn();
  std::vector<CardData> cards = CardData::ConvertCardList(result.throw_cards());
  std::ranges::stable_sort(cards, SortTienlenCard);
  if (cards.empty()) {
    seat->ShowPass(true);
    co_await 1s;
  } else {
    co_await thrown_->CoShowCatchedCard(CardData::ConvertCardList(result.add_bomb_cards()));
    co_await thrown_->CoThrowCard(*seat, cards);
    if (seat->IsUser() && seat->CardCount()) seat->Hand()->Sort();
  }
  if (result.has_bomb_info()) co_await ShowBomb(result.bomb_info());
  for (const auto& rank : result.rank_infos()) {
    TienlenPlayerUI* out = Seat(rank.seat_index());
    if (!out) continue;
    out->SetDie();
    out->ShowRank(rank.rank());
    co_await 0.5s;
  }
  isRoundOver_ = result.isroundend();
}

Routine TienlenProcedureManager::ShowBomb(Tienlen::BombInfo bomb) {
  TienlenPlayerUI *from = Seat(bomb.throw_seat_index()), *to = Seat(bomb.bomb_seat_index());
  if (!from || !to) co_return;
  const BombState state = ParseBombState(bomb.bomb_sate());
  if (state == BombState::Set) co_await effects_->ThrowBombAnimation(*from, *to, bomb.multi());
  if (state == BombState::Fire) co_await effects_->FireBomb(*from, *to, bomb.bomb_money());
}

void TienlenProcedureManager::BeginRound() {  // the last play lies there until somebody leads, or the hand is over
  if (!std::exchange(isRoundOver_, false)) return;
  thrown_->ClearRound();
  effects_->HideBomb();
  for (auto& seat : seats_) seat->HidePass();
  actions_->OfferResume(false);
}

Routine TienlenProcedureManager::Proc_TurnResume(Tienlen::ResumedGameToC resumed) {
  TienlenPlayerUI* seat = Seat(resumed.seat_index());
  if (!seat || resumed.ret_code() != Tienlen::ResumedGameToC::RET_OK) co_return;
  seat->HidePass();
  if (seat->IsUser()) actions_->OfferResume(false);
}

// ---- the result ---------------------------------------------------------------------------------
Routine TienlenProcedureManager::Proc_ShowGameResult(Tienlen::GameResultToC result) {
  StopTimers();
  actions_->SetGameResult();
  if (seats_[0]->Hand()) seats_[0]->Hand()->EnableTouch(false);
  effects_->HideBomb();
  co_await 1s;
  for (const auto& info : result.game_result_infos()) {
    const TienlenJocbo hand = ParseTienlenJocbo(info.handstrength().handstrength());
    if (info.rank() == 1 && hand != TienlenJocbo::None) co_await effects_->ShowSpecialEffect(hand);
  }
  float opening = 0;
  for (const auto& info : result.game_result_infos()) {
    TienlenPlayerUI* seat = Seat(info.seat_index());
    if (!seat) continue;
    seat->HidePass();
    opening = std::max(opening, seat->ResultOpenCard(CardData::ConvertCardList(info.hand_cards())));
  }
  co_await Seconds(opening);
  co_await ShowBadges(result);

  for (const auto& info : result.game_result_infos()) {
    TienlenPlayerUI* seat = Seat(info.seat_index());
    if (!seat) continue;
    if (roomType_ == RoomType::Point) seat->ShowCardSum(CardData::ConvertCardList(info.hand_cards()));
    seat->ShowMoney(info.room_change_money());
    seat->SetGameMoney(info.result_money());
    if (seat->IsUser()) {
      const int64_t change = info.change_money();
      FacebookTrackingManager::LogChangeMoney(MyInfo::Instance().PlazioID(),
                                              change < 0   ? "Lose"
                                              : change > 0 ? "Win"
                                                           : "Draw",
                                              change);
    }
    if (int(info.level()) > int(seat->player.level)) RiseALevel(*seat, info.level());
  }
  co_await 3s;
  for (auto& seat : seats_) {
    if (seat->serverIndex >= 0) seat->SetGameResultEnd();
  }
  thrown_->ClearRound();
  isWaiting_ = true;
  co_await 0.5s;
  TienlenNetworkManager::Instance()->SendGameReady();
}

void TienlenProcedureManager::RiseALevel(TienlenPlayerUI& seat, float level) {
  seat.player.level = level;
  auto& burst = Create<LevelUpEffect>(seat.object);
  burst.Show();
  burst.object.Destroy(2s);
  if (!seat.IsUser()) return;
  FacebookTrackingManager::LogAchievedLevelEvent(MyInfo::Instance().PlazioID(), static_cast<int>(level));
  NoticeManager::ShowNotice<NoticeZelto>(Translate("@LevelUpMessage"));
}

Routine TienlenProcedureManager::ShowBadges(Tienlen::GameResultToC result) {
  const auto& all = result.game_result_infos();
  if (all.size() > 1 && std::ranges::all_of(all, [](auto& info) { return info.rank() == 1; })) {
    co_await effects_->ShowDrawGameEffect();
    co_return;
  }
  bool hasWon = false;
  for (const auto& info : all) {
    TienlenPlayerUI* seat = Seat(info.seat_index());
    if (!seat) continue;
    const bool isWinner = info.rank() == 1;
    if (seat->IsUser()) hasWon = isWinner;
    if (isWinner || roomType_ == RoomType::Ranking) seat->ShowRank(info.rank());
  }
  SoundManager::PlaySound(hasWon ? "e_win" : "e_Lose");
  co_await 1s;
}

}  // namespace plazio
