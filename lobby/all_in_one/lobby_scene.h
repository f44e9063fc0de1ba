// The lobby of the app for all games: from the choice of a game into its lobby, and from a channel straight to a table.
// The server says which lobby the player is in, and so which game the app is about.
#pragma once
#include "lobby/all_in_one/channel_carousel.h"
#include "lobby/all_in_one/game_select.h"
#include "lobby/channel_users.h"
#include "lobby/lobby_scene.h"
#include "protocol/ServerProto.pb.h"
#include "toolkit/popup_base.h"

namespace plazio {

class AllInOneLobbySceneManager : public LobbySceneManager {
 public:
  void ReqEnterLobby(GameType game) override;
  void ReqChangeTienlenGameType() override;
  void ReqLeaveLobby();
  void ReqLeaveChannel();  // the player's own wish
  void AcceptInvitation(const Common::PlayerInviteToC& invitation) override;
  static void SetStateAIO(int state) { SetState(state); }
  static const std::string& GetCurrentLobbyID() { return *currentLobbyID_; }  // as the server has named it last
  static const char* GetLocationUser() { return "AIO:SPACE"; }
  void OnBtnGiftBoxTab() override;
  void OnBtnChannelUserList() override;
  void CheckGuestNoti() override;
  void UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency) override;
  void AwakeEx() override;
  void OnActive() override;
  void OnFirstFrame() override;
  void OnReceiveEscape() override;

 private:
  // ---- into the lobby of a game
  void ShowGameModeUI() override;
  void ShowInLobbyUI() override;
  void ReturnFromTable() override;
  void OnReconnectedInChannel() override { ReqExitChannel(); }  // no seat has come of it
  void RcvEnterApp(const Common::EnterAppRes& reply) override;
  void GetTopPopup() override;
  void RcvEnterLobby(const Common::EnterLobbyRes& reply) override;
  void RcvExitLobby(const Common::ExitLobbyRes& reply);
  void RcvEnterGame(const Common::EnterGameRes&) {}  // he comes in by the lobby alone
  bool CancelTienlenChange();                        // if there was one
  void Download(GameType game, std::function<void(bool arrived)> finished);
  void UpdateProgress(float part);
  void FinishDownloadAsset();
  void OnReconnect(ConnectResult result) override;

  // ---- what there is beside the games; it lies over them
  void ShowNewsPanel(bool isOpen);
  void OnBtnHome() { ShowNewsPanel(!lobbyRoot_->IsActive()); }
  void OnBtnLinkGuest();
  void OnBtnHideRanking() { ShowNewsPanel(false); }  // both are tabs of one panel
  void OnBtnHideGiftBox() { ShowNewsPanel(false); }
  void RefeshChannelList() { channelListUI_->MakeChannelList(); }
  void RcvUserInfo(const Common::UserInfoReply& reply) override;
  void ScheduleGoldCheck();
  void CheckGold();
  void OfferGoldIfLow(bool hasArrived);

  // ---- to a seat
  void RcvEnterChannel(const Common::EnterChannelToC& reply) override;
  void OnChannelEntered(const Common::EnterChannelToC& reply) override;
  void JoinAnyRoom(const Common::EnterChannelToC& channel) override;
  std::string ShowChannelRefusal(const Common::EnterChannelToC& reply, bool isReturn) override;
  void RcvExitChannel(const Common::ExitChannelToC& reply) override;
  void LoadGameScene() override;
  Common::JoinRoomInfo MakeJoinInfo(int64_t seedMoney, int roomType, int bettingRule) const override;
  bool CreatesRoomIfNoneFits() const override { return true; }
  std::string CreateRoomErrorText(const Common::CreateRoomResult& result) const override;
  const char* NoTableTextKey() const override { return "@Lobby_RoomJoinFail"; }
  void RcvAutoJoinRoom(UserAgent& user, AutoJoinRoomResultType result, const std::string& roomId,
                       const Payload& payload) override;
  void RcvPlayerInvite(const Common::PlayerInviteToC& invitation);
  void ShowJoinFailure(const std::string& text) override;
  void RcvForceLogoutNoti(UserAgent&, const Payload& payload) override;

  static inline PerRun<std::string> currentLobbyID_;
  std::optional<GameType> requestedLobby_;
  std::optional<GameType> gameBeforeInvitation_;  // where he was when a friend asked him to the table of another game
  bool isChangingTienlenGameType_ = false, isJoiningAnyRoom_ = false, hasJustEntered_ = false;
  int64_t lastTotalGold_ = 0;  // with what is in the safe
  Ref<PopupBase> goldOffer_;
  Ref<AIOLobbyChannelListUI> channelListUI_;
  Ref<AIOGameSelectMode> gameModeSelectUI_;
  Ref<Object> lobbyRoot_, loadingPage_, linkGuest_;
  Ref<Label> progressLabel_, shopBonusGold_;
  Ref<Sprite> progressSprite_;
  Ref<LobbyChatManager> chatManager_;
  FIELDS(AllInOneLobbySceneManager, Component, channelListUI_, gameModeSelectUI_, lobbyRoot_, loadingPage_, linkGuest_,
         progressLabel_, shopBonusGold_, progressSprite_, chatManager_, OnReceiveEscape, OnBtnHome, OnBtnLinkGuest,
         OnBtnChannelUserList, OnBtnHideRanking, OnBtnHideGiftBox, RefeshChannelList)
};

}  // namespace plazio
