// The lobby of the app for all games: from the choice of a game into its lobby, and from a channel straight to a table.
// The server says which lobby the player is in, and so which game the app is about.
#pragma once
#include "lobby/channel_users.h"
#include "lobby/lobby_scene.h"
#include "toolkit/popup_base.h"

namespace plazio {

class AllInOneLobbySceneManager : public LobbySceneManager {
 public:
  void ReqEnterLobby(GameType game) override;
  void ReqChangeTienlenGameType() override;
  void OnBtnGiftBoxTab() override;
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
  void RcvEnterApp(const Common::EnterAppRes& reply) override;
  void RcvEnterLobby(const Common::EnterLobbyRes& reply) override;
  void RcvExitLobby(const Common::ExitLobbyRes& reply);
  void Download(GameType game, std::function<void(bool arrived)> finished);
  void UpdateProgress(float part);
  void FinishDownloadAsset();
  void OnReconnect(ConnectResult result) override;
  void StopRepeateLogic() override {}

  // ---- what there is beside the games; it lies over them
  void ShowHome(bool isOpen);
  void OnBtnHome() { ShowHome(!lobbyRoot_->IsActive()); }
  void OnBtnLinkGuest();
  void OnBtnChannelUserList();
  void CheckGuestNoti();
  void RcvUserCurrencyInfo(const Common::UserCurrencyInfoReply& reply);
  void OfferGold(bool isArriving);

  // ---- to a table
  void RcvEnterChannel(const Common::EnterChannelToC& reply) override;
  void RcvExitChannel(const Common::ExitChannelToC& reply) override;
  void LoadGameScene() override;
  void JoinRoomOfFriends();
  void JoinAnyRoom();
  void RcvAutoJoinRoom(UserAgent& user, AutoJoinRoomResultType result, const std::string& roomId,
                       const Payload& payload) override;
  void RcvPlayerInvite(const Common::PlayerInviteToC& invitation);
  void TellNoSeat(const std::string& text) override;
  void RcvForceLogoutNoti(UserAgent&, const Payload& payload) override;

  std::optional<GameType> awaitedLobby_;
  bool isChangingTienlenGameType_ = false, isJoiningAnyRoom_ = false;
  Ref<PopupBase> goldOffer_;
  Ref<Object> loadingPage_, linkGuest_;
  Ref<Label> progressLabel_, shopBonusGold_;
  Ref<Sprite> progressSprite_;
  Ref<LobbyChatManager> chatManager_;
  FIELDS(AllInOneLobbySceneManager, LobbySceneManager, loadingPage_, linkGuest_, progressLabel_, shopBonusGold_,
         progressSprite_, chatManager_, OnBtnHome, OnBtnLinkGuest, OnBtnChannelUserList)
};

}  // namespace plazio
