// The lobby of one game: the way from the sign-in to its channels, into one of them, and to a table. Where the player
// is outlives the scene, so that he comes back from a table to his channel.
#pragma once
#include "lobby/channel_list.h"
#include "lobby/mode_select.h"
#include "lobby/room_list.h"
#include "lobby/user_info.h"
#include "net/user_agent.h"
#include "session/reconnect_manager.h"
#include "toolkit/escape_signal.h"

namespace plazio {

enum class eLobbyState { Space, InLobby, InChannel, InGame };  // Space: no game's lobby yet
BOOST_DESCRIBE_ENUM(eLobbyState, Space, InLobby, InChannel, InGame)

class LobbySceneManager : public Singleton<LobbySceneManager>,
                          public IEscapeSignalReceiver,
                          public ILocalizeLanguageReceiver {
 public:
  // ---- for the whole run
  static void SetState(eLobbyState state, const std::string& whereCall);
  static eLobbyState GetState() { return lobbyState_; }
  static void BeginAfterLogin();                                // the state that a sign-in leads to
  static void AddReserveMessagePopup(const std::string& text);  // a table's last word; the next lobby shows it
  static void ShowNotice(const std::string& text, std::function<void()> onOK = {});
  static inline std::vector<ChannelData> listChannel;  // as last shown

  // ---- for panels of upper floors, which may be absent
  static inline Event<> appEntered;                                    // banners and offers of the first screen
  static inline Event<const Common::EnterChannelToC&> channelEntered;  // who is there, and its offers
  static inline Event<> friendsWanted;                                 // their ranking
  static inline Event<const Common::UserInfo&> userInfoCame;           // purchases that were never credited
  void SetReserveReconnectAction(std::function<void()> action) { reserveReconnectAction_ = std::move(action); }

  // ---- what panels, popups and tables ask for
  void ReqEnterChannel(const std::string& channelID);  // empty: the one that the server still knows
  void ReqExitChannel();
  void ReqCreateRoom(int64_t seedMoney, int roomType, int bettingRule, int maxUser, const std::string& password);
  void ReqJoinRoom(const std::string& roomID, const std::string& password);
  void ReqAutoJoinRoom(int64_t seedMoney, int roomType, int bettingRule);
  void ReqUserInfo();
  void ReqUserInfoRefresh();  // of what he owns; after a reconnect, if one is under way
  void ChangeStateInLobby();  // a game was chosen
  void UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency);

  void AwakeEx() override;
  void OnActive() override;
  void OnFirstFrame() override;
  void OnInactive() override;
  void OnPause(bool paused) override;
  void OnReceiveEscape() override;
  void LocalizeText() override;

 private:
  // ---- entering
  void ReqEnterApp();
  void ReqEnterLobby();
  void ShowGameModeUI();
  void ShowInLobbyUI();
  void ShowInChannelUI();
  void RcvEnterApp(const Common::EnterAppRes& reply);
  void RcvEnterLobby(const Common::EnterLobbyRes& reply);
  void RcvEnterChannel(const Common::EnterChannelToC& reply);
  void RefuseChannel(const Common::EnterChannelToC& reply);
  void RcvExitChannel(const Common::ExitChannelToC& reply);
  void OnBtnQuickPlay();
  void OnBtnChangeMode();
  void OnReconnect(ConnectResult result);
  void ToLogin();
  void StopRepeateLogic() { roomListUI_->StopRepeateLogic(); }
  void ShowReserveMessagePopup();

  // ---- to a table
  void RcvAutoJoinRoom(UserAgent&, AutoJoinRoomResultType result, const std::string& roomId, const Payload& payload);
  void RcvJoinRoom(UserAgent&, bool result, const std::string& roomId, const Payload& payload);
  void RcvCreateRoom(UserAgent&, bool result, const std::string& roomId, const Payload& payload);
  void RcvForceLogoutNoti(UserAgent&, const Payload&) { ToLogin(); }
  void ActOnJoin(const Payload& payload, const char* what);
  void LoadGameScene();

  // ---- the player's own record
  void ListenToUserRecord();
  void RcvUserInfo(const Common::UserInfoReply& reply);
  void RcvUserCurrencyInfo(const Common::UserCurrencyInfoReply& reply);
  void RcvSettingInfo(const Common::SettingInfoReply& reply);
  void RcvGoldBoxInfo(const Common::GoldBoxInfoReply& reply);
  void RcvEventInfo(const Common::EventInfoReply& reply);
  void RcvDisconnectInfo(const Common::DisconnectInfoReply& reply);
  void RcvUpgradeVip(const Common::UpGradeVipReply& reply);
  void RcvDowngradeVip(const Common::DownGradeVipReply& reply);
  void RcvDailyVipBonus(const Common::DailyVipBonusReply& reply);
  void RcvVipType(const Common::VipTypeInfoReply& reply);

  static inline eLobbyState lobbyState_ = eLobbyState::Space;
  static inline std::vector<std::string> reservePopupMessages_;
  static inline std::string channelID_;  // the last one that was asked for
  std::function<void()> reserveReconnectAction_;
  bool isInitialized_ = false;  // the app has been entered since this scene began
  enum class Next { Stay, AutoJoin, QuickPlay } afterChannel_ = Next::Stay;  // what follows once he is in a channel
  bool isLeavingChannel_ = false;

  Ref<LobbyUserInfoUI> userInfoUI_;
  Ref<LobbyChannelListUI> channelListUI_;
  Ref<LobbyRoomListUI> roomListUI_;
  Ref<TienlenGameModeSelectUI> gameModeSelectUI_;
  Ref<Object> lobbyRoot_, channelRoot_;
  Ref<Label> gameName_;
  Ref<Sprite> gameEmblem_;
  Ref<Button> backButton_, quickPlay_, changeMode_;
  FIELDS(LobbySceneManager, Component, userInfoUI_, channelListUI_, roomListUI_, gameModeSelectUI_, lobbyRoot_,
         channelRoot_, gameName_, gameEmblem_, backButton_, quickPlay_, changeMode_)
};

}  // namespace plazio
