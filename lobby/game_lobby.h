// The lobby of an app for a single game. The channels are on the left. Beside them are banners and other offers or,
// once the player is in a channel, its rooms. The quick play button takes the player directly to a table.
#pragma once
#include "lobby/channel_list.h"
#include "lobby/lobby_scene.h"
#include "lobby/mode_select.h"
#include "lobby/room_list.h"

namespace plazio {

// The lobby's scene in an app for a single game.
class GameLobbySceneManager : public LobbySceneManager {
 public:
  void OnActive() override;      // loads the channels as soon as the player's gold is known
  void OnFirstFrame() override;  // may also request the advertising popups

 private:
  void ShowGameModeUI() override;  // only the choice between the modes of Tien len
  void ShowInLobbyUI() override;   // the channels and the banners; also loads the channels
  void ShowInChannelUI();          // the channels, and the rooms of the player's channel
  void SetQuickPlayVisible(bool isVisible);
  // Called when MyInfo changes. Loads the channels once, when the player's gold is known, because their order depends
  // on it.
  void LoadChannelsWhenGoldIsKnown();
  void LoadChannelsAndFriendRanking();
  void OnBtnQuickPlay();   // if the player is in no channel, first enters one that suits their gold
  void OnBtnChangeMode();  // shows the choice between the modes of Tien len

  void OnReturnedFromTable() override;                                   // enters the channel again
  void OnReconnectedInChannel() override { ReqEnterChannel(""); }        // enters the channel again
  void OnChannelEntered(const Common::EnterChannelToC& reply) override;  // shows the channel's rooms
  void JoinAnyRoom(const Common::EnterChannelToC& channel) override;     // for the channel's lowest stake
  // Only joins the room, because invitations come from the player's own channel.
  void AcceptInvitation(const Common::PlayerInviteToC& invitation) override;
  // If no room fits, opens the popup for a new room.
  void RcvAutoJoinRoom(UserAgent&, AutoJoinRoomResultType result, const std::string& roomId,
                       const Payload& payload) override;
  void RcvUserInfo(const Common::UserInfoReply& reply) override;  // may remind the player to verify their account
  // Cancels scheduled requests for the list of rooms. No code schedules any yet.
  void StopRepeateLogic() override { roomListUI_->StopRepeateLogic(); }
  // Only shows the text. The player stays in the channel.
  void HandleJoinFailure(const std::string& text) override { PopupUtil::ShowAlert(text); }

  bool hasRequestedChannels_ = false;  // since this scene was opened
  Ref<LobbyChannelListUI> channelListUI_;
  Ref<LobbyRoomListUI> roomListUI_;
  Ref<TienlenGameModeSelectUI> gameModeSelectUI_;
  // Only one of the two is visible beside the channels. lobbyRoot_: banners and other offers. channelRoot_: the rooms
  // of the player's channel.
  Ref<Object> lobbyRoot_, channelRoot_;
  Ref<Object> quickPlay_, quickPlaySpace_;  // the button, and the space that the lower bar leaves free for it
  Ref<Object> changeMode_;                  // the button for choosing a mode of Tien len; hidden in other games
  FIELDS(GameLobbySceneManager, Component, OnReceiveEscape, OnBtnQuickPlay, OnBtnChangeMode, channelListUI_,
         roomListUI_, gameModeSelectUI_, lobbyRoot_, channelRoot_, quickPlay_, quickPlaySpace_, changeMode_)
};

}  // namespace plazio
