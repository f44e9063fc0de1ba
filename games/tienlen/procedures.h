// The procedures of a Tien len table, one for each message of the server.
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
  virtual Routine Proc_ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result);  // shows who plays first
  virtual Routine Proc_SetGameStart(Tienlen::StartGameToC start);
  virtual Routine Proc_ResultTurn(Tienlen::TurnResultToC result);    // a player has played or passed
  virtual Routine Proc_TurnResume(Tienlen::ResumedGameToC resumed);  // a player returns to the round after a pass
  virtual Routine Proc_ShowGameResult(Tienlen::GameResultToC message);
  Routine Proc_StartSelectTurnCard(Tienlen::SelectTurnCardToC pick);  // players pick a card, to decide who plays first
  Routine Proc_SelectTurnCard(Tienlen::SelectCardToC pick);           // one player has picked a card
  Routine Proc_StartTurn(Tienlen::NoticeTurnToC turn);
  void SendGameReady();  // also sets the table to waiting

 protected:
  // In the app for all games, a message of the server updates the start button instead.
  void UpdateStartButtonInSingleGameApp();
  Routine ShowHandNames(TienlenResult result);
  Routine ShowMissions(TienlenResult result);  // of all players who have completed the mission
  void SetGameResult(int bossIndex) override;
  void SetGameResultEnd() override;

 private:
  void RestoreGame(const Tienlen::RoomInfoReply& info, const TienlenPlayerUI::Arranged& arrangement);
  // Shows the place of a player who has no cards left, while the others play on. rankCode: 0 if the player still has
  // cards.
  void MarkPlayerIfFinished(int serverIndex, int rankCode);
  void ClearFinishedRound();
  // ---- result
  Routine RevealHands(TienlenResult result, bool isDraw);
  Routine ShowBadges(TienlenResult result, bool isDraw);
  Routine ShowMoney(TienlenResult result);  // also the cards that cost a penalty, and the new balances

  // True while the round is over and its last play is still on the table. It stays there until the next player leads.
  bool isRoundOver_ = false;
  FIELDS(TienlenProcedureManager, GameProcedureManager, MissionManager)
};

}  // namespace plazio
