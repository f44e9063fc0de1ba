// The course of a game of Tien len: one procedure for each thing that the server tells.
#pragma once
#include "games/tienlen/effects.h"
#include "games/tienlen/missions.h"
#include "games/tienlen/player_manager.h"
#include "games/tienlen/result.h"
#include "table/procedure_manager.h"

namespace plazio {

class TienlenProcedureManager : public ProcedureManager {
 public:
  static TienlenProcedureManager* Table() { return dynamic_cast<TienlenProcedureManager*>(Instance()); }
  TienlenPlayerManager& Players() const { return dynamic_cast<TienlenPlayerManager&>(*PlayerManagerInst); }
  TienlenEffectManager& Effects() const { return dynamic_cast<TienlenEffectManager&>(*EffectManagerInst); }
  Ref<TienlenMissionManager> MissionManager;

  virtual Routine Proc_SetRoomInfo(Tienlen::RoomInfoReply info);
  virtual Routine Proc_AddPlayer(Tienlen::TienLenRoomPlayerInfo info);
  virtual Routine Proc_ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result);
  virtual Routine Proc_SetGameStart(Tienlen::StartGameToC start);
  virtual Routine Proc_ResultTurn(Tienlen::TurnResultToC result);
  virtual Routine Proc_TurnResume(Tienlen::ResumedGameToC resumed);
  virtual Routine Proc_ShowGameResult(TienlenResult result);
  Routine Proc_StartSelectTurnCard(Tienlen::SelectTurnCardToC pick);
  Routine Proc_SelectTurnCard(Tienlen::SelectCardToC pick);
  Routine Proc_StartTurn(int playerServerIndex, float flowTime);
  Routine BossCanStartGame();

 protected:
  using ProcedureManager::Proc_RemovePlayer;
  Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) override;
  bool IsWaiting() const { return roomState_ == Tienlen::ROOM_STATE_WAITING; }
  TienlenPlayerUI* Seat(int serverIndex) const { return Players().GetTienlenPlayerUI(serverIndex); }
  Tienlen::eTienLenRoomState roomState_ = Tienlen::ROOM_STATE_NONE;

 private:
  void RestoreGame(const Tienlen::RoomInfoReply& info);
  void ShowStartIfAllowed();
  void ShowFinished(int serverIndex, int rankCode);  // he has no cards left, and the others play on
  void EndRound();
  // ---- of the result
  Routine OpenHands(TienlenResult result, bool isDraw);
  Routine ShowBadges(TienlenResult result, bool isDraw);
  Routine ShowMoney(TienlenResult result);
  Routine ShowLevels(TienlenResult result);

  bool isRoundOver_ = false;  // the last play lies there until somebody leads, so that everybody sees it
  FIELDS(TienlenProcedureManager, ProcedureManager, MissionManager)
};

}  // namespace plazio
