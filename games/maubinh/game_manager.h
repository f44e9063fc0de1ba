// The course of the Mau binh table: who comes and goes, and when a game begins, is arranged and ends.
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
  static constexpr const char* HELP_POPUP_NOT_SHOW_KEY = "tuvo_helppopupnotshowkey";  // 1: only when he asks for it
  // He comes from the lobby; false when the table begins anew after a drop.
  static inline PerRun<bool> isInitScene{true};

  MBRoomRules Rules() const { return RulesOf(roomInfo_.room_type(), roomInfo_.seed_money()); }

  // ---- from the server
  void UpdateRoomInfo(const Common::RoomInfoReply& reply);
  void AddPlayerToRoom(const Common::AddRoomPlayerInfoToC& added);
  void StartGame(const Common::StartGameToC& start);
  void NaturalNoti(const Common::MBNaturalNoti&) {}  // all see it when the hands are opened
  void ReMainTimeNoti(const Common::MBRemainTimeNoti& notice);
  void CardArrangementUpdateRes(const Common::MBCardArangementUpdateRes& answer);
  void SubmitCardRes(const Common::MBSubmitCardRes& answer);
  void SubmitCardUpdateNoti(const Common::MBSubmitCardUpdateNoti& notice);
  void EndGameNoti(const Common::MBEndGameNoti& message);

  // ---- what is the same in every room, see IRoom
  PlayerCanvasUI* GetPlayerUI(int seat) const override;
  bool IsSpectator(int seat) const override;
  void AddProc(Routine procedure) override;
  void StopProcedure(bool isClear) override;
  void LeaveRoom() override;
  Routine Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) override;
  void ExitReservePlayer(int seat, bool isReserve) override;
  void Disconnect(int seat, bool isDisconnect) override;
  void BossCanStartGame() override { controls_->ShowStartButton(true); }

  void ShowStatus();  // what the player waits for, if he does
  void ReloadGame();  // the server tells of somebody who does not sit here, or nothing at all

  // ---- from the player
  void RequestStartGame();
  void RequestExitGame(bool isPause);

  void OnActive() override;
  void OnFirstFrame() override;
  void OnInactive() override;
  void OnPause(bool isPaused) override;

 private:
  void OnVisibilityChange(bool /*isFocus*/) {}
  void OnReconnect(ConnectResult result);
  void CheckAbleToStart();
  void CheckAbleToInvite();
  bool IsRoomPlaying() const;
  bool IsDealt() const;  // cards lie on the table
  std::string StatusText() const;
  void GreetPlayer();  // whoever comes from the lobby
  void ShowRunningGame();
  void RequestSubmitCards(const MBCardArrangement& cards);

  Common::MBRoomInfo roomInfo_;  // its state follows the room's information and each start, not the end of a game
  Ref<MBSeatManager> seatManager_;
  Ref<MBDeckController> deckController_;
  Ref<MBArrangeCardController> arrange_;
  Ref<MBUIController> controls_;
  FIELDS(MBGameManager, Component, seatManager_, deckController_, arrange_, controls_)
};

}  // namespace plazio
