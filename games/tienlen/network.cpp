#include "games/tienlen/network.h"

#include "core/sound_manager.h"
#include "games/tienlen/procedures.h"
#include "protocol/RoomCommonProto.pb.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(TienlenNetworkManager)

static TienlenProcedureManager& Table() { return *TienlenProcedureManager::Table(); }

void TienlenNetworkManager::OnCreated() {
  instance_ = *this;
  RoomNetworkManager::OnCreated();
}

void TienlenNetworkManager::OnFirstFrame() { SoundManager::PlaySound("e_set"); }

void TienlenNetworkManager::OnActive() {
  HearAlways<Tienlen::RoomInfoReply>([this](const auto& info) {
    OpenGate();
    Table().AddProc(Table().Proc_SetRoomInfo(info));
  });
  Hear<Tienlen::AddRoomPlayerInfoToC>(
      [](const auto& message) { Table().AddProc(Table().Proc_AddPlayer(message.room_player_info())); });
  Hear<Tienlen::SelectTurnCardToC>([](const auto& pick) { Table().AddProc(Table().Proc_StartSelectTurnCard(pick)); });
  Hear<Tienlen::SelectCardToC>([](const auto& pick) { Table().AddProc(Table().Proc_SelectTurnCard(pick)); });
  Hear<Tienlen::SelectTurnCardResultToC>(
      [](const auto& result) { Table().AddProc(Table().Proc_ResultSelectTurnCard(result)); });
  Hear<Tienlen::StartGameToC>([this](const auto& start) {
    StopCheckInputTime();
    Table().AddProc(Table().Proc_SetGameStart(start));
  });
  Hear<Tienlen::NoticeTurnToC>([this](const auto& turn) {
    StartCheckInputTime();
    Table().AddProc(Table().Proc_StartTurn(turn.turn_seat_index(), static_cast<float>(turn.timer_count())));
  });
  Hear<Tienlen::TurnResultToC>([](const auto& result) { Table().AddProc(Table().Proc_ResultTurn(result)); });
  Hear<Tienlen::ResumedGameToC>([](const auto& resumed) { Table().AddProc(Table().Proc_TurnResume(resumed)); });
  Hear<Tienlen::GameResultToC>([this](const auto& result) { GameResult(result); });
  Hear<Aiocommon::AIOBossCanStartGameNoti>([](const auto&) { Table().AddProc(Table().BossCanStartGame()); });
  RoomNetworkManager::OnActive();
}

void TienlenNetworkManager::GameResult(const Tienlen::GameResultToC& result) {
  StopCheckInputTime();
  if (result.game_result_infos().empty()) Logger::Error("GameResultToC.GameResultInfos.Count is 0");
  Table().AddProc(Table().Proc_ShowGameResult(result));
}

// ---- what the player does -----------------------------------------------------------------------
void TienlenNetworkManager::ReqRoomInfo() {
  RoomNetworkManager::ReqRoomInfo();
  BrovikNetworkSender::Request(Tienlen::RoomInfoRequest(), BrovikNetworkSender::roomInfoTimeout);
}

void TienlenNetworkManager::SendSelectTurnCard(int cardIndex) {
  Tienlen::SelectCardToS pick;
  pick.set_card_index(cardIndex);
  SendMessage(pick);
}

void TienlenNetworkManager::SendStartGame() { SendMessage(Tienlen::StartGameToS()); }
void TienlenNetworkManager::SendResumedGame() { SendMessage(Tienlen::ResumedGameToS()); }
void TienlenNetworkManager::SendGameReady() { SendMessage(Aiocommon::AIOReadyGameToS()); }

void TienlenNetworkManager::SendThrowCard(const std::vector<CardData>& cards, bool isTimeOut) {
  Table().StopOwnTimer();
  Tienlen::ThrowCardToS thrown;
  for (const CardData& card : cards) thrown.add_throw_cards(card.GetServerData());
  thrown.set_istimeout(isTimeOut);
  SendMessage(thrown);
}

void TienlenNetworkManager::SendNoInput(bool isTimeOut) {
  Tienlen::TienLenTimeOutExitToS message;
  message.set_istimeoutexit(isTimeOut);
  message.set_isafk(isTimeOut);
  SendMessage(message);
}

}  // namespace plazio
