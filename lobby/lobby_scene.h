// What the two lobbies have in common: the way from the sign-in to channels and to a table, and what the server tells
// on it. Each of them says for itself what shows of that: GameLobbySceneManager, the lobby of one game, and
// AllInOneLobbySceneManager. Where the player is outlives the scene, so that he comes back from a table to his channel.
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

enum class eLobbyState { Space, InLobby, InChannel, InGame };  // Space: no game's lobby yet
BOOST_DESCRIBE_ENUM(eLobbyState, Space, InLobby, InChannel, InGame)

class LobbySceneManager : public Singleton<LobbySceneManager>, public IEscapeSignalReceiver {
 public:
  // ---- for the whole run
  static void SetState(eLobbyState state, const std::string& whereCall);
  static void SetState(int state);  // by its number, without a word; one that there is not means Space
  static eLobbyState GetState() { return *lobbyState_; }
  static constexpr auto& isTestMode = plazio::isTestMode;
  // The state that a sign-in leads to; isAnswer: the server has just answered it, in the app for all games.
  static void SetStateAfterLogin(bool isLoginReply);
  static void AddReserveMessagePopup(const std::string& text);  // a table's last word; the next lobby shows it

  // ---- for panels of upper floors, which may be absent
  static inline Event<> lobbyOpened;                                   // in any app, also after a table
  static inline Event<const Common::EnterChannelToC&> channelEntered;  // who is there, and its offers
  static inline Event<> friendRankingRequested;                        // their ranking, anew
  bool isSkipRankChangePopup = false;  // he reads something else just now: no word of his new rank, this once

  // ---- into a channel, and there to a seat: see lobby_rooms.cpp
  // What he wants there goes with the request, and whatever he asks for next takes its place. If it doesn't say, it is
  // any seat; without a channel he goes back into his own, which the server knows, and stays there. Whoever still waits
  // for his seat when the line is back goes the same way again.
  using EnteredCallback = std::function<void(const Common::EnterChannelToC&)>;
  void ReqEnterChannel(const std::string& channelID, EnteredCallback toSeat = {});
  void ReqExitChannel();
  virtual void AcceptInvitation(const Common::PlayerInviteToC& invitation) = 0;
  void ReqCreateRoom(int64_t seedMoney, int roomType, int bettingRule, int maxUser, const std::string& password);
  void ReqJoinRoom(const std::string& roomID, const std::string& password);
  void ReqAutoJoinRoom(int64_t seedMoney, int roomType, int bettingRule);

  // ---- what panels, popups and tables ask for
  virtual void ReqEnterLobby(GameType game);  // AIO and None: that of the app
  virtual void ReqChangeTienlenGameType();    // between the two lobbies of Tien len, where they are two
  void ReqUserInfo();
  void ReqUserInfoRefresh(Common::UserInfoRefreshRequest::eRefreshCode type, const std::string& gameID);
  void RequestCurrencyRefresh();  // of what he owns; a reconnect that is under way asks for it anyway
  void ReqSettingUpdate(const Common::SettingInfo& settings);  // MyInfo takes them at once, whatever the answer
  void ReqCommentUpdate(const std::string& comment);           // likewise
  void ReqCurrentVIP();
  void ReqFreeGold();
  void TryResumConnect();  // before something is asked for that only a player in a lobby gets
  int GetCurrentChannelID() const { return currentChannelId_; }  // the type of the last channel that he has entered
  virtual void OnBtnGiftBoxTab();
  virtual void OnBtnChannelUserList();
  virtual void CheckGuestNoti();  // whether he should keep his account may have changed
  virtual void OnNetworkDisconnect(const std::string& reason);
  void ChangeGame(GameType game);  // he has chosen it, and is in its lobby
  virtual void UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency);
  // Once the line stands again and he is still in the lobby. There is room for one.
  void SetReserveReconnectAction(std::function<void()> action) { reserveReconnectAction_ = std::move(action); }

  void AwakeEx() override;
  void OnActive() override;
  void OnFirstFrame() override;
  void OnInactive() override;
  void OnDestroyed() override;
  void OnReceiveEscape() override;

 protected:
  // ---- what shows
  virtual void ShowGameModeUI() = 0;  // where he chooses what to play
  virtual void ShowInLobbyUI() = 0;   // the channels of the present game
  virtual void ReturnFromTable() = 0;
  virtual void OnReconnectedInChannel() = 0;  // the server has him in one, and he wants no seat there
  static void ApplyGameTextStyles();          // labels and pictures that differ from game to game
  void ShowBanner();                          // or not, as the configuration says
  static void ShowGameEndPopup();             // he is asked whether to quit

  // ---- entering
  void ReqEnterApp();
  virtual void RcvEnterApp(const Common::EnterAppRes& reply);
  virtual void GetTopPopup();  // what the portal shows to whoever has come
  virtual void RcvEnterLobby(const Common::EnterLobbyRes& reply);
  virtual void OnReconnect(ConnectResult result);
  virtual void StopRepeateLogic() {}
  void ShowReserveMessagePopup();

  // ---- to a seat
  virtual void RcvEnterChannel(const Common::EnterChannelToC& reply);
  virtual void OnChannelEntered(const Common::EnterChannelToC& reply) = 0;
  virtual void JoinAnyRoom(const Common::EnterChannelToC& channel) = 0;
  virtual std::string ShowChannelRefusal(const Common::EnterChannelToC& reply, bool isReturn);  // what he reads
  void LeaveChannel(SendMode sendMode);
  virtual void RcvExitChannel(const Common::ExitChannelToC& reply);
  virtual Common::JoinRoomInfo MakeJoinInfo(int64_t seedMoney, int roomType, int bettingRule) const;
  virtual bool CreatesRoomIfNoneFits() const { return false; }  // where none fits
  virtual void RcvAutoJoinRoom(UserAgent&, AutoJoinRoomResultType result, const std::string& roomId,
                               const Payload& payload) = 0;
  void RcvJoinRoom(UserAgent&, bool result, const std::string& roomId, const Payload& payload);
  void RcvCreateRoom(UserAgent&, bool result, const std::string& roomId, const Payload& payload);
  virtual std::string CreateRoomErrorText(const Common::CreateRoomResult& result) const;
  virtual const char* NoTableTextKey() const { return "@Lobby_NoTable"; }  // a key
  virtual void ShowJoinFailure(const std::string& text) = 0;
  virtual void RcvForceLogoutNoti(UserAgent&, const Payload& payload);
  virtual void RcvUserInfo(const Common::UserInfoReply& reply) = 0;  // it is in MyInfo already

  // Whoever stops waiting gets a new line: there nothing is answered that was asked before, the login says whether he
  // has a seat, which he leaves, and the lobby opens anew.
  void BeginCancellableWait(BusyIndicator& busy);
  void HandleJoinResult(const Payload& payload, const char* messageName);
  virtual void LoadGameScene();  // the table asks for its room itself
  void LeaveRoomWithoutTable();  // there is no table
  void EnterLobbyAgain();
  void ChangeStateInLobby();

  std::string RequestedChannelId() const;                        // the last one that was asked for
  bool isInitialized_ = false;                                   // the app has been entered since this scene began
  BusyIndicator enteringLobby_, changingChannel_, joiningRoom_;  // the app or a lobby, a channel, a room
  bool isLeavingChannel_ = false;
  bool hasCancelledWait_ = false;  // what he waited for: the lobby opens anew
  int currentChannelId_ = 0;

 private:
  static bool IsLoggedIn();  // and does not do so again just now; nor has another device taken his place
  void EndAllWaits();
  Routine ReloadLobbyScene();
  void BeginRoomRequest(std::function<void()> again);  // in his channel, and `again` once he is back there after a drop
  void RcvRoomRefused(const std::string& why);

  // ---- the player's own record
  void ListenToUserRecord();
  void RcvUserCurrencyInfo(const Common::UserCurrencyInfoReply& reply);
  void RcvDisconnectInfo(const Common::DisconnectInfoReply& reply);
  void RcvUpgradeVip(const Common::UpGradeVipReply& reply);
  void RcvDowngradeVip(const Common::DownGradeVipReply& reply);
  void RcvDailyVipBonus(const Common::DailyVipBonusReply& reply);

  static inline PerRun<eLobbyState> lobbyState_;
  static inline PerRun<std::vector<std::string>> reservePopupMessages_;
  struct ChannelRequest {
    std::string channelID;      // none: his own
    EnteredCallback onEntered;  // none: he stays in the channel
  };
  ChannelRequest lastChannelRequest_;  // that he has gone last
  std::function<void()> reserveReconnectAction_;
};

void RequestCurrencyRefresh();  // if he is in a lobby
// What an answer says that he owns now. In a lobby an offer of gold may follow.
void UpdateCurrency(const Common::UserCurrencyInfo& currency);
// The same for later, when he has read of it. If his gold has moved by then, the answer is too old, and the server
// says.
std::function<void()> DeferredCurrencyUpdate(const Common::UserCurrencyInfo& currency);

}  // namespace plazio
