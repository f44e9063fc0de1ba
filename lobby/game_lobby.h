// The lobby of one game: its channels at the left, and beside them what else there is to do, or the rooms of the
// channel that the player is in. One button leads to a table at once.
#pragma once
#include "lobby/channel_list.h"
#include "lobby/lobby_scene.h"
#include "lobby/mode_select.h"
#include "lobby/room_list.h"

namespace plazio {

class GameLobbySceneManager : public LobbySceneManager {
 public:
  void OnActive() override;
  void OnFirstFrame() override;

 private:
  void ShowGameModeUI() override;
  void ShowInLobbyUI() override;
  void ShowInChannelUI();
  void ShowQuickPlay(bool shows);
  void LoadChannelsWhenReady();
  void LoadChannels();
  void OnBtnQuickPlay();
  void OnBtnChangeMode();

  void ReturnFromTable() override;
  void OnReconnectedInChannel() override { ReqEnterChannel(""); }
  void OnChannelEntered(const Common::EnterChannelToC& reply) override;
  void JoinAnyRoom(const Common::EnterChannelToC& channel) override;
  void AcceptInvitation(const Common::PlayerInviteToC& invitation) override;
  void RcvAutoJoinRoom(UserAgent&, AutoJoinRoomResultType result, const std::string& roomId,
                       const Payload& payload) override;
  void RcvUserInfo(const Common::UserInfoReply& reply) override;
  void StopRepeateLogic() override { roomListUI_->StopRepeateLogic(); }
  void ShowJoinFailure(const std::string& text) override { PopupUtil::ShowAlert(text); }  // he stays in his channel

  bool hasChannels_ = false;  // they are loaded, in an order that depends on his gold
  Ref<LobbyChannelListUI> channelListUI_;
  Ref<LobbyRoomListUI> roomListUI_;
  Ref<TienlenGameModeSelectUI> gameModeSelectUI_;
  Ref<Object> lobbyRoot_, channelRoot_;    // what there is to do beside the channels, and the rooms of one
  Ref<Object> quickPlay_, quickPlayRoom_;  // the button, and what the places in the lower bar leave to it
  Ref<Object> changeMode_;
  FIELDS(GameLobbySceneManager, Component, OnReceiveEscape, OnBtnQuickPlay, OnBtnChangeMode, channelListUI_,
         roomListUI_, gameModeSelectUI_, lobbyRoot_, channelRoot_, quickPlay_, quickPlayRoom_, changeMode_)
};

}  // namespace plazio
