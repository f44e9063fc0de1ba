// What the client knows of its rummy room, and the order of what happens there. The server tells and decides; each
// thing that it tells becomes a step, and steps run one after the other, so that cards and pauses never overlap. A new
// state of the whole room replaces all that was still to come.
#pragma once
#include "core/game_ids.h"
#include "games/rummy/rules.h"
#include "protocol/KimboRoomProto.pb.h"
#include "table/chat_manager.h"

namespace plazio {

class RummyCardUI;
class RummySeatController;

class RummyGameManager : public SingletonDontDestroy<RummyGameManager>, public IChatRequest {
 public:
  // ---- the room
  RummyRoomType roomType = RummyRoomType::MISSION_CHAIN;
  int numberOfPlayingUser = 0, remainDeckCards = 52;
  int missionMulti = 1;
  std::string missionID, currentTurnPlayerID, starterID;  // players by their portal ids
  Kimbo::RummyPlayerState userState = Kimbo::WAIT;
  Ref<RummyCardUI> currentDiscardCard;    // the only one that may be taken
  std::vector<RummyMeld> laydownedMelds;  // of all players, with what was laid off on them
  RummyCards stolenCards;                 // that the player has taken

  static bool IsAtTable();
  static std::string GetPlazioID();
  bool IsUser(const std::string& playerId) const { return playerId == GetPlazioID(); }
  bool IsChainable() const { return static_cast<int>(roomType) % 2 == 0; }        // cards can be laid off
  bool IsAbleToLaydown() const { return remainDeckCards < numberOfPlayingUser; }  // in the last round
  bool IsAbleToStartGame() const;
  float GetCurrentRemainTurnTime() const;  // seconds
  bool HasRoomState() const { return hasRoomState_; }
  bool IsGameRunning() const { return numberOfPlayingUser > 0; }

  // ---- what the player wants
  void RequestStartGame();
  void RequestDrawCard();
  void RequestDiscardCard(RummyCard card);
  void RequestStealCard(RummyCards cards);  // that make a meld with the last discard
  void RequestLayDown(const std::vector<RummyMeld>& melds);
  void RequestLayOff(const RummyCards& cards);
  void RequestRummy(const std::vector<RummyMeld>& melds, const RummyCards& layoffCards);
  void RequestEditRummy(const RummyCards& cards);
  void RequestEmoticon(int index) override;
  void RequestChat(const std::string& text) override;

  // ---- what the server tells
  void UpdateRoomState(const Kimbo::RummyGetRoomStateRes& data);
  void UpdateRoomState(const Kimbo::RummyRoomStateNoti& data);
  void PlayerJoin(const Kimbo::RummyPlayerJoinNoti& data) { Add(DoPlayerJoin(data)); }
  void PlayerLeave(const Kimbo::RummyPlayerLeaveNoti& data) { Add(DoPlayerLeave(data)); }
  void ExitRoom(const Common::ExitRoomToC& data) { Add(DoExitRoom(data)); }
  void DisconnectRoom(const Common::DisconnectRoomToC& data) { Add(DoDisconnectRoom(data)); }
  void ChatMessage(const Common::ChatMessageToC& data) { Add(DoChatMessage(data)); }
  void Emoticon(const Common::EmoticonToC& data) { Add(DoEmoticon(data)); }
  void ExpressFeeling(const Common::ExpressFeelingToC& data) { Add(DoExpressFeeling(data)); }
  void StartGame(const Kimbo::RummyGameStartedNoti& data);
  void NextTurn(const Kimbo::RummyPlayerNextTurnNoti& data) { Add(DoNextTurn(data)); }
  void PlayerDrawcard(const Kimbo::RummyPlayerDrawCardNoti& data) { Add(DoPlayerDrawcard(data)); }
  void PlayerDiscardCard(const Kimbo::RummyPlayerDiscardNoti& data) { Add(DoPlayerDiscardCard(data)); }
  void UserStealCard(const Kimbo::RummyUserStealCardRes& data);
  void PlayerStealCard(const Kimbo::RummyPlayerStealCardNoti& data) { Add(DoPlayerStealCard(data)); }
  void PlayerLaydownCard(const Kimbo::RummyPlayerLayDownNoti& data) { Add(DoPlayerLaydownCard(data)); }
  void PlayerLayOffCard(const Kimbo::RummyPlayerLayOffNoti& data) { Add(DoPlayerLayOffCard(data)); }
  void PlayerRummy(const Kimbo::RummyPlayerRummyNoti& data) { Add(DoPlayerRummy(data)); }
  void EditRummy(const Kimbo::RummyEditMeldRes& data);
  void MoneyChanged(const Kimbo::RummyMoneyChangeNoti& data) { Add(DoMoneyChanged(data)); }
  void GameEnd(const Kimbo::RummyGameEndNoti& data) { Add(DoGameEnd(data)); }
  void RequestRefused();  // a draw, a discard or a steal: he may try again
  void OnRejoinRoom();
  void LeaveRoom();  // for another scene

  void Add(Routine step);  // one that fails is logged, and the next one begins
  void OnFrame() override;
  void OnPause(bool isPaused) override;

 private:
  Routine Run(Routine step, std::function<void()> finished);
  void KillSteps();
  void CancelLater();  // what a game's end has left to do
  void Refresh();      // the player's buttons, or what he waits for

  // ---- the room, see game_manager_room.cpp
  void SetRoomState(const Kimbo::RummyRoomStateInfo& info);
  void FillUserRecord(const Kimbo::RummyRoomStateInfo& info);
  void SetStealCandidate(const std::string& turnPlayerId);
  void EndOffer();  // of the last discard
  void RefreshInviteButton();
  Routine ShowRoomState(Kimbo::RummyRoomStateInfo info);
  Routine ShowOwnHand(Kimbo::RummyPlayerHandInfo hand);
  Routine Greet();
  Routine DoPlayerJoin(Kimbo::RummyPlayerJoinNoti data);
  Routine DoPlayerLeave(Kimbo::RummyPlayerLeaveNoti data);
  Routine DoExitRoom(Common::ExitRoomToC data);
  Routine DoDisconnectRoom(Common::DisconnectRoomToC data);
  Routine DoChatMessage(Common::ChatMessageToC data);
  Routine DoEmoticon(Common::EmoticonToC data);
  Routine DoExpressFeeling(Common::ExpressFeelingToC data);

  // ---- the game
  Routine DoStartGame(Kimbo::RummyGameStartedNoti data);
  Routine DoNextTurn(Kimbo::RummyPlayerNextTurnNoti data);
  Routine DoPlayerDrawcard(Kimbo::RummyPlayerDrawCardNoti data);
  Routine DoPlayerDiscardCard(Kimbo::RummyPlayerDiscardNoti data);
  Routine DoPlayerStealCard(Kimbo::RummyPlayerStealCardNoti data);
  Routine DoPlayerLaydownCard(Kimbo::RummyPlayerLayDownNoti data);
  Routine DoPlayerLayOffCard(Kimbo::RummyPlayerLayOffNoti data);
  Routine DoPlayerRummy(Kimbo::RummyPlayerRummyNoti data);
  Routine DoEditRummy(RummyCard cardChange, RummyCards cards);
  void UpdateLaydowedMelds(RummyCards layoffCards);
  void RunTimer(const std::string& playerId, int remaining, int total);  // milliseconds
  void BeginRequest();

  // ---- its end, see game_manager_end.cpp
  using Results = std::vector<Kimbo::RummyPlayerResult>;
  Routine DoMoneyChanged(Kimbo::RummyMoneyChangeNoti data);
  Routine DoGameEnd(Kimbo::RummyGameEndNoti data);
  Routine MoveChips(Results results);
  void ShowResults(Results results);
  void ShowMoney(const std::string& playerId, int64_t changeAmount, int64_t remainMoney, bool isResult);
  void ClearEffects();
  void ResetGame();
  void AwaitGame();  // the next one
  void SendGameReady();
  void TrackResult(const Kimbo::RummyPlayerResult& own);

  // ---- sounds: voices by the sex of who speaks
  void PlayVoice(const std::string& playerId, const std::vector<std::string>& names);

  int drawTurnDuration_ = 1000, discardTurnDuration_ = 1000;  // milliseconds
  double turnEndsAt_ = 0;
  bool isAbleToStart_ = false, hasRoomState_ = false;
  Kimbo::RummyPlayerState stateBeforeRequest_ = Kimbo::WAIT;
  RummyCards stealCards_;                // what he wants to take a card with
  RummyCards willBeRecreatedMeldCards_;  // what he wants to make a meld anew with
  std::vector<Routine> early_;           // what was told while the table was still being opened
  Running step_, chips_;
  FIELDS(RummyGameManager, Component)
};

}  // namespace plazio
