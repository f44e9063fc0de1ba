// The course of the Mau binh table: who comes and goes, when a game begins, is arranged and ends, and the ways out.
#pragma once
#include "core/check_no_input.h"
#include "games/maubinh/arrange_controller.h"
#include "games/maubinh/controls.h"
#include "games/maubinh/deck.h"
#include "games/maubinh/seat_manager.h"
#include "protocol/RoomCommonProto.pb.h"
#include "session/reconnect_manager.h"
#include "table/chat_manager.h"
#include "table/procedure_manager.h"
#include "toolkit/indicator.h"

namespace plazio {

class MBGameManager : public Singleton<MBGameManager>, public IChatRequest, public IRequestNoInput {
 public:
  static constexpr const char* HELP_POPUP_NOT_SHOW_KEY = "tuvo_helppopupnotshowkey";  // 1: only when he asks for it
  static inline bool isInitScene = true;  // he comes from the lobby; false when the table begins anew after a drop

  int64_t SeedMoney() const { return roomInfo_.seed_money(); }

  // ---- from the server
  void UpdateRoomInfo(const Common::RoomInfoReply& reply);
  void AddPlayerToRoom(const Common::AddRoomPlayerInfoToC& added);
  void PlayerExitRoom(const Common::ExitRoomToC& exit);
  void BossCanStartGame(const Aiocommon::AIOBossCanStartGameNoti&) { controls_->ShowStart(true); }
  void StartGame(const Common::StartGameToC& start);
  void NaturalNoti(const Common::MBNaturalNoti&) {}  // for the log: all see it when the hands are opened
  void ReMainTimeNoti(const Common::MBRemainTimeNoti& notice);
  void CardArrangementUpdateRes(const Common::MBCardArangementUpdateRes& answer);
  void SubmitCardRes(const Common::MBSubmitCardRes& answer);
  void SubmitCardUpdateNoti(const Common::MBSubmitCardUpdateNoti& notice);
  void EndGameNoti(const Common::MBEndGameNoti& message);
  void Disconnect(const Common::DisconnectRoomToC& message);
  void KickOut(const Aiocommon::AIOKickOutToC&);
  void ShowChannelUserList(const Common::ChannelUserListToC& users);
  void PlayerInviteResult(const Common::PlayerInviteResultToC& result);
  void ChatMessage(const Common::ChatMessageToC& said);
  void Emoticon(const Common::EmoticonToC& said);
  void ExpressFeeling(const Common::ExpressFeelingToC& felt);
  void OnReconnect(ConnectResult result);

  void ReloadGame();  // the server tells of somebody who does not sit here, or nothing at all

  // ---- from the player
  void RequestStartGame();
  void RequestExitGame(bool isPause);
  void RequestInvite();
  void RequestChat(const std::string& text) override;
  void RequestEmoticon(int index) override;
  void RequestNoInput(bool) override {}  // the arranging time ends by itself

  void OnActive() override;
  void OnFirstFrame() override;
  void OnInactive() override;
  void OnPause(bool isPaused) override;

 private:
  using Return = ProcedureManager::Return;
  void ExitRoom(Return where);
  void RemovePlayer(const Common::ExitRoomToC& exit);
  void CheckAbleToStart();
  void CheckAbleToInvite();
  bool IsRoomPlaying() const;
  void Welcome();  // whoever comes from the lobby
  void ShowRunningGame();
  void RequestSubmitCards(const MBCardArrangement& cards);

  Common::MBRoomInfo roomInfo_;  // its state follows the room's information and each start, not the end of a game
  Busy inviting_;
  Ref<MBSeatManager> seatManager_;
  Ref<MBDeckController> deckController_;
  Ref<MBArrangeCardController> arrange_;
  Ref<MBUIController> controls_;
  Ref<CheckNoInput> checkNoInput_;
  FIELDS(MBGameManager, Component, seatManager_, deckController_, arrange_, controls_, checkNoInput_)
};

}  // namespace plazio
