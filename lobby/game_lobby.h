// The lobby of an app for a single game. The channels are on the left. Beside them are banners and other offers or,
// once the player is in a channel, its rooms. The quick play button and a tap on a channel lead directly to a table.
#pragma once
#include "lobby/channel_list.h"
#include "lobby/lobby_scene.h"
#include "lobby/mode_select.h"
#include "lobby/room_list.h"

namespace plazio {

class GameLobbySceneManager : public LobbySceneManager {
 public:
  void OnActive() override;
  void OnFirstFrame() override;  // may also request the advertising popups

 private:
  void ShowGameModeUI() override;  // only the choice between the modes of Tien len
  void ShowInLobbyUI() override;   // the channels and the banners; also loads the channels
  void ShowInChannelUI();          // the channels, and the rooms of the player's channel
  void SetQuickPlayVisible(bool isVisible);
  void LoadChannelsAndRankingOnce();  // loads the lists once, when the player's gold is known
  void LoadChannelsAndRanking();  // the channels, whose order depends on the player's gold, and the friends' ranking
  void OnBtnQuickPlay();          // if the player is in no channel, first enters one that suits their gold
  void OnBtnChangeMode();         // shows the choice between the modes of Tien len

  void OnReturnedFromTable() override;
  void OnReconnectedInChannel() override { ReqEnterChannel(""); }  // returns to the same channel
  void OnChannelEntered(const Common::EnterChannelToC& reply) override;
  void JoinAnyRoom(const Common::EnterChannelToC& channel) override;  // joins a room with the channel's lowest stake
  // Only joins the room, because invitations come from the player's own channel.
  void AcceptInvitation(const Common::PlayerInviteToC& invitation) override;
  // If no room fits, opens the popup for a new room.
  void RcvAutoJoinRoom(UserAgent&, AutoJoinRoomResultType result, const std::string& roomId,
                       const Payload& payload) override;
  void RcvUserInfo(const Common::UserInfoReply& reply) override;  // may remind the player to verify their account
  void StopRepeateLogic() override { roomListUI_->StopRepeateLogic(); }
  // Only shows the text. The player stays in the channel.
  void HandleJoinFailure(const std::string& text) override { PopupUtil::ShowAlert(text); }

  bool hasRequestedChannels_ = false;  // since this scene was opened
  Ref<LobbyChannelListUI> channelListUI_;
  Ref<LobbyRoomListUI> roomListUI_;
  Ref<TienlenGameModeSelectUI> gameModeSelectUI_;
  Ref<Object> lobbyRoot_;    // banners and other offers; hidden while the player is in a channel
  Ref<Object> channelRoot_;  // the rooms of the player's channel, in the place of lobbyRoot_
  Ref<Object> quickPlay_;
  Ref<Object> quickPlaySpace_;  // the space that the lower bar leaves free for the button
  Ref<Object> changeMode_;      // the button for choosing a mode of Tien len; hidden in other games
  FIELDS(GameLobbySceneManager, Component, OnReceiveEscape, OnBtnQuickPlay, OnBtnChangeMode, channelListUI_,
         roomListUI_, gameModeSelectUI_, lobbyRoot_, channelRoot_, quickPlay_, quickPlaySpace_, changeMode_)
};

}  // namespace plazio
