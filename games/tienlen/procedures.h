// The table of Tien len: its seats, and one procedure for each thing that the server tells.
#pragma once
#include "engine/widgets/particles.h"
#include "games/tienlen/effects.h"
#include "games/tienlen/pick.h"
#include "games/tienlen/thrown_cards.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "table/procedure_manager.h"

namespace plazio {

class TienlenProcedureManager : public ProcedureManager {
 public:
  static TienlenProcedureManager* Table() { return dynamic_cast<TienlenProcedureManager*>(Instance()); }

  Routine Proc_SetRoomInfo(Tienlen::RoomInfoReply info);
  Routine Proc_AddPlayer(Tienlen::TienLenRoomPlayerInfo info);
  Routine Proc_StartSelectTurnCard(Tienlen::SelectTurnCardToC pick);
  Routine Proc_SelectTurnCard(Tienlen::SelectCardToC pick);
  Routine Proc_ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result);
  Routine Proc_SetGameStart(Tienlen::StartGameToC start);
  Routine Proc_StartTurn(int seat, float flowTime);
  Routine Proc_ResultTurn(Tienlen::TurnResultToC result);
  Routine Proc_TurnResume(Tienlen::ResumedGameToC resumed);
  Routine Proc_ShowGameResult(Tienlen::GameResultToC result);
  Routine BossCanStartGame();

  void StopOwnTimer() { seats_[0]->StopTimer(); }
  PlayerUI* GetPlayerUI(int serverIndex) const override;
  void OnActive() override;

 private:
  TienlenPlayerUI* Seat(int serverIndex) const;
  void JoinPlayer(const Tienlen::TienLenRoomPlayerInfo& info);
  void RemovePlayer(int seat, int hostIndex) override;
  void ShowExitReserve(bool isReserve) override;
  void SetHost(int hostIndex);
  void StopTimers();
  void Clear();
  void BeginRound();
  void SetSeedMoney(int64_t money);
  void ShowStart(bool isShow);
  void OnBtnStart();
  void OnBtnLeave();
  Routine CoReceiveCard(Tienlen::StartGameToC start);
  Routine ShowBomb(Tienlen::BombInfo bomb);
  void RiseALevel(TienlenPlayerUI& seat, float level);
  Routine ShowBadges(Tienlen::GameResultToC result);

  int maxPlayers_ = 4, ownSeat_ = 0;
  RoomType roomType_ = RoomType::NONE;
  float turnTime_ = 10;
  bool isWaiting_ = true;  // no hand is played
  bool isRoundOver_ = false;
  std::vector<Ref<TienlenPlayerUI>> seats_;  // by their places on the screen
  Ref<TienlenBossDecideManager> pick_;
  Ref<TienlenCardEffectManager> thrown_;
  Ref<TienlenUserAddUI> actions_;
  Ref<TienlenEffectManager> effects_;
  Ref<Label> roomName_, rule_, seedMoney_;
  Ref<Button> leave_, start_;
  Ref<Sprite> leaveIcon_;
  Ref<Widget> lock_;
  FIELDS(TienlenProcedureManager, ProcedureManager, seats_, pick_, thrown_, actions_, effects_, roomName_, rule_,
         seedMoney_, leave_, start_, leaveIcon_, lock_)
};

}  // namespace plazio
