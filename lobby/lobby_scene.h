// The lobby of one game: the way from the sign-in to its channels, into one of them, and to a table. Where the player
// is outlives the scene, so that he comes back from a table to his channel.
#pragma once
#include "core/popup_util.h"
#include "lobby/channel_list.h"
#include "lobby/mode_select.h"
#include "lobby/room_list.h"
#include "lobby/user_info.h"
#include "net/user_agent.h"
#include "session/reconnect_manager.h"
#include "toolkit/indicator.h"

namespace plazio {

enum class eLobbyState { Space, InLobby, InChannel, InGame };  // Space: no game's lobby yet
BOOST_DESCRIBE_ENUM(eLobbyState, Space, InLobby, InChannel, InGame)

class LobbySceneManager : public Singleton<LobbySceneManager>,
                          public IEscapeSignalReceiver,
                          public ILocalizeLanguageReceiver {
 public:
  // ---- for the whole run
  static void SetState(eLobbyState state, const std::string& whereCall);
  static eLobbyState GetState() { return *lobbyState_; }
  static void BeginAfterLogin();                                // the state that a sign-in leads to
  static void AddReserveMessagePopup(const std::string& text);  // a table's last word; the next lobby shows it
  static inline PerRun<std::vector<ChannelData>> listChannel;   // as last shown

  // ---- for panels of upper floors, which may be absent
  static inline Event<> appEntered;                                    // banners and offers of the first screen
  static inline Event<const Common::EnterChannelToC&> channelEntered;  // who is there, and its offers
  static inline Event<> friendsWanted;                                 // their ranking, anew
  bool isSkipRankChangePopup = false;  // he reads something else just now: no word of his new rank, this once

  // ---- what panels, popups and tables ask for; virtual where the lobby of all games has its own way
  virtual void ReqEnterChannel(const std::string& channelID);  // empty: the one that the server still knows
  virtual void ReqExitChannel();
  virtual void ReqEnterLobby(GameType game);  // AIO and None: that of the app
  virtual void ReqChangeTienlenGameType() {}  // between the two lobbies of Tien len, where they are two
  virtual void ReqCreateRoom(int64_t seedMoney, int roomType, int bettingRule, int maxUser,
                             const std::string& password);
  virtual void ReqJoinRoom(const std::string& roomID, const std::string& password);
  virtual void ReqAutoJoinRoom(int64_t seedMoney, int roomType, int bettingRule);
  void ReqUserInfo();
  void ReqUserInfoRefresh();  // of what he owns; after a reconnect, if one is under way
  void ReqSettingUpdate(const Common::SettingInfo& settings);  // MyInfo takes them at once, whatever the answer
  void ReqCommentUpdate(const std::string& comment);           // likewise
  void ReqFreeGold();
  virtual void OnBtnGiftBoxTab();
  void ChangeGame(GameType game);  // he has chosen it, and is in its lobby
  virtual void UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency);
  void ShowCoinEffect();  // gold that he has taken goes into his purse
  // Once the line stands again and he is still in the lobby. There is room for one.
  void SetReserveReconnectAction(std::function<void()> action) { reserveReconnectAction_ = std::move(action); }

  void AwakeEx() override;
  void OnActive() override;
  void OnFirstFrame() override;
  void OnInactive() override;
  void OnDestroyed() override;
  void OnPause(bool paused) override;
  void OnReceiveEscape() override;
  void LocalizeText() override;

 protected:
  // ---- entering
  void ReqEnterApp();
  virtual void ShowGameModeUI();
  virtual void ShowInLobbyUI();
  virtual void ShowInChannelUI();
  virtual void RcvEnterApp(const Common::EnterAppRes& reply);
  virtual void RcvEnterLobby(const Common::EnterLobbyRes& reply);
  virtual void RcvEnterChannel(const Common::EnterChannelToC& reply);
  virtual void RcvExitChannel(const Common::ExitChannelToC& reply);
  virtual void ReturnFromTable();
  virtual void OnReconnect(ConnectResult result);
  virtual void StopRepeateLogic() { roomListUI_->StopRepeateLogic(); }
  std::string RefuseChannel(const Common::EnterChannelToC& reply, bool isReturn);  // what he reads
  void ShowReserveMessagePopup();
  void ToLogin();

  // ---- to a table
  virtual void RcvAutoJoinRoom(UserAgent&, AutoJoinRoomResultType result, const std::string& roomId,
                               const Payload& payload);
  virtual void RcvJoinRoom(UserAgent&, bool result, const std::string& roomId, const Payload& payload);
  virtual void RcvCreateRoom(UserAgent&, bool result, const std::string& roomId, const Payload& payload);
  virtual void TellNoSeat(const std::string& text) { PopupUtil::Tell(text); }  // he stays in his channel
  virtual void RcvForceLogoutNoti(UserAgent&, const Payload&);
  virtual void RcvUserInfo(const Common::UserInfoReply& reply);

  void ActOnJoin(const Payload& payload, const char* what);
  virtual void LoadGameScene();  // the table asks for its room itself
  void GiveSeatBack();           // there is no table
  void EnterLobbyAgain();
  void ChangeStateInLobby();
  void LoadChannels();

  static inline PerRun<std::string> channelID_;  // the last one that was asked for
  bool isInitialized_ = false;                   // the app has been entered since this scene began
  Busy entering_, changingChannel_, joining_;    // the app or a lobby, a channel, a room
  Ref<LobbyChannelListUI> channelListUI_;
  Ref<IGameSelectMode> gameModeSelectUI_;
  Maybe<Object> lobbyRoot_;  // what there is to do beside the channels

 private:
  void StopWaiting();
  void OnBtnQuickPlay();
  void OnBtnChangeMode();
  static void AskForCurrency();
  void HideCoinEffect() { coinEffect_->object.SetActive(false); }

  // ---- the player's own record
  void ListenToUserRecord();
  void ShowUserRecord();
  void RcvDisconnectInfo(const Common::DisconnectInfoReply& reply);
  void RcvUpgradeVip(const Common::UpGradeVipReply& reply);
  void RcvDowngradeVip(const Common::DownGradeVipReply& reply);
  void RcvDailyVipBonus(const Common::DailyVipBonusReply& reply);

  static inline PerRun<eLobbyState> lobbyState_;
  static inline PerRun<std::vector<std::string>> reservePopupMessages_;
  std::function<void()> reserveReconnectAction_;
  bool hasRecord_ = false;    // the player's own has come since then
  bool hasChannels_ = false;  // they are loaded, in an order that depends on his gold
  enum class Next { Stay, AutoJoin, QuickPlay } afterChannel_ = Next::Stay;  // what follows once he is in a channel
  bool isLeavingChannel_ = false;

  Ref<LobbyUserInfoUI> userInfoUI_;
  Ref<Animator> coinEffect_;
  Ref<Label> gameName_;
  Ref<Button> backButton_;
  Maybe<LobbyRoomListUI> roomListUI_;  // these are of the lobby of one game only
  Maybe<Object> channelRoot_;
  Maybe<Button> quickPlay_, changeMode_;
  FIELDS(LobbySceneManager, Component, userInfoUI_, coinEffect_, channelListUI_, roomListUI_, gameModeSelectUI_,
         lobbyRoot_, channelRoot_, gameName_, backButton_, quickPlay_, changeMode_)
};

}  // namespace plazio
