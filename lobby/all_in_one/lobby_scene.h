// The lobby of the all-in-one app. The player chooses a game and enters its lobby. A tap on a channel leads directly
// to a table, so this scene never shows the rooms of a channel. The server decides which lobby the player is in. That
// lobby's game becomes the current game.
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
  // `GameType::AIO` is the lobby in which the player chooses a game. Does nothing while the player waits to enter a
  // lobby.
  void ReqEnterLobby(GameType game) override;
  void ReqChangeTienlenGameType() override;  // switches to the other lobby of Tien len
  void ReqLeaveLobby();                      // for a change between the lobbies of Tien len
  void ReqLeaveChannel();  // like ReqExitChannel(), but sends the request only after the replies to earlier ones
  // Enters the channel of the invitation, which may belong to another game, and joins the room.
  void AcceptInvitation(const Common::PlayerInviteToC& invitation) override;

  void OnBtnGiftBoxTab() override;       // also opens the news panel
  void OnBtnChannelUserList() override;  // opens the popup with the players in the lobby and its game's channels
  void CheckGuestNoti() override;        // shows guests the button for linking their account
  void UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency) override;  // also updates the safe's balance
  void AwakeEx() override;  // shows the loading page if the game has to be downloaded first
  void OnActive() override;
  void OnFirstFrame() override;  // enters the app or, after a table, shows the current game's channels
  // Called for the back key. Closes the news panel, leaves the channel or the game, or asks whether to quit.
  void OnReceiveEscape() override;

  // ---- not used by the app
  static void SetStateAIO(int state) { SetState(state); }                     // `state` is the number of an eLobbyState
  static const std::string& GetCurrentLobbyID() { return *currentLobbyID_; }  // the lobby that was entered last
  static const char* GetLocationUser() { return "AIO:SPACE"; }  // the location of players who are in no game's lobby

 private:
  // ---- entering a game's lobby
  void ShowGameModeUI() override;       // only hides the current lobby; RcvEnterLobby() then shows the games
  void ShowInLobbyUI() override;        // shows the current game's channels, or all games if there is none
  void OnReturnedFromTable() override;  // shows all channels, although the server still has the player in one
  void OnReconnectedInChannel() override { ReqExitChannel(); }  // players can do nothing there without a table
  void RcvEnterApp(const Common::EnterAppRes& reply) override;  // requests a lobby, after a download if one is needed
  // Requests the advertising popups. An app for a single game, which can also use this scene, does so only if the
  // player has already entered the lobby.
  void GetTopPopup() override;
  // Shows the lobby that the server chose. After a refusal, shows an alert and may request a lobby again.
  void RcvEnterLobby(const Common::EnterLobbyRes& reply) override;
  void RcvExitLobby(const Common::ExitLobbyRes& reply);  // enters the other lobby of Tien len, or the same one again
  void RcvEnterGame(const Common::EnterGameRes&) {}      // not needed: entering the lobby is enough
  // If the player was changing between the lobbies of Tien len, selects a mode of the current lobby again and returns
  // true.
  bool CancelTienlenModeChange();
  // Shows the loading page, which stays open until RcvEnterLobby() hides it.
  void Download(GameType game, std::function<void(bool isSuccessful)> onFinished);
  void UpdateProgress(float fraction);
  void FinishDownloadAsset();  // enters the lobby after the first launch's download, even if that failed
  void OnReconnect(ConnectResult result) override;  // also repeats a lobby request whose reply was lost

  // ---- the panel with news, gifts and chat, which opens over the games
  // Opening the panel also updates its banners and requests the friends' ranking if that is missing.
  void SetNewsPanelOpen(bool isOpen);
  void OnBtnHome() { SetNewsPanelOpen(!lobbyRoot_->IsActive()); }
  void OnBtnLinkGuest();  // opens the options popup, in which guests can link their account
  void RcvUserInfo(const Common::UserInfoReply& reply) override;  // only writes to the log
  void ScheduleLowGoldCheck();                                    // calls CheckForLowGold() half a second later
  // Calls OfferGoldIfLow() if the gold changed or the player just entered the lobby. In the latter case, waits until no
  // other popup is open.
  void CheckForLowGold();
  // If the player has less than 5,000 gold, including the safe, opens a popup that says how to get more. If they can
  // get gold for free, the popup opens only if `isAfterEntering` is true, not after each loss.
  void OfferGoldIfLow(bool isAfterEntering);

  // ---- not used by the app
  void OnBtnHideRanking() { SetNewsPanelOpen(false); }
  void OnBtnHideGiftBox() { SetNewsPanelOpen(false); }
  void RefeshChannelList() { channelListUI_->MakeChannelList(); }  // does not load the channels again

  // ---- entering a channel and a room
  // Stores the channel as the player's location, even if the server refused to let the player in. Then joins a room of
  // the channel, or shows the reason for the refusal.
  void RcvEnterChannel(const Common::EnterChannelToC& reply) override;
  // Shows nothing, because the player joins a room next. An invitation to another game changes the current game.
  void OnChannelEntered(const Common::EnterChannelToC& reply) override;
  void JoinAnyRoom(const Common::EnterChannelToC& channel) override;  // lets the server choose or create a room
  // Shows an alert with the reason. Ignores `isReturn`, because this lobby shows no channel in which the player could
  // stay.
  void HandleChannelRefusal(const std::string& reason, bool isReturn) override;
  // After an invitation to another game, also returns to the previous game's lobby.
  void RcvExitChannel(const Common::ExitChannelToC& reply) override;
  void LoadGameScene() override;  // opens the table's scene; first downloads the game if it is missing
  // Also fills in the current game.
  Common::JoinRoomInfo MakeJoinInfo(int64_t stake, int roomType, int bettingRule) const override;
  bool CreatesRoomIfNoneFits() const override { return true; }
  std::string CreateRoomErrorText(const Common::CreateRoomResult& result) const override;
  const char* OpenTableErrorTextKey() const override { return "@Lobby_RoomJoinFail"; }
  // Opens the table, in a room that the server has found or created.
  void RcvAutoJoinRoom(UserAgent& user, AutoJoinRoomResultType result, const std::string& roomId,
                       const Payload& payload) override;
  void RcvPlayerInvite(const Common::PlayerInviteToC& invitation);  // opens the popup with the invitation
  void HandleJoinFailure(const std::string& text) override;         // shows the text and leaves the channel
  // Shows why the session ended, then opens the login scene.
  void RcvForceLogoutNoti(UserAgent&, const Payload& payload) override;

  static inline PerRun<std::string> currentLobbyID_;
  std::optional<GameType> requestedLobby_;        // the game whose lobby was requested, until the server replies
  std::optional<GameType> gameBeforeInvitation_;  // set while the player follows an invitation to another game
  bool isChangingTienlenGameType_ = false;        // the player is changing between the two lobbies of Tien len
  bool isJoiningAnyRoom_ = false;                 // the server chooses the room
  bool hasJustEnteredLobby_ = false;              // true until CheckForLowGold() checks the gold
  int64_t lastTotalGold_ = 0;                     // the gold at the last check, including the safe
  Ref<PopupBase> goldOffer_;                      // the popup of OfferGoldIfLow(), while it is open
  Ref<AIOLobbyChannelListUI> channelListUI_;
  Ref<AIOGameSelectMode> gameModeSelectUI_;  // the screen with the tiles of all games
  Ref<Object> lobbyRoot_;                    // the panel with news, gifts and chat
  Ref<Object> loadingPage_;                  // shows a download's progress
  Ref<Object> linkGuest_;                    // the button for linking a guest's account
  Ref<Label> progressLabel_;
  Ref<Sprite> progressSprite_;         // the bar on the loading page
  Ref<Label> shopBonusGold_;           // in percent
  Ref<LobbyChatManager> chatManager_;  // the chat in the news panel
  FIELDS(AllInOneLobbySceneManager, Component, channelListUI_, gameModeSelectUI_, lobbyRoot_, loadingPage_, linkGuest_,
         progressLabel_, shopBonusGold_, progressSprite_, chatManager_, OnReceiveEscape, OnBtnHome, OnBtnLinkGuest,
         OnBtnChannelUserList, OnBtnHideRanking, OnBtnHideGiftBox, RefeshChannelList)
};

}  // namespace plazio
