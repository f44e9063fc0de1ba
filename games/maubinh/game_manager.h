#pragma once
#include "games/maubinh/arrange_controller.h"
#include "games/maubinh/controls.h"
#include "games/maubinh/deck.h"
#include "games/maubinh/rules_settlement.h"
#include "games/maubinh/seat_manager.h"
#include "session/reconnect_manager.h"
#include "table/room_with_chat.h"

namespace plazio {

// Controls the Mau binh table. Handles players who join and leave, and each hand from the deal to the result.
class MBGameManager : public Singleton<MBGameManager>, public RoomWithChat {
 public:
  // Preference. If it is 1, the help no longer opens by itself. Tuvo is the protocol's name for Mau binh.
  static constexpr const char* HELP_POPUP_NOT_SHOW_KEY = "tuvo_helppopupnotshowkey";
  // False if a reconnect opens the table again. Otherwise, the table greets the player and can open the help.
  static inline PerRun<bool> isInitScene{true};

  MBRoomRules Rules() const { return RulesOf(TuvoRoomType(roomInfo_.room_type()), roomInfo_.seed_money()); }

  // ---- messages from the server
  // Leaves the table if the reply has no seat for the local player or no time limit for arranging.
  void UpdateRoomInfo(const Common::RoomInfoReply& reply);
  void AddPlayerToRoom(const Common::AddRoomPlayerInfoToC& added);  // seats the player after the queued actions
  void StartGame(const Common::StartGameToC& start);                // queues the deal and starts the AFK check
  void IgnoreNaturalNoti(const Common::MBNaturalNoti&) {}           // naturals appear only with the result
  // Starts the time to arrange, or corrects the timer. The chat and some popups close at the start.
  void ReMainTimeNoti(const Common::MBRemainTimeNoti& notice);
  void CardArrangementUpdateRes(const Common::MBCardArangementUpdateRes& reply);  // reply to an exchange of cards
  void SubmitCardRes(const Common::MBSubmitCardRes& reply);  // closes the panel if the cards were accepted
  void SubmitCardUpdateNoti(const Common::MBSubmitCardUpdateNoti& notice);  // a player finished arranging
  void EndGameNoti(const Common::MBEndGameNoti& message);                   // closes the panel and queues the result

  // ---- IRoom, which all games implement
  PlayerCanvasUI* GetPlayerUI(int seat) const override;  // null if the seat is free
  bool CanRemoveWithoutQueue(int seat) const override;
  void AddProc(Routine procedure) override;  // runs after the queued actions
  // Removes all queued actions, also if `isClear` is false. A running routine continues to its end.
  void StopProcedure(bool isClear) override;
  void LeaveRoom() override;  // called when the local player leaves the table; sends nothing
  // `bossIndex` and `hostIndex` are the seats of the new boss and the new owner.
  Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) override;
  void ExitReservePlayer(int seat, bool isReserve) override;  // marks a player who leaves after this hand
  void Disconnect(int seat, bool isDisconnect) override;
  void BossCanStartGame() override { controls_->ShowStartButton(true); }

  void UpdateWaitingText();  // hides the text if the local player waits for nothing
  // Reconnects, so that the table opens again with the server's state. Used if a message names an unknown player or the
  // server doesn't reply.
  void ReloadGame();

  // ---- requests to the server
  void RequestStartGame();
  // During a hand, the local player leaves only when the hand is over, and a second request cancels the first one. If
  // `isPause` is true, only tells the server that the app goes to the background; the player keeps the seat.
  void RequestExitGame(bool isPause);

  void OnActive() override;
  void OnFirstFrame() override;  // turns off multi-touch until OnInactive
  void OnInactive() override;
  // When the app goes to the background, tells the server and removes all queued actions. When the app returns,
  // the reconnect loads the table again.
  void OnPause(bool isPaused) override;

 private:
  void OnVisibilityChange(bool /*isFocus*/) {}  // its event is never raised; see OnPause
  void OnReconnect(ConnectResult result);       // only writes to the log; MBNetWork handles the reconnect
  void CheckAbleToStart();                      // can only hide the start button; BossCanStartGame shows it
  void CheckAbleToInvite();                     // also closes the invitation popup if the table is full
  bool IsRoomPlaying() const;                   // stays true after the end of a hand
  bool AreCardsOnTable() const;                 // also during the result
  std::string WaitingText() const;
  void PlayOwnGreeting();
  void OpenHelpAutomatically();  // unless the player is in a hand or chose "don't show again"
  void RestoreCurrentHand();     // shows the cards of a hand in progress
  void RequestSubmitCards(const MBCardArrangement& cards);  // also ends the AFK check

  Common::MBRoomInfo roomInfo_;  // room_state() is not updated at the end of a hand

  Ref<MBSeatManager> seatManager_;
  Ref<MBDeckController> deckController_;
  Ref<MBArrangeCardController> arrange_;
  Ref<MBUIController> controls_;
  FIELDS(MBGameManager, Component, seatManager_, deckController_, arrange_, controls_)
};

}  // namespace plazio
