// The procedures of a Tien len table. Each Proc_ function shows one message of the server.
#pragma once
#include "games/tienlen/effects.h"
#include "games/tienlen/missions.h"
#include "games/tienlen/player_manager.h"
#include "games/tienlen/result.h"
#include "table/game_procedure_manager.h"

namespace plazio {

// Procedures wait for long routines with `co_await Players().Start(...)` or `co_await Effects().Start(...)`. Such a
// routine stops when its component is reset or hidden.
class TienlenProcedureManager : public GameProcedureManager<TienlenPlayerManager, TienlenEffectManager> {
 public:
  Ref<TienlenMissionManager> MissionManager;

  // Sets up the whole table, and tells the server that the local player is ready. Leaves the table if the local player
  // is not in the room.
  virtual Routine Proc_SetRoomInfo(Tienlen::RoomInfoReply info);
  virtual Routine Proc_ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result);  // shows who plays first
  virtual Routine Proc_SetGameStart(Tienlen::StartGameToC start);  // shows the mission, and deals the cards
  // A player played or passed, or the server refused the local player's play.
  virtual Routine Proc_ResultTurn(Tienlen::TurnResultToC result);
  virtual Routine Proc_TurnResume(Tienlen::ResumedGameToC resumed);     // whether a player may take back a pass
  virtual Routine Proc_ShowGameResult(Tienlen::GameResultToC message);  // also clears the table for the next hand
  Routine Proc_StartSelectTurnCard(Tienlen::SelectTurnCardToC pick);  // players pick a card, to decide who plays first
  Routine Proc_SelectTurnCard(Tienlen::SelectCardToC pick);           // a player picked a card, or was too late
  Routine Proc_StartTurn(Tienlen::NoticeTurnToC turn);                // also removes the cards of a round that is over
  void SendGameReady();                                               // unused; also sets the table to waiting

 protected:
  // In the all-in-one app, a message of the server updates the button instead.
  void UpdateStartButtonInSingleGameApp();
  Routine ShowOutrightHandNames(TienlenResult result);  // ends while the names are still visible
  Routine ShowMissions(TienlenResult result);           // marks all players who completed the mission
  void SetGameResult(int bossIndex) override;
  void SetGameResultEnd() override;

 private:
  // Restores the rest of the table after Players().SetRoomInfo, which restores the passes and the cards to beat.
  void RestoreCurrentHand(const Tienlen::RoomInfoReply& info, const TienlenPlayerUI::OrderAndSelection& ownCards);
  // Shows the place of a player who has no cards left, while the others play on. Does nothing if `rankCode` is 0, since
  // the player still has cards.
  void MarkFinished(int serverIndex, int rankCode);
  // If a finished round is still on the table, removes its cards, the bomb and the marks of players who passed. Also
  // shows the pass button again.
  void ClearFinishedRound();
  // ---- result

  // Reveals the cards of one player after the other. An outright win comes first, and moves to the centre of the table.
  // A draw begins with the boss's cards, and ends with a text that announces it.
  Routine RevealAllHands(TienlenResult result, bool isDraw);
  std::vector<Tienlen::GameResultInfo> HandsFromBossOn(const TienlenResult& result) const;
  // Shows who has won and lost, with a sound, or each player's place.
  Routine ShowBadgesUnlessDraw(TienlenResult result, bool isDraw);
  // Shows what each player won or lost, the new balances, and the cards that cost a penalty.
  Routine ShowPaymentsAndBalances(TienlenResult result);

  // Whether the last play of a finished round is still on the table. The next turn removes it.
  bool isFinishedRoundOnTable_ = false;
  FIELDS(TienlenProcedureManager, GameProcedureManager, MissionManager)
};

}  // namespace plazio
