// Base class of the two lobbies: GameLobbySceneManager for a single game, and AllInOneLobbySceneManager for the
// all-in-one app. It takes the player from the login into a channel and to a table. The subclasses decide what shows.
// The lobby's state outlives the scene, so that the player comes back from a table to the same channel.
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

enum class eLobbyState { Space, InLobby, InChannel, InGame };  // Space: in no game's lobby yet
BOOST_DESCRIBE_ENUM(eLobbyState, Space, InLobby, InChannel, InGame)

class LobbySceneManager : public Singleton<LobbySceneManager>, public IEscapeSignalReceiver {
 public:
  // ---- kept until the app ends
  static void SetState(eLobbyState state, const std::string& whereCall);
  static void SetState(int state);  // by its number, without logging it; an unknown number means Space
  static eLobbyState GetState() { return *lobbyState_; }
  static constexpr auto& isTestMode = plazio::isTestMode;
  // Sets the state in which the lobby opens after a login. isLoginReply only changes the log's text.
  static void SetStateAfterLogin(bool isLoginReply);
  static void AddReserveMessagePopup(const std::string& text);  // a table's message that the next lobby shows

  // ---- events for panels of higher layers, which may be absent
  static inline Event<> lobbyOpened;                                   // also after a table
  static inline Event<const Common::EnterChannelToC&> channelEntered;  // with the channel's users and stakes
  static inline Event<> friendRankingRequested;                        // the friends' ranking has to be loaded again
  bool isSkipRankChangePopup = false;  // skips the next popup about a new rank, because another popup is open

  // ---- entering a channel and a room; see lobby_rooms.cpp
  // Enters a channel, then calls `toSeat`, which requests a room there. Without `toSeat`, the player joins any room.
  // An empty channelID returns the player to their own channel, which the server knows; without `toSeat`, they join no
  // room there. If the connection is lost before the player has a seat, the last request is repeated.
  using EnteredCallback = std::function<void(const Common::EnterChannelToC&)>;
  void ReqEnterChannel(const std::string& channelID, EnteredCallback toSeat = {});
  void ReqExitChannel();
  virtual void AcceptInvitation(const Common::PlayerInviteToC& invitation) = 0;
  void ReqCreateRoom(int64_t seedMoney, int roomType, int bettingRule, int maxUser, const std::string& password);
  void ReqJoinRoom(const std::string& roomID, const std::string& password);
  void ReqAutoJoinRoom(int64_t seedMoney, int roomType, int bettingRule);

  // ---- requests of panels, popups and tables
  virtual void ReqEnterLobby(GameType game);  // AIO and None: the lobby of the all-in-one app
  virtual void ReqChangeTienlenGameType();    // switches to the other lobby of Tien len; only in the all-in-one app
  void ReqUserInfo();
  void ReqUserInfoRefresh(Common::UserInfoRefreshRequest::eRefreshCode type, const std::string& gameID);
  void RequestCurrencyRefresh();  // of the player's balances; does nothing during a reconnect, which requests them too
  void ReqSettingUpdate(const Common::SettingInfo& settings);  // changes MyInfo at once, whatever the reply
  void ReqCommentUpdate(const std::string& comment);           // likewise
  void ReqCurrentVIP();
  void ReqFreeGold();
  void TryResumConnect();  // enters a lobby if the player is in none; for requests that need one
  int GetCurrentChannelID() const { return currentChannelId_; }  // the type of the last channel that was entered
  virtual void OnBtnGiftBoxTab();
  virtual void OnBtnChannelUserList();
  virtual void CheckGuestNoti();  // shows guests the button for linking their account
  virtual void OnNetworkDisconnect(const std::string& reason);
  void ChangeGame(GameType game);  // after the player has entered this game's lobby
  virtual void UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency);
  // The action runs once after the next reconnect, if the player is still in the lobby. A new action replaces it.
  void SetReserveReconnectAction(std::function<void()> action) { reserveReconnectAction_ = std::move(action); }

  void AwakeEx() override;
  void OnActive() override;
  void OnFirstFrame() override;
  void OnInactive() override;
  void OnDestroyed() override;
  void OnReceiveEscape() override;

 protected:
  // ---- display
  virtual void ShowGameModeUI() = 0;  // the choice of a game
  virtual void ShowInLobbyUI() = 0;   // the channels of the present game
  virtual void ReturnFromTable() = 0;
  virtual void OnReconnectedInChannel() = 0;  // called only if the player was not waiting for a seat
  static void ApplyGameTextStyles();          // to labels and pictures that differ between games
  void ShowBanner();                          // or hides it, as the configuration says
  static void ShowGameEndPopup();             // asks whether to quit the app

  // ---- entering the app and a lobby
  void ReqEnterApp();
  virtual void RcvEnterApp(const Common::EnterAppRes& reply);
  virtual void GetTopPopup();  // requests the portal's advertising
  virtual void RcvEnterLobby(const Common::EnterLobbyRes& reply);
  virtual void OnReconnect(ConnectResult result);
  virtual void StopRepeateLogic() {}
  void ShowReserveMessagePopup();

  // ---- entering a channel and a room
  virtual void RcvEnterChannel(const Common::EnterChannelToC& reply);
  virtual void OnChannelEntered(const Common::EnterChannelToC& reply) = 0;
  virtual void JoinAnyRoom(const Common::EnterChannelToC& channel) = 0;
  // Returns the text that it shows. isReturn: the player was coming back to their own channel.
  virtual std::string ShowChannelRefusal(const Common::EnterChannelToC& reply, bool isReturn);
  void LeaveChannel(SendMode sendMode);
  virtual void RcvExitChannel(const Common::ExitChannelToC& reply);
  virtual Common::JoinRoomInfo MakeJoinInfo(int64_t seedMoney, int roomType, int bettingRule) const;
  virtual bool CreatesRoomIfNoneFits() const { return false; }
  virtual void RcvAutoJoinRoom(UserAgent&, AutoJoinRoomResultType result, const std::string& roomId,
                               const Payload& payload) = 0;
  void RcvJoinRoom(UserAgent&, bool result, const std::string& roomId, const Payload& payload);
  void RcvCreateRoom(UserAgent&, bool result, const std::string& roomId, const Payload& payload);
  virtual std::string CreateRoomErrorText(const Common::CreateRoomResult& result) const;
  virtual const char* NoTableTextKey() const { return "@Lobby_NoTable"; }
  virtual void ShowJoinFailure(const std::string& text) = 0;
  virtual void RcvForceLogoutNoti(UserAgent&, const Payload& payload);
  virtual void RcvUserInfo(const Common::UserInfoReply& reply) = 0;  // MyInfo has it already

  // Shows the busy overlay, on which the player can cancel. Cancelling closes the connection, so that no earlier
  // request gets a reply. After the reconnect, the player leaves the seat that they may have got, and the lobby opens
  // again.
  void BeginCancellableWait(BusyIndicator& busy);
  void HandleJoinResult(const Payload& payload, const char* messageName);
  virtual void LoadGameScene();  // the table requests its room's information itself
  void LeaveRoomWithoutTable();  // this app has no table for the room
  void EnterLobbyAgain();
  void ChangeStateInLobby();

  std::string RequestedChannelId() const;
  bool isInitialized_ = false;  // the server has replied to EnterAppReq since this scene began
  BusyIndicator enteringLobby_, changingChannel_, joiningRoom_;
  bool isLeavingChannel_ = false;
  bool hasCancelledWait_ = false;  // the lobby opens again after the reconnect
  int currentChannelId_ = 0;

 private:
  static bool IsLoggedIn();  // false during a reconnect, and when another device has taken over the session
  void EndAllWaits();
  Routine ReloadLobbyScene();
  void BeginRoomRequest(std::function<void()> again);  // again: repeats the request after a reconnect
  void RcvRoomRefused(const std::string& why);

  // ---- the player's own data
  void ListenToUserRecord();
  void RcvUserCurrencyInfo(const Common::UserCurrencyInfoReply& reply);
  void RcvDisconnectInfo(const Common::DisconnectInfoReply& reply);
  void RcvUpgradeVip(const Common::UpGradeVipReply& reply);
  void RcvDowngradeVip(const Common::DownGradeVipReply& reply);
  void RcvDailyVipBonus(const Common::DailyVipBonusReply& reply);

  static inline PerRun<eLobbyState> lobbyState_;
  static inline PerRun<std::vector<std::string>> reservePopupMessages_;
  struct ChannelRequest {
    std::string channelID;      // empty: the player's own channel
    EnteredCallback onEntered;  // empty: the player joins no room
  };
  ChannelRequest lastChannelRequest_;
  std::function<void()> reserveReconnectAction_;
};

void RequestCurrencyRefresh();  // does nothing outside the lobby
// Updates the player's balances from a reply. In a lobby, an offer of gold may follow.
void UpdateCurrency(const Common::UserCurrencyInfo& currency);
// Returns a function that does the same later, when the player has closed the popup about it. If the gold has changed
// by then, the reply is outdated, and the function requests the balances from the server.
std::function<void()> DeferredCurrencyUpdate(const Common::UserCurrencyInfo& currency);

}  // namespace plazio
