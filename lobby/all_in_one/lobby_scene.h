// The lobby of the app for all games. The player chooses a game and enters its lobby. A tap on a channel leads directly
// to a table, so this scene never shows the rooms of a channel. The server decides which lobby the player is in, and
// the present game follows from that.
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
  void ReqChangeTienlenGameType() override;  // switches to the other lobby of Tien len
  void ReqLeaveLobby();                      // after the reply, the client enters a lobby again
  void ReqLeaveChannel();  // like ReqExitChannel(), but the request waits until earlier ones have a reply
  void AcceptInvitation(const Common::PlayerInviteToC& invitation) override;
  static void SetStateAIO(int state) { SetState(state); }  // not used yet; by the number of an eLobbyState
  // Not used yet. Returns the id of the lobby that was entered last.
  static const std::string& GetCurrentLobbyID() { return *currentLobbyID_; }
  // Not used yet. Returns the location of players who are in no game's lobby.
  static const char* GetLocationUser() { return "AIO:SPACE"; }

  void OnBtnGiftBoxTab() override;
  void OnBtnChannelUserList() override;
  void CheckGuestNoti() override;  // shows guests the button for linking their account
  void UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency) override;  // stores the balances in MyInfo
  void AwakeEx() override;
  void OnActive() override;
  void OnFirstFrame() override;
  void OnReceiveEscape() override;

 private:
  // ---- entering a game's lobby
  void ShowGameModeUI() override;  // only hides the present lobby; RcvEnterLobby() then shows the games
  void ShowInLobbyUI() override;   // shows the present game's channels; without a game, the games
  void OnReturnedFromTable() override;
  void OnReconnectedInChannel() override { ReqExitChannel(); }  // without a table, the player can do nothing there
  void RcvEnterApp(const Common::EnterAppRes& reply) override;  // requests a lobby, after a download if one is needed
  void GetTopPopup() override;                                  // requests the portal's advertising popups
  void RcvEnterLobby(const Common::EnterLobbyRes& reply) override;
  void RcvExitLobby(const Common::ExitLobbyRes& reply);  // enters the other lobby of Tien len, or the same one again
  void RcvEnterGame(const Common::EnterGameRes&) {}      // not needed: entering the lobby is enough
  bool CancelTienlenLobbyChange();                       // returns false if the lobby was not being changed
  void Download(GameType game, std::function<void(bool isSuccessful)> onFinished);  // shows the loading page
  void UpdateProgress(float fraction);
  void FinishDownloadAsset();  // enters the lobby after the download at the first launch
  void OnReconnect(ConnectResult result) override;

  // ---- the panel with news, gifts and chat, which opens over the games
  void SetNewsPanelOpen(bool isOpen);
  void OnBtnHome() { SetNewsPanelOpen(!lobbyRoot_->IsActive()); }  // opens or closes the news panel
  void OnBtnLinkGuest();  // opens the options popup, in which guests can link their account
  void OnBtnHideRanking() { SetNewsPanelOpen(false); }             // not used yet; closes the whole news panel
  void OnBtnHideGiftBox() { SetNewsPanelOpen(false); }             // not used yet; closes the whole news panel
  void RefeshChannelList() { channelListUI_->MakeChannelList(); }  // not used yet; updates the cards
  void RcvUserInfo(const Common::UserInfoReply& reply) override;   // only writes to the log
  void ScheduleGoldCheck();
  void CheckGold();
  // If the player has less than 5,000 gold, including the safe, opens a popup that says how to get more. If the
  // player can get gold for free, it opens only after they have entered the lobby, not after each loss.
  // hasEnteredLobby: the player has entered the lobby since the last check.
  void OfferGoldIfLow(bool hasEnteredLobby);

  // ---- entering a channel and a room
  void RcvEnterChannel(const Common::EnterChannelToC& reply) override;
  void OnChannelEntered(const Common::EnterChannelToC& reply) override;
  void JoinAnyRoom(const Common::EnterChannelToC& channel) override;
  std::string ShowChannelRefusal(const Common::EnterChannelToC& reply, bool isReturn) override;
  void RcvExitChannel(const Common::ExitChannelToC& reply) override;
  void LoadGameScene() override;  // opens the table's scene; first downloads the game if it is missing
  Common::JoinRoomInfo MakeJoinInfo(int64_t stake, int roomType, int bettingRule) const override;
  bool CreatesRoomIfNoneFits() const override { return true; }
  std::string CreateRoomErrorText(const Common::CreateRoomResult& result) const override;
  const char* OpenTableErrorTextKey() const override { return "@Lobby_RoomJoinFail"; }
  void RcvAutoJoinRoom(UserAgent& user, AutoJoinRoomResultType result, const std::string& roomId,
                       const Payload& payload) override;
  void RcvPlayerInvite(const Common::PlayerInviteToC& invitation);
  void HandleJoinFailure(const std::string& text) override;  // shows the text and leaves the channel
  void RcvForceLogoutNoti(UserAgent&, const Payload& payload) override;

  static inline PerRun<std::string> currentLobbyID_;  // of the lobby that was entered last; kept after leaving it
  std::optional<GameType> requestedLobby_;            // the game whose lobby was requested, until the server replies
  std::optional<GameType> gameBeforeInvitation_;      // set while the player follows an invitation to another game
  bool isChangingTienlenGameType_ = false;            // between the two lobbies of Tien len
  bool isJoiningAnyRoom_ = false;
  bool hasJustEnteredLobby_ = false;  // until CheckGold() has checked the gold
  int64_t lastTotalGold_ = 0;         // at the last check, including the safe
  Ref<PopupBase> goldOffer_;
  Ref<AIOLobbyChannelListUI> channelListUI_;
  Ref<AIOGameSelectMode> gameModeSelectUI_;  // the screen with the tiles of all games
  Ref<Object> lobbyRoot_;                    // the panel with news, gifts and chat
  Ref<Object> loadingPage_, linkGuest_;
  Ref<Label> progressLabel_, shopBonusGold_;  // shopBonusGold_ shows a percentage
  Ref<Sprite> progressSprite_;
  Ref<LobbyChatManager> chatManager_;
  FIELDS(AllInOneLobbySceneManager, Component, channelListUI_, gameModeSelectUI_, lobbyRoot_, loadingPage_, linkGuest_,
         progressLabel_, shopBonusGold_, progressSprite_, chatManager_, OnReceiveEscape, OnBtnHome, OnBtnLinkGuest,
         OnBtnChannelUserList, OnBtnHideRanking, OnBtnHideGiftBox, RefeshChannelList)
};

}  // namespace plazio
