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
  void UpdateRoomInfo(const Common::RoomInfoReply& reply);  // leaves the table if the player has no seat in the reply
  void AddPlayerToRoom(const Common::AddRoomPlayerInfoToC& added);
  void StartGame(const Common::StartGameToC& start);
  void IgnoreNaturalNoti(const Common::MBNaturalNoti&) {}       // naturals are only shown when the hands are revealed
  void ReMainTimeNoti(const Common::MBRemainTimeNoti& notice);  // starts or corrects the time to arrange
  // The reply to an exchange of two cards.
  void CardArrangementUpdateRes(const Common::MBCardArangementUpdateRes& reply);
  void SubmitCardRes(const Common::MBSubmitCardRes& reply);  // the reply after the player has pressed Done
  void SubmitCardUpdateNoti(const Common::MBSubmitCardUpdateNoti& notice);  // a player has finished arranging
  void EndGameNoti(const Common::MBEndGameNoti& message);

  // ---- IRoom, which all games implement
  PlayerCanvasUI* GetPlayerUI(int seat) const override;
  bool IsSpectator(int seat) const override;
  void AddProc(Routine procedure) override;
  void StopProcedure(bool isClear) override;  // removes all queued actions
  void LeaveRoom() override;                  // called when the player leaves the table; sends nothing
  Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) override;
  void ExitReservePlayer(int seat, bool isReserve) override;  // `isReserve`: the player leaves after this game
  void Disconnect(int seat, bool isDisconnect) override;      // marks a player whose connection is lost
  void BossCanStartGame() override { controls_->ShowStartButton(true); }

  void ShowStatus();  // shows what the player is waiting for, if anything
  // Reconnects, so that the table opens again with the server's state. Called after a message with an unknown player,
  // and if the server does not reply.
  void ReloadGame();

  // ---- requests to the server
  void RequestStartGame();
  void RequestExitGame(bool isPause);  // `isPause`: because the app goes to the background

  void OnActive() override;
  void OnFirstFrame() override;
  void OnInactive() override;
  void OnPause(bool isPaused) override;

 private:
  void OnVisibilityChange(bool /*isFocus*/) {}  // OnPause leaves the table
  void OnReconnect(ConnectResult result);       // only writes to the log
  void CheckAbleToStart();                      // hides the start button if the player can't start the game
  // Updates the invite button. If the table is full, closes the invitation popup.
  void CheckAbleToInvite();
  bool IsRoomPlaying() const;    // stays true after the end of a game, see `roomInfo_`
  bool AreCardsOnTable() const;  // also while the result is shown
  std::string StatusText() const;
  void PlayGreeting();
  void OpenHelpAutomatically();  // unless the player has turned that off or is already playing
  void ShowRunningGame();        // for a player who enters or returns during a game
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
