// What the client knows of its rummy room, and the order of what happens there. The server tells and decides; each
// thing that it tells becomes a step, and steps run one after the other, so that cards and pauses never overlap. A new
// state of the whole room replaces all that was still to come.
#pragma once
#include "core/game_ids.h"
#include "games/rummy/rules.h"
#include "protocol/KimboRoomProto.pb.h"
#include "table/room_with_chat.h"

namespace plazio {

class RummyCardUI;
class RummySeatController;

class RummyGameManager : public SingletonDontDestroy<RummyGameManager>, public RoomWithChat {
 public:
  // ---- the room
  RummyRoomType RoomType() const { return roomType_; }
  int RemainDeckCards() const { return remainDeckCards_; }
  int MissionMulti() const { return missionMulti_; }
  const std::string& MissionID() const { return missionID_; }  // players by their portal ids
  Kimbo::RummyPlayerState UserState() const { return userState_; }
  RummyCardUI* CurrentDiscardCard() const { return currentDiscardCard_.Get(); }     // the only one that may be taken
  const std::vector<RummyMeld>& LaydownedMelds() const { return laydownedMelds_; }  // with what was laid off on them
  const RummyCards& StolenCards() const { return stolenCards_; }                    // that the player has taken

  static bool IsAtTable();
  static std::string GetPlazioID();
  bool IsUser(const std::string& playerId) const { return playerId == GetPlazioID(); }
  bool IsUser(int seatPos) const;
  bool IsUserTurn() const { return IsUser(currentTurnPlayerID_); }
  bool IsUserStarter() const { return IsUser(starterID_); }
  bool IsChainable() const { return static_cast<int>(roomType_) % 2 == 0; }         // cards can be laid off
  bool IsAbleToLaydown() const { return remainDeckCards_ < numberOfPlayingUser_; }  // in the last round
  bool IsAbleToStartGame() const;
  bool IsAbleToRummy() const { return currentDiscardCard_.Get(); }  // by taking a card
  float GetCurrentRemainTurnTime() const;                           // seconds
  int GetTurnDuration(Kimbo::RummyPlayerState state) const;         // milliseconds
  bool IsGameRunning() const { return numberOfPlayingUser_ > 0; }

  // ---- what the player wants
  void RequestStartGame();
  void RequestDrawCard();
  void RequestDiscardCard(RummyCard card);
  void RequestStealCard(RummyCards cards);  // that make a meld with the last discard
  void RequestLayDown(std::vector<RummyMeld> melds);
  void RequestLayOff(RummyCards cards);
  void RequestRummy(const RummyDeclaration& call);
  void RequestEditRummy(const RummyCards& cards);

  // ---- what the server tells
  bool UpdateRoomState(const Kimbo::RummyGetRoomStateRes& data);  // false: he does not sit there
  bool UpdateRoomState(const Kimbo::RummyRoomStateNoti& data);
  void PlayerJoin(const Kimbo::RummyPlayerJoinNoti& data) { AddProc(DoPlayerJoin(data)); }
  void PlayerLeave(const Kimbo::RummyPlayerLeaveNoti& data) { AddProc(DoPlayerLeave(data)); }
  void StartGame(const Kimbo::RummyGameStartedNoti& data);
  void NextTurn(const Kimbo::RummyPlayerNextTurnNoti& data) { AddProc(DoNextTurn(data, GameTime())); }
  void PlayerDrawcard(const Kimbo::RummyPlayerDrawCardNoti& data) { AddProc(DoPlayerDrawcard(data)); }
  void PlayerDiscardCard(const Kimbo::RummyPlayerDiscardNoti& data) { AddProc(DoPlayerDiscardCard(data)); }
  void UserStealCard(const Kimbo::RummyUserStealCardRes& data);
  void PlayerStealCard(const Kimbo::RummyPlayerStealCardNoti& data) { AddProc(DoPlayerStealCard(data)); }
  void PlayerLaydownCard(const Kimbo::RummyPlayerLayDownNoti& data) { AddProc(DoPlayerLaydownCard(data)); }
  void PlayerLayOffCard(const Kimbo::RummyPlayerLayOffNoti& data) { AddProc(DoPlayerLayOffCard(data)); }
  void PlayerRummy(const Kimbo::RummyPlayerRummyNoti& data) { AddProc(DoPlayerRummy(data)); }
  void EditRummy(const Kimbo::RummyEditMeldRes& data);
  void MoneyChanged(const Kimbo::RummyMoneyChangeNoti& data) { AddProc(DoMoneyChanged(data)); }
  void GameEnd(const Kimbo::RummyGameEndNoti& data) { AddProc(DoGameEnd(data)); }
  void StopWaitingForReply();  // he may go on or, where it was refused, try again

  // ---- what is the same in every room, see IRoom
  PlayerCanvasUI* GetPlayerUI(int seat) const override;
  bool IsResultOver() const override;
  void AddProc(Routine step) override;  // one that fails is logged, and the next one begins
  void StopProcedure(bool isClear) override;
  void LeaveRoom() override;
  Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) override;
  void ExitReservePlayer(int seat, bool isReserve) override { AddProc(ShowLeaveRequest(seat, isReserve)); }
  void Disconnect(int seat, bool isDisconnect) override { AddProc(ShowDisconnected(seat, isDisconnect)); }
  void AIOKickOutPlayer() override;

  void OnFrame() override;
  void OnPause(bool isPaused) override;

 private:
  void CancelScheduledCalls();  // what a game's end has left to do
  void Refresh();               // the player's buttons, or what he waits for

  // ---- the room, see game_manager_room.cpp
  bool SetRoomState(const Kimbo::RummyRoomStateInfo& info);
  void SetMyInfoIfMissing(const Kimbo::RummyRoomStateInfo& info);
  void SetStealCandidate(const std::string& turnPlayerId, bool hasJustCome);
  void ClearStealCandidate();  // of the last discard
  void RefreshInviteButton();
  Routine ClearSeatAfterResult(int seat);  // once the result has been seen
  Routine ShowRoomState(Kimbo::RummyRoomStateInfo info);
  Routine ShowOwnHand(Kimbo::RummyPlayerHandInfo hand);
  Routine PlayGreeting();
  Routine DoPlayerJoin(Kimbo::RummyPlayerJoinNoti data);
  Routine DoPlayerLeave(Kimbo::RummyPlayerLeaveNoti data);
  Routine ShowLeaveRequest(int seat, bool isReserve);
  Routine ShowDisconnected(int seat, bool isDisconnect);

  // ---- the game
  Routine DoStartGame(Kimbo::RummyGameStartedNoti data);
  Routine DoNextTurn(Kimbo::RummyPlayerNextTurnNoti data, double cameAt);
  Routine DoPlayerDrawcard(Kimbo::RummyPlayerDrawCardNoti data);
  Routine DoPlayerDiscardCard(Kimbo::RummyPlayerDiscardNoti data);
  Routine DoPlayerStealCard(Kimbo::RummyPlayerStealCardNoti data);
  Routine DoPlayerLaydownCard(Kimbo::RummyPlayerLayDownNoti data);
  Routine DoPlayerLayOffCard(Kimbo::RummyPlayerLayOffNoti data);
  Routine DoPlayerRummy(Kimbo::RummyPlayerRummyNoti data);
  Routine DoEditMeld(RummyCard cardChange, RummyCards cards);
  void UpdateLaydowedMelds(RummyCards layoffCards);
  void StartWaitingForReply();
  void RefreshAfterOwnAction();  // after his own move: the buttons that it lights up take his next tap

  // ---- its end, see game_manager_end.cpp
  using Results = std::vector<Kimbo::RummyPlayerResult>;
  static std::string GetPlayerHaveRummy(const Results& results);  // his id; empty: nobody
  static std::string GetPlayerHavePerfectRummy(const Results& results);
  Routine DoMoneyChanged(Kimbo::RummyMoneyChangeNoti data);
  Routine DoGameEnd(Kimbo::RummyGameEndNoti data);
  Routine MoveChips(Results results);
  void ShowResults(Results results);
  void ShowMoney(const std::string& playerId, int64_t changeAmount, int64_t remainMoney, bool isResult);
  void ClearEffects();
  void ResetGame();
  void PrepareNextGame();  // the next one
  void SendGameReady();
  void HandleOwnResult(const Kimbo::RummyPlayerResult& own);

  // ---- sounds: voices by the sex of who speaks
  static std::string RandomVoice(const std::string& playerId, const std::vector<std::string>& names);  // one of them
  static void PlayVoice(const std::string& playerId, const std::vector<std::string>& names);

  RummyRoomType roomType_ = RummyRoomType::MISSION_CHAIN;
  int numberOfPlayingUser_ = 0, remainDeckCards_ = 52, missionMulti_ = 1;
  std::string missionID_, currentTurnPlayerID_, starterID_;
  Kimbo::RummyPlayerState userState_ = Kimbo::WAIT;
  Ref<RummyCardUI> currentDiscardCard_;
  bool hasJustEntered_ = false;  // and has seen no turn begin: whose discard is the last one, the table has to tell
  std::vector<RummyMeld> laydownedMelds_;
  RummyCards stolenCards_;
  int drawTurnDuration_ = 1000, discardTurnDuration_ = 1000;  // milliseconds
  double resultEndsAt_ = 0;
  bool isAbleToStart_ = false;
  Kimbo::RummyPlayerState stateBeforeRequest_ = Kimbo::WAIT;
  RummyCards stealCards_;                   // what he wants to take a card with
  RummyCards editMeldCards_;                // what he wants to make a meld anew with
  std::vector<Routine> pendingProcedures_;  // what was told while the table was still being opened
  RunningRoutine moveChipsRoutine_;
  FIELDS(RummyGameManager, Component)
};

}  // namespace plazio
