// The state of the rummy room, and the order in which the server's messages are shown. Each message becomes a routine.
// The routines run one after the other, and some wait until their cards have arrived. When the server sends the state
// of the whole room, all routines that still wait are cancelled.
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
  // Whether the room has missions, and whether players can lay off cards.
  RummyRoomType RoomType() const { return roomType_; }
  int DrawsLeft() const { return remainDeckCards_; }  // for all players together; 52 between hands
  int MissionMulti() const { return missionMulti_; }  // factor for what the player with the mission wins or loses
  // Returns the Plazio id of the player with the mission, who stole a card last; empty if nobody has stolen one yet.
  const std::string& MissionPlayerId() const { return missionID_; }
  // `PLAY_GAME` means that the local player has to wait for another player, a reply, or the end of the result.
  Kimbo::RummyPlayerState UserState() const { return userState_; }
  // Returns the last discard while the current player can steal it, or null. That player may be an opponent.
  RummyCardUI* StealableDiscard() const { return currentDiscardCard_.Get(); }
  const std::vector<RummyMeld>& LaydownedMelds() const { return laydownedMelds_; }  // including cards laid off on them
  // Returns the cards that the local player stole in this hand. Their isStolenCard is false, unlike that of the same
  // cards in the player's row.
  const RummyCards& StolenCards() const { return stolenCards_; }

  static bool IsTableSceneOpen();
  static std::string GetPlazioID();  // the local player's
  bool IsUser(const std::string& playerId) const { return playerId == GetPlazioID(); }
  bool IsUser(int seatPos) const;  // `seatPos` is a seat index
  bool IsUserTurn() const { return IsUser(currentTurnPlayerID_); }
  // The local player started the current hand, or may start the next one.
  bool IsUserStarter() const { return IsUser(starterID_); }
  // Whether players can lay off cards. MISSION_CHAIN and UNMISSION_CHAIN rooms allow it, and have even numbers.
  bool IsChainable() const { return static_cast<int>(roomType_) % 2 == 0; }
  bool IsAbleToLaydown() const { return remainDeckCards_ < numberOfPlayingUser_; }  // only in the last round
  bool IsAbleToStartGame() const;
  // Whether there is a discard to steal. Says nothing about declaring rummy.
  bool IsAbleToRummy() const { return currentDiscardCard_.Get(); }
  float GetCurrentRemainTurnTime() const;                    // seconds; 0 if it is nobody's turn
  int GetTurnDuration(Kimbo::RummyPlayerState state) const;  // milliseconds to draw or to discard
  bool IsHandOrResultShown() const { return numberOfPlayingUser_ > 0; }

  // ---- requests that disable the local player's buttons until the server replies
  void RequestDrawCard();
  void RequestDiscardCard(RummyCard card);
  void RequestLayDown(std::vector<RummyMeld> melds);
  void RequestLayOff(RummyCards cards);
  void RequestStealCard(RummyCards cards);  // two cards that make a meld with the last discard

  // ---- requests that do not disable the buttons
  void RequestStartGame();
  void RequestRummy(const RummyDeclaration& declaration);
  void RequestEditRummy(const RummyCards& cards);  // two cards that replace the player's own two in a stolen meld

  // ---- messages from the server
  // Returns false if the server reports an error, or if the local player has no seat in the room.
  bool UpdateRoomState(const Kimbo::RummyGetRoomStateRes& data);
  // Returns false if the local player has no seat in the room.
  bool UpdateRoomState(const Kimbo::RummyRoomStateNoti& data);
  void PlayerJoin(const Kimbo::RummyPlayerJoinNoti& data) { AddProc(DoPlayerJoin(data)); }
  // Another player left, or is not in the next hand. In the second case, PlayerJoin follows after the deal.
  void PlayerLeave(const Kimbo::RummyPlayerLeaveNoti& data) { AddProc(DoPlayerLeave(data)); }
  void NextTurn(const Kimbo::RummyPlayerNextTurnNoti& data) { AddProc(DoNextTurn(data, GameTime())); }
  void PlayerDrawcard(const Kimbo::RummyPlayerDrawCardNoti& data) { AddProc(DoPlayerDrawcard(data)); }
  void PlayerDiscardCard(const Kimbo::RummyPlayerDiscardNoti& data) { AddProc(DoPlayerDiscardCard(data)); }
  void PlayerStealCard(const Kimbo::RummyPlayerStealCardNoti& data) { AddProc(DoPlayerStealCard(data)); }
  void PlayerLaydownCard(const Kimbo::RummyPlayerLayDownNoti& data) { AddProc(DoPlayerLaydownCard(data)); }
  void PlayerLayOffCard(const Kimbo::RummyPlayerLayOffNoti& data) { AddProc(DoPlayerLayOffCard(data)); }
  void PlayerRummy(const Kimbo::RummyPlayerRummyNoti& data) { AddProc(DoPlayerRummy(data)); }
  void MoneyChanged(const Kimbo::RummyMoneyChangeNoti& data) { AddProc(DoMoneyChanged(data)); }
  void GameEnd(const Kimbo::RummyGameEndNoti& data) { AddProc(DoGameEnd(data)); }
  void StartGame(const Kimbo::RummyGameStartedNoti& data);  // queues the deal, but changes UserState immediately
  // The reply to RequestStealCard. PlayerStealCard moves the card.
  void UserStealCard(const Kimbo::RummyUserStealCardRes& data);
  void EditRummy(const Kimbo::RummyEditMeldRes& data);  // the reply to RequestEditRummy
  // Enables the local player's buttons again, whether the request was accepted or refused.
  void StopWaitingForReply();

  // ---- IRoom, which all games implement
  PlayerCanvasUI* GetPlayerUI(int seat) const override;  // null if the seat is free or the table is not open
  bool IsResultOver() const override;                    // false only while the result of a hand is visible
  void AddProc(Routine step) override;                   // a routine that throws is logged, and the next one starts
  void StopProcedure(bool isClear) override;             // always cancels the running routine and all that wait
  void LeaveRoom() override;                             // called when the local player leaves the table; sends nothing
  // Removes the player. If the result of a hand is visible, first waits for its end. `bossIndex` is the seat of the
  // player who may start the next hand, `hostIndex` that of the room's owner.
  Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) override;
  // `isReserve` is true if the player wants to leave after this hand, and false if they changed their mind.
  void ExitReservePlayer(int seat, bool isReserve) override { AddProc(ShowLeaveRequest(seat, isReserve)); }
  // Marks a player whose connection is lost.
  void Disconnect(int seat, bool isDisconnect) override { AddProc(ShowDisconnected(seat, isDisconnect)); }
  void AIOKickOutPlayer() override;  // shows that the room's owner removes the local player after this hand

  void OnFrame() override;  // starts `routinesAwaitingTable_` when the table is open
  // When the app goes to the background, tells the server and clears the queue. When the app returns, the client
  // logs in again and requests the room's state.
  void OnPause(bool isPaused) override;

 private:
  void CancelEndOfHandSteps();  // does not hide a result that is already visible
  void Refresh();               // updates the local player's buttons and the status text

  // ---- the room, see game_manager_room.cpp
  // Replaces the whole state of the room and shows it. Returns false if the local player has no seat in the room.
  bool SetRoomState(const Kimbo::RummyRoomStateInfo& info);
  // After a restart of the app, the local player can return to the table directly from the sign-in. Then the lobby has
  // not received their record, so MyInfo gets it from the room's state.
  void SetMyInfoIfEmpty(const Kimbo::RummyRoomStateInfo& info);
  // Finds out which discard the current player can steal, if any.
  void UpdateStealableDiscard(const std::string& turnPlayerId, bool mustFindLastDiscard);
  void ClearStealableDiscard();  // the last discard can no longer be stolen
  // Lets the room's owner invite players while a seat is free. Closes the invitation popup when the table is full.
  void UpdateInviteButtonAndPopup();
  Routine FreeSeatAfterResult(int seat);  // see Proc_RemovePlayer
  Routine ShowRoomState(Kimbo::RummyRoomStateInfo info);
  Routine ShowOwnCards(Kimbo::RummyPlayerHandInfo hand);
  Routine PlayOwnGreeting();
  Routine DoPlayerJoin(Kimbo::RummyPlayerJoinNoti data);
  Routine DoPlayerLeave(Kimbo::RummyPlayerLeaveNoti data);
  Routine ShowLeaveRequest(int seat, bool isReserve);
  Routine ShowDisconnected(int seat, bool isDisconnect);

  // ---- a hand
  // Clears the table and deals the cards. The first turn begins with the server's next message. If the other players or
  // the local player's cards are missing, requests the state of the room instead.
  Routine DoStartGame(Kimbo::RummyGameStartedNoti data);
  Routine DoNextTurn(Kimbo::RummyPlayerNextTurnNoti data, double receivedAt);  // `receivedAt`: by GameTime()
  Routine DoPlayerDrawcard(Kimbo::RummyPlayerDrawCardNoti data);
  Routine DoPlayerDiscardCard(Kimbo::RummyPlayerDiscardNoti data);
  Routine DoPlayerStealCard(Kimbo::RummyPlayerStealCardNoti data);
  Routine DoPlayerLaydownCard(Kimbo::RummyPlayerLayDownNoti data);
  Routine DoPlayerLayOffCard(Kimbo::RummyPlayerLayOffNoti data);
  Routine DoPlayerRummy(Kimbo::RummyPlayerRummyNoti data);  // lays down the cards; DoGameEnd shows the banner
  Routine ReplacePartnersOfStolenCard(RummyCard stolenCard, RummyCards newPartners);
  void UpdateLaydowedMelds(RummyCards layoffCards);  // adds cards that were laid off to `laydownedMelds_`
  void StartWaitingForReply();                       // disables the local player's buttons
  // Used after the local player's own move, so that newly enabled buttons accept the next tap immediately.
  void RefreshButtonsAndAcceptTaps();

  // ---- the end of a hand, see game_manager_end.cpp
  using Results = std::vector<Kimbo::RummyPlayerResult>;
  // Returns the id of the player who declared a rummy with nine cards, or an empty string.
  static std::string GetPlayerHaveRummy(const Results& results);
  // Returns the id of the player who declared a rummy with ten cards, or an empty string.
  static std::string GetPlayerHavePerfectRummy(const Results& results);
  Routine DoMoneyChanged(Kimbo::RummyMoneyChangeNoti data);  // does not wait for the animation
  Routine DoGameEnd(Kimbo::RummyGameEndNoti data);           // does not wait until the result is over
  Routine MoveChips(Results results);                        // from the losers to the winner
  void ShowRankingAndSetStarter(Results results);  // shows the list of results; the winner may start the next hand
  // Sets the player's gold and shows the change at the seat. If `isResult` is true, the change stays visible until the
  // next hand.
  void ShowMoney(const std::string& playerId, int64_t changeAmount, int64_t remainMoney, bool isResult);
  void HideResult();                // also removes the chips and all effects
  void ResetGame();                 // clears the table for the next hand and calls SendGameReady a second later
  void ClearTableAndReportReady();  // called at the end of the result; also updates the buttons
  void SendGameReady();             // tells the server that this client is ready for the next hand
  static void PlayOwnResultSounds(const Kimbo::RummyPlayerResult& own);

  // ---- voices, by the sex of the speaking player
  static std::string RandomVoice(const std::string& playerId, const std::vector<std::string>& names);
  static void PlayRandomVoice(const std::string& playerId, const std::vector<std::string>& names);

  RummyRoomType roomType_ = RummyRoomType::MISSION_CHAIN;
  int numberOfPlayingUser_ = 0;  // players in the current hand; 0 after its result has been cleared
  int remainDeckCards_ = 52;     // see DrawsLeft
  int missionMulti_ = 1;
  std::string missionID_;  // see MissionPlayerId
  std::string currentTurnPlayerID_;
  std::string starterID_;  // the player who started the current hand, or may start the next one
  Kimbo::RummyPlayerState userState_ = Kimbo::WAIT;  // see UserState
  Ref<RummyCardUI> currentDiscardCard_;              // see StealableDiscard
  // The room's state does not say which discard was the last. So the next turn looks for it on the table.
  bool mustFindLastDiscard_ = false;
  std::vector<RummyMeld> laydownedMelds_;
  RummyCards stolenCards_;
  int drawTurnDuration_ = 1000, discardTurnDuration_ = 1000;  // milliseconds
  double resultEndsAt_ = 0;                                   // by GameTime()
  bool isAbleToStart_ = false;  // no hand is being played, so the starter can start the next one
  Kimbo::RummyPlayerState stateBeforeRequest_ = Kimbo::WAIT;
  // The local player's two cards in the request to steal a discard, or to change the meld of a stolen card.
  RummyCards stealCards_, pendingEditPartners_;
  std::vector<Routine> routinesAwaitingTable_;  // start when the table's scene is open
  RunningRoutine moveChipsRoutine_;
  FIELDS(RummyGameManager, Component)
};

}  // namespace plazio
