// The lobby of the app for all games: from the choice of a game into its lobby, and from a channel straight to a table.
// The server says which lobby the player is in, and so which game the app is about.
#pragma once
#include "lobby/lobby_scene.h"

namespace plazio {

class AIOLobbyChannelListUI;
class AIOSelectGameType;

class AllInOneLobbySceneManager : public LobbySceneManager {
 public:
  void ReqEnterLobby(GameType game) override;
  void ReqChangeTienlenGameType() override;
  void OnActive() override;
  void OnFirstFrame() override;
  void OnReceiveEscape() override;

 private:
  // ---- into the lobby of a game
  void ShowGameModeUI() override;
  void ShowInLobbyUI() override;
  void ReturnFromTable() override;
  void RcvEnterApp(const Common::EnterAppRes& reply) override;
  void RcvEnterLobby(const Common::EnterLobbyRes& reply) override;
  void RcvExitLobby(const Common::ExitLobbyRes& reply);
  void UpdateProgress(float part);
  void FinishDownloadAsset();
  void OnReconnect(ConnectResult result) override;
  void StopRepeateLogic() override {}

  // ---- to a table
  void RcvEnterChannel(const Common::EnterChannelToC& reply) override;
  void JoinRoomOfFriends();
  void JoinAnyRoom();
  void RcvAutoJoinRoom(UserAgent& user, AutoJoinRoomResultType result, const std::string& roomId,
                       const Payload& payload) override;
  void RcvPlayerInvite(const Common::PlayerInviteToC& invitation);
  void TellNoSeat(const std::string& text) override;
  void RcvForceLogoutNoti(UserAgent&, const Payload& payload) override;

  bool isChangingTienlenGameType_ = false, isJoiningAnyRoom_ = false;
  Ref<Object> loadingPage_;
  Ref<Label> progressLabel_;
  Ref<Sprite> progressSprite_;
  FIELDS(AllInOneLobbySceneManager, LobbySceneManager, loadingPage_, progressLabel_, progressSprite_)
};

}  // namespace plazio
