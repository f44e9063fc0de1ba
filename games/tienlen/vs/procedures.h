// The procedures that differ at Tien len for two players. The main difference is the result, where each of the loser's
// penalties multiplies the payment.
#pragma once
#include "games/tienlen/procedures.h"
#include "games/tienlen/vs/effects.h"
#include "games/tienlen/vs/seats.h"

namespace plazio {

// Runs the procedures of the table, one for each message of the server.
class TienlenVSProcedureManager : public TienlenProcedureManager {
 public:
  Ref<TienlenVSPenaltyManager> PenaltyManager;

  Routine Proc_SetRoomInfo(Tienlen::RoomInfoReply info) override;  // sets up the whole table, also after a reconnect
  Routine Proc_ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result) override;  // shows who plays first
  Routine Proc_SetGameStart(Tienlen::StartGameToC start) override;    // a hand starts; deals the cards
  Routine Proc_ResultTurn(Tienlen::TurnResultToC result) override;    // a player has played or passed
  Routine Proc_TurnResume(Tienlen::ResumedGameToC resumed) override;  // only logs an error: a pass can't be taken back
  // Shows who has won and what the loser pays, then clears the table for the next hand.
  Routine Proc_ShowGameResult(Tienlen::GameResultToC message) override;

 private:
  // Seats the player. A voice greets if it is an opponent. Returns false if there is no free seat.
  bool Join(const PlayerCanvasUI::Data& player) override;
  Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) override;  // a player has left
  void SetGameResultEnd() override;  // the result was shown; clears the table for the next hand
  Routine RevealHands(TienlenResult result, bool isDraw);
  std::vector<PenaltyData> PenaltiesOf(const Tienlen::GameResultInfo& winner,
                                       const Tienlen::GameResultInfo& loser) const;  // both seats must be taken
  Routine ShowPenaltiesAndPayment(Tienlen::GameResultInfo winner, Tienlen::GameResultInfo loser);

  TienlenVSPlayerManager& VSPlayers() const { return dynamic_cast<TienlenVSPlayerManager&>(Players()); }
  TienlenVSEffectManager& VSEffects() const { return dynamic_cast<TienlenVSEffectManager&>(Effects()); }
  TienlenVSMissionManager& VSMissions() const { return dynamic_cast<TienlenVSMissionManager&>(*MissionManager); }
  FIELDS(TienlenVSProcedureManager, TienlenProcedureManager, PenaltyManager)
};

}  // namespace plazio
