#include "games/tienlen/network.h"

#include "core/all_in_one.h"
#include "core/sound_manager.h"
#include "games/tienlen/procedures.h"
#include "protocol/RoomCommonProto.pb.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(TienlenNetworkManager)

static TienlenProcedureManager& Table() { return *TienlenProcedureManager::Table(); }

void TienlenNetworkManager::OnFirstFrame() { SoundManager::PlaySound("e_set"); }

void TienlenNetworkManager::OnActive() {
  HearAlways<Tienlen::RoomInfoReply>([this](const auto& info) {
    RoomInfoCame();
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
  Hear<Tienlen::GameResultToC>([](const auto& result) {
    if (result.game_result_infos().empty()) Logger::Error("GameResultToC.GameResultInfos.Count is 0");
    Table().AddProc(Table().Proc_ShowGameResult(SplitResult(result)));
  });
  Hear<Aiocommon::AIOBossCanStartGameNoti>([](const auto&) { Table().AddProc(Table().BossCanStartGame()); });
  RoomNetworkManager::OnActive();
}

// ---- what the player does -----------------------------------------------------------------------
// The build of all games has messages of its own where those of several games bear one name.
template <class OfAllGames, class Own> static void SendAs(const OfAllGames& ofAllGames, const Own& own) {
  RoomNetworkManager& table = *RoomNetworkManager::Instance();
  AllinOneAssetBundleManager::UseAssetBundle ? table.SendMessage(ofAllGames) : table.SendMessage(own);
}

void TienlenNetworkManager::ReqRoomInfo() {
  RoomNetworkManager::ReqRoomInfo();
  if (AllinOneAssetBundleManager::UseAssetBundle) {
    BrovikNetworkSender::Request(Aiocommon::AIORoomInfoRequest(), BrovikNetworkSender::roomInfoTimeout);
  } else {
    BrovikNetworkSender::Request(Tienlen::RoomInfoRequest(), BrovikNetworkSender::roomInfoTimeout);
  }
}

void TienlenNetworkManager::SendSelectTurnCard(int cardIndex) {
  Table().CancleTimer();
  Tienlen::TienLenSelectCardToS ofAllGames;
  Tienlen::SelectCardToS own;
  ofAllGames.set_card_index(cardIndex);
  own.set_card_index(cardIndex);
  SendAs(ofAllGames, own);
}

void TienlenNetworkManager::SendStartGame() { SendAs(Aiocommon::AIOStartGameToS(), Tienlen::StartGameToS()); }
void TienlenNetworkManager::SendResumedGame() { Instance()->SendMessage(Tienlen::ResumedGameToS()); }
void TienlenNetworkManager::SendGameReady() { Instance()->SendMessage(Aiocommon::AIOReadyGameToS()); }

void TienlenNetworkManager::SendThrowCard(const std::vector<CardData>& cards) {
  Table().CancleTimer();
  Tienlen::ThrowCardToS thrown;
  for (const CardData& card : cards) thrown.add_throw_cards(card.GetServerData());
  Instance()->SendMessage(thrown);
}

void TienlenNetworkManager::SendTurnTimeOut() {
  Table().CancleTimer();
  Tienlen::ThrowCardToS thrown;
  thrown.set_istimeout(true);
  Instance()->SendMessage(thrown);
}

void TienlenNetworkManager::SendNoInput(bool isTimeOut) {
  Tienlen::TienLenTimeOutExitToS message;
  message.set_istimeoutexit(isTimeOut);
  message.set_isafk(isTimeOut);
  SendMessage(message);
}

}  // namespace plazio
