#include "games/tienlen/procedures.h"

#include "games/tienlen/network.h"
#include "games/tienlen/rules.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(TienlenProcedureManager)

// ---- the room -----------------------------------------------------------------------------------
Routine TienlenProcedureManager::Proc_SetRoomInfo(Tienlen::RoomInfoReply info) {
  const Tienlen::TienLenRoomInfo& room = info.room_info();
  isFinishedRoundOnTable_ = false;
  const auto ownCards = Players().User().GetOrderAndSelection();
  const bool isSeated = SetUpTableOrLeaveIfNotSeated(info, ParseRoomType(room.room_type(), GameType::Tienlen));
  if (!isSeated) co_return;
  Players().SetRoomInfo(info);
  Effects().SetRoomInfo(room, Players().GetClientIndex(room.bomb_seat_index()), Players().CardsToBeat());
  MissionManager->SetRoomInfo(room, Seat(room.mission_seat_index()));
  if (IsRoomStartable()) {
    Logger::Warning(Format("eTienLenRoomState.RoomStateWaiting: --> {0}",
                           InputManagerInst->IsStartButtonShown() ? "true" : "false"));
  }
  const bool isHandInProgress = roomState_ == Tienlen::ROOM_STATE_START_GAME ||
                                roomState_ == Tienlen::ROOM_STATE_THROW_CARD ||
                                roomState_ == Tienlen::ROOM_STATE_ROUND_END;
  if (isHandInProgress) RestoreCurrentHand(info, ownCards);
  if (roomState_ == Tienlen::ROOM_STATE_SUN_SELECT) Players().AllHideBoss();  // the leader pick decides who the boss is
  co_await NextFrame();
  RoomNetworkManager::SendGameReady();
}

void TienlenProcedureManager::RestoreCurrentHand(const Tienlen::RoomInfoReply& info,
                                                 const TienlenPlayerUI::OrderAndSelection& ownCards) {
  const Tienlen::TienLenRoomInfo& room = info.room_info();
  for (const auto& player : info.room_player_infos()) MarkFinished(player.seat_index(), player.rank());
  TienlenPlayerUI& own = Players().User();
  if (own.IsPlaying() && !own.CardList().empty()) {
    own.ForUserUI().CardReceiveComplete();
    own.SortCard(/*isAnimation=*/false);
    own.RestoreOrderAndSelection(ownCards);
  }
  // If the mission is to win, all players who still have cards have its mark.
  const bool isWinMission =
      room.has_mission_info() && ParseMissionType(room.mission_info().mission_type()) == MissionType::Win;
  if (room.mission_seat_index() < 0 && isWinMission) {
    MissionManager->ShowMissions(Players().Playing(), /*isAnimation=*/false);
  }
  Players().ShowCardCountAll();
  // The local player's turn begins only when the server announces the turn again.
  const TienlenPlayerUI* currentPlayer = Seat(room.current_turn_index());
  if (currentPlayer && !currentPlayer->IsUser()) {
    Players().SetTurnStart(room.current_turn_index(), /*flowTime=*/0);  // the message doesn't contain the real time
  }
}

// ---- leader pick --------------------------------------------------------------------------------
Routine TienlenProcedureManager::Proc_StartSelectTurnCard(Tienlen::SelectTurnCardToC pick) {
  roomState_ = Tienlen::ROOM_STATE_SUN_SELECT;
  InputManagerInst->ShowGameStartButton(false);
  TableManagerInst->ShowStatus("");
  dynamic_cast<TienlenInputManager&>(*InputManagerInst).PlayStartSound();
  co_await Players().Start(Players().StartSelectTurnCard(pick));
}

Routine TienlenProcedureManager::Proc_SelectTurnCard(Tienlen::SelectCardToC pick) {
  if (pick.ret_code() != Tienlen::SelectCardToC::RET_OK) {  // another player was quicker
    Players().AllowPickRetry();
  } else if (pick.has_selectinfo()) {
    co_await Players().SelectTurnCard(pick.selectinfo());
  } else {
    Logger::Error("SunSelectCardInfo is Null");
  }
}

Routine TienlenProcedureManager::Proc_ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result) {
  Players().SetBoss(result.boss_seat_index());
  co_await Players().Start(Players().ResultSelectTurnCard(result));
}

// ---- a hand -------------------------------------------------------------------------------------
Routine TienlenProcedureManager::Proc_SetGameStart(Tienlen::StartGameToC start) {
  isFinishedRoundOnTable_ = false;
  const bool hasMission = start.has_mission_info();
  const MissionType mission = hasMission ? ParseMissionType(start.mission_info().mission_type()) : MissionType::None;
  SetGameStart(start.seed_money());
  RoomNetworkManager::Instance()->StopCheckInputTime();  // ends the AFK check that the leader pick began
  MissionManager->SetGameStart(mission, hasMission ? start.mission_info().multiple() : 0);
  if (mission != MissionType::None) co_await MissionManager->CoMissionStart();

  co_await Players().Start(Players().CoReceiveCard(start));
  if (mission == MissionType::Win) MissionManager->ShowMissions(Players().Playing(), /*isAnimation=*/true);
  Players().SetBoss(start.boss_seat_index());
  co_await NextFrame();
}

Routine TienlenProcedureManager::Proc_StartTurn(Tienlen::NoticeTurnToC turn) {
  roomState_ = Tienlen::ROOM_STATE_THROW_CARD;
  ClearFinishedRound();
  Players().SetTurnStart(turn.turn_seat_index(), ElapsedTurnSeconds(turn.timer_count()));
  co_await NextFrame();
}

Routine TienlenProcedureManager::Proc_ResultTurn(Tienlen::TurnResultToC result) {
  TienlenPlayerUI* seat = Seat(result.turn_seat_index());
  if (result.ret_code() != Tienlen::TurnResultToC::RET_OK) {  // the player may try again
    Logger::Warning("The server has refused a play");
    if (seat && seat->IsUser()) Players().AllowTurnRetry();
    co_return;
  }
  Players().AllStopTimer();
  std::vector<CardData> cards = CardData::ConvertCardList(result.throw_cards());
  std::ranges::stable_sort(cards, SortTienlenCard);
  const bool isPass = cards.empty();
  if (!isPass) Players().SetThrowCard(cards);
  if (seat && seat->IsUser()) seat->ForUserUI().EndTurn();
  if (seat && isPass) seat->ShowPass(/*isAnimation=*/true);
  isFinishedRoundOnTable_ = result.isroundend();
  if (result.isroundend()) Players().User().ForUserUI().SetRoundEnd();  // the local player can't return to this round
  if (seat) {
    co_await Effects().Start(Effects().ThrowCard(seat, cards, CardData::ConvertCardList(result.add_bomb_cards())));
  }
  if (result.has_bomb_info()) {
    TienlenPlayerUI* from = Seat(result.bomb_info().throw_seat_index());
    TienlenPlayerUI* to = Seat(result.bomb_info().bomb_seat_index());
    if (from && to) co_await Effects().Start(Effects().ShowBombAnimation(result.bomb_info(), from, to));
  }
  TienlenPlayerUI* completer = Seat(result.mission_completer());
  if (completer && MissionManager->HasMission()) {
    co_await MissionManager->ShowMission(*completer, /*isAnimation=*/true);
  }
  for (const auto& rank : result.rank_infos()) MarkFinished(rank.seat_index(), rank.rank());
  if (!result.rank_infos().empty()) co_await 0.5s;
  if (isPass) co_await 1s;
  Players().AllHideTurnNotice();
  co_await NextFrame();
}

void TienlenProcedureManager::MarkFinished(int serverIndex, int rankCode) {
  TienlenPlayerUI* seat = Seat(serverIndex);
  const TienlenRank rank = ParseTienlenRank(rankCode);
  if (!seat || rank == TienlenRank::None) return;
  seat->SetDie();
  Effects().ShowRankEffect(seat->clientIndex, rank);
}

void TienlenProcedureManager::ClearFinishedRound() {
  if (!isFinishedRoundOnTable_) return;
  isFinishedRoundOnTable_ = false;
  Players().SetRoundEnd();
  Effects().SetRoundEnd();
}

Routine TienlenProcedureManager::Proc_TurnResume(Tienlen::ResumedGameToC resumed) {
  TienlenPlayerUI* seat = Seat(resumed.seat_index());
  if (!seat) {
    Logger::Exception("Proc_TurnResume invalid playerIndex : " + std::to_string(resumed.seat_index()));
    co_return;
  }
  if (resumed.ret_code() != Tienlen::ResumedGameToC::RET_OK) {
    Logger::Warning("The player may not return to the round");
    const bool canAskAgain = seat->IsUser() && seat->HasPassed() && !isFinishedRoundOnTable_;
    if (canAskAgain) seat->ForUserUI().RefreshReserveButton(seat->Cards());
    co_return;
  }
  seat->HidePass(/*isAnimation=*/false);
  if (seat->IsUser()) seat->ForUserUI().TurnResume();
  co_await NextFrame();
}

}  // namespace plazio
