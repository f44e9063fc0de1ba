// Controls the Mau binh table: players who join and leave, and a game from the deal to the result.
#pragma once
#include "games/maubinh/arrange_controller.h"
#include "games/maubinh/controls.h"
#include "games/maubinh/deck.h"
#include "games/maubinh/rules_settlement.h"
#include "games/maubinh/seat_manager.h"
#include "session/reconnect_manager.h"
#include "table/room_with_chat.h"

namespace plazio {

class MBGameManager : public Singleton<MBGameManager>, public RoomWithChat {
 public:
  // Preference. 1: the help no longer opens by itself. "Tuvo" is Mau binh's name in the protocol.
  static constexpr const char* HELP_POPUP_NOT_SHOW_KEY = "tuvo_helppopupnotshowkey";
  // False if the table is opened again after a reconnect, true if the player comes from the lobby.
  static inline PerRun<bool> isInitScene{true};

  MBRoomRules Rules() const { return RulesOf(roomInfo_.room_type(), roomInfo_.seed_money()); }

  // ---- messages from the server
  // Leaves the table if the player has no seat in the reply, or if the reply has no time limit for arranging.
  void UpdateRoomInfo(const Common::RoomInfoReply& reply);
  void AddPlayerToRoom(const Common::AddRoomPlayerInfoToC& added);  // seats the player after the queued actions
  void StartGame(const Common::StartGameToC& start);       // a game has started: queues the deal, begins the AFK check
  void IgnoreNaturalNoti(const Common::MBNaturalNoti&) {}  // naturals are only shown when the hands are revealed
  // Starts or corrects the time to arrange. When it starts, the chat and some popups close.
  void ReMainTimeNoti(const Common::MBRemainTimeNoti& notice);
  // The reply to an exchange of two cards.
  void CardArrangementUpdateRes(const Common::MBCardArangementUpdateRes& reply);
  void SubmitCardRes(const Common::MBSubmitCardRes& reply);  // the reply after the player has pressed Done
  void SubmitCardUpdateNoti(const Common::MBSubmitCardUpdateNoti& notice);  // a player has finished arranging
  void EndGameNoti(const Common::MBEndGameNoti& message);  // ends the arranging, and queues the reveal of the hands

  // ---- IRoom, which all games implement
  PlayerCanvasUI* GetPlayerUI(int seat) const override;  // null if the seat is free
  bool CanBeRemovedAtOnce(int seat) const override;
  void AddProc(Routine procedure) override;   // runs after the actions that are already queued
  void StopProcedure(bool isClear) override;  // removes all queued actions, also if `isClear` is false
  void LeaveRoom() override;                  // the player leaves the table: removes all queued actions, sends nothing
  // `bossIndex`, `hostIndex`: seats of the new boss and the new owner of the room.
  Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) override;
  void ExitReservePlayer(int seat, bool isReserve) override;  // `isReserve`: the player leaves after this game
  void Disconnect(int seat, bool isDisconnect) override;      // marks a player whose connection is lost
  // The player on this device is the boss, and may start a game now.
  void BossCanStartGame() override { controls_->ShowStartButton(true); }

  void ShowStatus();  // shows what the player is waiting for, if anything
  // Reconnects, so that the table opens again with the server's state. Called after a message with an unknown player,
  // and if the server does not reply.
  void ReloadGame();

  // ---- requests to the server
  void RequestStartGame();
  // Asks to leave the table. During a game, the player leaves after it, and a second request cancels that. `isPause`:
  // because the app goes to the background.
  void RequestExitGame(bool isPause);

  void OnActive() override;              // subscribes to the requests of the panel for arranging
  void OnFirstFrame() override;          // turns off multi-touch, and receives the player's chat messages
  void OnInactive() override;            // turns multi-touch on again
  void OnPause(bool isPaused) override;  // leaves the table when the app goes to the background

 private:
  void OnVisibilityChange(bool /*isFocus*/) {}  // does nothing, because OnPause leaves the table
  void OnReconnect(ConnectResult result);       // only writes to the log
  void CheckAbleToStart();                      // hides the start button if the player can't start the game
  // Updates the invite button. If the table is full, closes the invitation popup.
  void CheckAbleToInvite();
  bool IsRoomPlaying() const;      // stays true after the end of a game, see `roomInfo_`
  bool AreCardsOnTable() const;    // also while the result is shown
  std::string StatusText() const;  // empty if the player is not waiting for anything
  void PlayGreeting();
  void OpenHelpAutomatically();   // unless the player has turned that off or is already playing
  void ShowCardsOfRunningGame();  // for a player who enters or returns during a game
  void RequestSubmitCards(const MBCardArrangement& cards);  // also ends the AFK check

  // The room as the server has described it. When a game ends, room_state() keeps its old value.
  Common::MBRoomInfo roomInfo_;

  Ref<MBSeatManager> seatManager_;
  Ref<MBDeckController> deckController_;
  Ref<MBArrangeCardController> arrange_;
  Ref<MBUIController> controls_;
  FIELDS(MBGameManager, Component, seatManager_, deckController_, arrange_, controls_)
};

}  // namespace plazio
