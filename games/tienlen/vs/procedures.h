// The procedures that differ in two-player Tien len. The main difference is the result, where each of the loser's
// penalties multiplies the payment.
#pragma once
#include "games/tienlen/procedures.h"
#include "games/tienlen/vs/effects.h"
#include "games/tienlen/vs/seats.h"

namespace plazio {

class TienlenVSProcedureManager : public TienlenProcedureManager {
 public:
  Ref<TienlenVSPenaltyManager> PenaltyManager;

  Routine Proc_SetRoomInfo(Tienlen::RoomInfoReply info) override;
  Routine Proc_ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result) override;
  Routine Proc_SetGameStart(Tienlen::StartGameToC start) override;
  Routine Proc_ResultTurn(Tienlen::TurnResultToC result) override;
  Routine Proc_TurnResume(Tienlen::ResumedGameToC resumed) override;  // only logs an error: a pass can't be taken back
  Routine Proc_ShowGameResult(Tienlen::GameResultToC message) override;

 private:
  bool Join(const PlayerCanvasUI::Data& player) override;  // an opponent says hello
  Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) override;
  void SetGameResultEnd() override;
  Routine RevealHands(TienlenResult result, bool isDraw);  // also shows an outright win or a draw
  std::vector<PenaltyData> PenaltiesOf(const Tienlen::GameResultInfo& winner,
                                       const Tienlen::GameResultInfo& loser) const;  // both seats must be taken
  // Shows how each penalty multiplies the payment, and how the winner gets it.
  Routine ShowLoserPayment(Tienlen::GameResultInfo winner, Tienlen::GameResultInfo loser);

  TienlenVSPlayerManager& VSPlayers() const { return dynamic_cast<TienlenVSPlayerManager&>(Players()); }
  TienlenVSEffectManager& VSEffects() const { return dynamic_cast<TienlenVSEffectManager&>(Effects()); }
  TienlenVSMissionManager& VSMissions() const { return dynamic_cast<TienlenVSMissionManager&>(*MissionManager); }
  FIELDS(TienlenVSProcedureManager, TienlenProcedureManager, PenaltyManager)
};

}  // namespace plazio
