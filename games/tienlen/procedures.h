// The course of a game of Tien len: one procedure for each thing that the server tells.
#pragma once
#include "games/tienlen/effects.h"
#include "games/tienlen/missions.h"
#include "games/tienlen/player_manager.h"
#include "games/tienlen/result.h"
#include "table/game_procedure_manager.h"

namespace plazio {

class TienlenProcedureManager : public GameProcedureManager<TienlenPlayerManager, TienlenEffectManager> {
 public:
  Ref<TienlenMissionManager> MissionManager;

  virtual Routine Proc_SetRoomInfo(Tienlen::RoomInfoReply info);
  virtual Routine Proc_ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result);
  virtual Routine Proc_SetGameStart(Tienlen::StartGameToC start);
  virtual Routine Proc_ResultTurn(Tienlen::TurnResultToC result);
  virtual Routine Proc_TurnResume(Tienlen::ResumedGameToC resumed);
  virtual Routine Proc_ShowGameResult(Tienlen::GameResultToC message);
  Routine Proc_StartSelectTurnCard(Tienlen::SelectTurnCardToC pick);
  Routine Proc_SelectTurnCard(Tienlen::SelectCardToC pick);
  Routine Proc_StartTurn(Tienlen::NoticeTurnToC turn);
  void SendGameReady();  // the table waits again

 protected:
  void ShowStartInSingleGameApp();  // in the build for one game, where no notice brings the button
  Routine ShowHandNames(TienlenResult result);
  Routine ShowMissions(TienlenResult result);  // of all who have done it
  void SetGameResult(int bossIndex) override;
  void SetGameResultEnd() override;

 private:
  void RestoreGame(const Tienlen::RoomInfoReply& info, const TienlenPlayerUI::Arranged& before);
  void ShowFinishedPlayer(int serverIndex, int rankCode);  // he has no cards left, and the others play on
  void ClearFinishedRound();
  // ---- of the result
  Routine RevealHands(TienlenResult result, bool isDraw);
  Routine ShowBadges(TienlenResult result, bool isDraw);
  Routine ShowMoney(TienlenResult result);

  bool isRoundOver_ = false;  // the last play lies there until somebody leads, so that everybody sees it
  FIELDS(TienlenProcedureManager, GameProcedureManager, MissionManager)
};

}  // namespace plazio
