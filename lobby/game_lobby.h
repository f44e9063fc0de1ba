// The lobby of an app for a single game. The channels are on the left. Beside them are banners and other offers or,
// once the player is in a channel, its rooms. The quick play button takes the player directly to a table.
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
  void SetQuickPlayVisible(bool isVisible);
  void LoadChannelsWhenGoldIsKnown();  // because the order of the channels depends on the player's gold
  void LoadChannelsAndRanking();
  void OnBtnQuickPlay();
  void OnBtnChangeMode();

  void OnReturnedFromTable() override;
  void OnReconnectedInChannel() override { ReqEnterChannel(""); }
  void OnChannelEntered(const Common::EnterChannelToC& reply) override;
  void JoinAnyRoom(const Common::EnterChannelToC& channel) override;
  void AcceptInvitation(const Common::PlayerInviteToC& invitation) override;
  // If no room fits, opens the popup for a new room.
  void RcvAutoJoinRoom(UserAgent&, AutoJoinRoomResultType result, const std::string& roomId,
                       const Payload& payload) override;
  void RcvUserInfo(const Common::UserInfoReply& reply) override;  // may remind the player to verify their account
  void StopRepeateLogic() override { roomListUI_->StopRepeateLogic(); }  // stops the requests for the list of rooms
  // Only shows the text. The player stays in the channel.
  void HandleJoinFailure(const std::string& text) override { PopupUtil::ShowAlert(text); }

  bool hasRequestedChannels_ = false;
  Ref<LobbyChannelListUI> channelListUI_;
  Ref<LobbyRoomListUI> roomListUI_;
  Ref<TienlenGameModeSelectUI> gameModeSelectUI_;
  // Only one of the two is visible beside the channels. lobbyRoot_: banners and other offers. channelRoot_: the rooms
  // of the player's channel.
  Ref<Object> lobbyRoot_, channelRoot_;
  Ref<Object> quickPlay_, quickPlaySpace_;  // the button, and the space that the lower bar leaves free for it
  Ref<Object> changeMode_;
  FIELDS(GameLobbySceneManager, Component, OnReceiveEscape, OnBtnQuickPlay, OnBtnChangeMode, channelListUI_,
         roomListUI_, gameModeSelectUI_, lobbyRoot_, channelRoot_, quickPlay_, quickPlaySpace_, changeMode_)
};

}  // namespace plazio
