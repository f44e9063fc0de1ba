// Base class of the two lobbies: GameLobbySceneManager for the apps with a single game, and AllInOneLobbySceneManager
// for the all-in-one app. It takes the player from the login scene into a channel and to a table. After a lost
// connection, it returns them to where they were. The subclasses decide what is shown. The lobby's state is kept while
// the player is at a table, so that they return to the same channel.
#pragma once
#include "core/game_ids.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "net/user_agent.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "session/network.h"
#include "session/reconnect_manager.h"
#include "toolkit/config_records.h"
#include "toolkit/indicator.h"

namespace plazio {

enum class eLobbyState {
  Space,  // before the player enters a lobby or, in Tien len, chooses a mode
  InLobby,
  InChannel,  // also while the player is at a table
  InGame      // never set
};
BOOST_DESCRIBE_ENUM(eLobbyState, Space, InLobby, InChannel, InGame)

class LobbySceneManager : public Singleton<LobbySceneManager>, public IEscapeSignalReceiver {
 public:
  // ---- the state, which is kept until the app ends
  static void SetState(eLobbyState state, const std::string& whereCall);  // logs `whereCall`, the caller
  static void SetState(int state);                                        // does not log; an unknown number means Space
  static eLobbyState GetState() { return *lobbyState_; }
  static constexpr auto& isTestMode = plazio::isTestMode;  // true if developers view the lobby without a server
  // Sets the state in which the lobby opens after a login: Space for Tien len and the all-in-one app, otherwise
  // InLobby. `logsAsLoginReply` only changes the log's text.
  static void SetStateAfterLogin(bool logsAsLoginReply);
  // Stores a message about the table that the player is leaving. The lobby shows it as an alert.
  static void AddReserveMessagePopup(const std::string& text);

  // ---- events for the lobby's panels, which this app may not have
  static inline Event<> lobbySceneOpened;  // also raised after a table
  // The argument has the channel's users and stakes. The all-in-one app never raises this event.
  static inline Event<const Common::EnterChannelToC&> channelEntered;
  static inline Event<> friendRankingReloadRequested;
  bool isSkipRankChangePopup = false;  // skips the next popup about a new rank, because another popup is open

  // ---- entering a channel and a room; see lobby_rooms.cpp
  using EnteredCallback = std::function<void(const Common::EnterChannelToC&)>;
  // Enters a channel, where `onEntered` requests a room. Without `onEntered`, the player joins any room. An empty
  // `channelID` returns the player to the channel in which the server still has them. They then join a room only if
  // `onEntered` requests one. If the connection is lost before the player has a seat, the last request is repeated
  // after the reconnect.
  void ReqEnterChannel(const std::string& channelID, EnteredCallback onEntered = {});
  void ReqExitChannel();  // the reply shows the lobby
  // Joins the room. The all-in-one app enters the invitation's channel first.
  virtual void AcceptInvitation(const Common::PlayerInviteToC& invitation) = 0;

  // ---- requests for a room in the current channel; the reply opens the table, or an alert says why that is impossible
  void ReqCreateRoom(int64_t stake, int roomType, int bettingRule, int maxUser, const std::string& password);
  void ReqJoinRoom(const std::string& roomID, const std::string& password);
  void ReqAutoJoinRoom(int64_t stake, int roomType, int bettingRule);  // lets the server choose a room

  // ---- requests of panels, popups and tables
  virtual void ReqEnterLobby(GameType game);  // AIO and None mean the lobby of the all-in-one app
  virtual void ReqChangeTienlenGameType();    // switches to the other lobby of Tien len; only in the all-in-one app
  void ReqUserInfo();                         // requests the player's own record; the reply updates MyInfo
  // Requests the player's balances, their results in a game, or both. `gameID` comes from GetChannelIDPrefix().
  void ReqUserInfoRefresh(Common::UserInfoRefreshRequest::eRefreshCode type, const std::string& gameID);
  // Requests the player's balances. Does nothing during a reconnect, which requests them anyway.
  void RefreshBalances();
  // The next two requests also change MyInfo, without waiting for the reply.
  void ReqSettingUpdate(const Common::SettingInfo& settings);
  void ReqCommentUpdate(const std::string& comment);

  void ReqCurrentVIP();    // requests the player's VIP level; the reply only updates MyInfo
  void ReqFreeGold();      // claims free gold and shows the result
  void TryResumConnect();  // enters the lobby if the player is in none; called before requests that need a lobby
  int GetCurrentChannelID() const { return currentChannelId_; }  // the type, not the id, of the channel entered last
  virtual void OnBtnGiftBoxTab();       // shows the player's gifts; called by code, not by the tab's button
  virtual void OnBtnChannelUserList();  // only the all-in-one app has this list
  virtual void CheckGuestNoti();        // shows guests the button for linking their account; only in the all-in-one app
  virtual void OnNetworkDisconnect(const std::string& reason);  // unused
  // Makes this the current game and shows its lobby, but does not ask the server to let the player in.
  void SetGameAndShowLobby(GameType game);
  virtual void UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency);  // stores the balances in MyInfo
  // The action runs once after the next reconnect, unless the reconnect opens another scene. A later call replaces the
  // action.
  void SetReserveReconnectAction(std::function<void()> action) { reserveReconnectAction_ = std::move(action); }

  void AwakeEx() override;  // turns on automatic reconnects, except in test mode
  void OnActive() override;
  void OnFirstFrame() override;  // shows the screen that belongs to the state and sends its requests
  void OnInactive() override;
  void OnDestroyed() override;      // cancels the downloads of pictures
  void OnReceiveEscape() override;  // leaves the channel; in the lobby, asks whether to quit the app

 protected:
  // ---- display
  virtual void ShowGameModeUI() = 0;          // the choice of a game, or of a mode of Tien len
  virtual void ShowInLobbyUI() = 0;           // the channels of the current game
  virtual void OnReturnedFromTable() = 0;     // called when this scene opens after a table
  virtual void OnReconnectedInChannel() = 0;  // not called if the player was waiting for a seat
  static void ApplyGameStyles();              // updates labels and pictures that differ between games
  void ShowBanner();                          // shows or hides the banners, depending on the configuration
  static void ShowGameEndPopup();             // asks whether to quit the app

  // ---- entering the app and a lobby
  void ReqEnterApp();  // makes the server send the player's record and the lobby's data
  virtual void RcvEnterApp(const Common::EnterAppRes& reply);      // shows popups, but enters no lobby
  virtual void GetTopPopup();                                      // requests the server's advertising popups
  virtual void RcvEnterLobby(const Common::EnterLobbyRes& reply);  // only shows stored messages
  // Returns the player to their table, channel or lobby. If the reconnect failed, opens the login scene.
  virtual void OnReconnect(ConnectResult result);
  virtual void StopRepeateLogic() {}  // called when the player is banned; stops repeated requests
  void ShowReserveMessagePopup();     // shows the messages from AddReserveMessagePopup()

  // ---- entering a channel and a room
  // Calls OnChannelEntered() and then the request's `onEntered`, or shows why the server refused the channel.
  virtual void RcvEnterChannel(const Common::EnterChannelToC& reply);
  // Called when the player is in the channel and the state is InChannel.
  virtual void OnChannelEntered(const Common::EnterChannelToC& reply) = 0;
  virtual void JoinAnyRoom(const Common::EnterChannelToC& channel) = 0;  // lets the server choose a room
  // Shows an alert with the reason. Takes the player back to the lobby if they wanted to return to their channel
  // (`isReturn`) and the state is still InChannel.
  virtual void HandleChannelRefusal(const std::string& reason, bool isReturn);
  void SendExitChannel(SendMode sendMode);                           // shows the busy overlay until the reply
  virtual void RcvExitChannel(const Common::ExitChannelToC& reply);  // shows the lobby, or an error
  virtual Common::JoinRoomInfo MakeJoinInfo(int64_t stake, int roomType, int bettingRule) const;
  virtual bool CreatesRoomIfNoneFits() const { return false; }  // sent with requests that let the server choose a room
  // Opens the table. The subclasses decide what happens if no room was found.
  virtual void RcvAutoJoinRoom(UserAgent&, AutoJoinRoomResultType result, const std::string& roomId,
                               const Payload& payload) = 0;
  // Opens the table, or shows why that is impossible. Ignores `result`, because the payload says more.
  void RcvJoinRoom(UserAgent&, bool result, const std::string& roomId, const Payload& payload);
  // Opens the new room's table, or shows why the room could not be created.
  void RcvCreateRoom(UserAgent&, bool result, const std::string& roomId, const Payload& payload);
  virtual std::string CreateRoomErrorText(const Common::CreateRoomResult& result) const;
  // The error for a room whose table cannot be opened, because its game is not in this app or not downloaded.
  virtual const char* OpenTableErrorTextKey() const { return "@Lobby_NoTable"; }
  virtual void HandleJoinFailure(const std::string& text) = 0;  // shows the text, and may leave the channel
  // The server ended the session, for example because another device signed in. Opens the login scene.
  virtual void RcvForceLogoutNoti(UserAgent&, const Payload& payload);
  virtual void RcvUserInfo(const Common::UserInfoReply& reply) = 0;  // MyInfo already contains the record

  // Shows the busy overlay with its Cancel button. Cancelling closes the connection, so that no reply to an earlier
  // request can arrive. After the reconnect, the player leaves any room that they have joined in the meantime, and the
  // lobby is loaded again.
  void BeginCancellableWait(BusyIndicator& busy);
  // Opens the table, or shows why the player could not join. `messageName` is for the log.
  void HandleJoinResult(const Payload& payload, const char* messageName);
  virtual void LoadGameScene();   // opens the table's scene, unless a running reconnect will do it
  void HandleOpenTableFailure();  // leaves a room whose table cannot be opened, and shows an error
  void RequestCurrentGameLobby();
  void ChangeStateInLobby();  // sets the state InLobby and shows the lobby

  // Returns the requested channel's id. If that is empty, returns the id of the channel that the player entered last.
  std::string RequestedOrLastChannelId() const;
  bool isInitialized_ = false;  // true after the reply to ReqEnterApp(); in the all-in-one app, also after a table
  BusyIndicator enteringAppOrLobby_;  // while the player enters the app, or changes lobbies in the all-in-one app
  BusyIndicator changingChannel_;     // while the player enters or leaves a channel
  BusyIndicator joiningRoom_;         // while the player creates or joins a room
  bool isLeavingChannel_ = false;     // true until the reply to ExitChannelToS
  bool hasCancelledWait_ = false;     // if true, the lobby is loaded again after the reconnect
  int currentChannelId_ = 0;          // see GetCurrentChannelID

 private:
  static bool IsLoggedIn();    // false during a reconnect, and if another device took over the session
  void EndAllWaits();          // hides the busy overlay
  Routine ReloadLobbyScene();  // first waits until the server has handled all earlier messages
  // Shows the busy overlay for a request that creates or joins a room. If the connection is lost before the reply,
  // `repeatRequest` is called when the player is back in the channel.
  void BeginRoomRequest(std::function<void()> repeatRequest);
  void RcvRoomRefused(const std::string& reason);  // `reason` is the text to show

  // ---- the player's own data
  void ListenToPlayerData();
  void RcvUserCurrencyInfo(const Common::UserCurrencyInfoReply& reply);
  // Shows what the player won or lost in a hand that ended while they were disconnected.
  void RcvDisconnectInfo(const Common::DisconnectInfoReply& reply);
  // The next two functions show the new level and reload the friends' ranking.
  void RcvUpgradeVip(const Common::UpGradeVipReply& reply);
  void RcvDowngradeVip(const Common::DownGradeVipReply& reply);

  void RcvDailyVipBonus(const Common::DailyVipBonusReply& reply);  // shows the reward for the player's VIP level

  static inline PerRun<eLobbyState> lobbyState_;
  static inline PerRun<std::vector<std::string>> reservePopupMessages_;
  struct ChannelRequest {
    std::string channelID;      // empty to return to the channel in which the server still has the player
    EnteredCallback onEntered;  // requests a room; may be empty
  };
  // The request to repeat after a reconnect. While the player waits for a room, this request returns to the current
  // channel, and its `onEntered` requests the room again.
  ChannelRequest lastChannelRequest_;
  std::function<void()> reserveReconnectAction_;
};

void RefreshBalancesInLobby();  // does nothing if no lobby is open
// Updates the player's balances from a reply. The all-in-one lobby may then say how to get more gold.
void UpdateCurrency(const Common::UserCurrencyInfo& currency);
// Returns a callback that calls UpdateCurrency() when a popup about new gold closes. If the player's gold changed while
// the popup was open, `currency` is outdated, and the callback requests the balances from the server instead.
std::function<void()> DeferredCurrencyUpdate(const Common::UserCurrencyInfo& currency);

}  // namespace plazio
