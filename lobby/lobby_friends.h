// Loads the player's friends and ranks them by their gold, with the player among them. Panels and popups show the
// ranking.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "session/web_api.h"
#include "toolkit/singleton.h"
#include "widgets/profile_photo.h"

namespace plazio {

class LobbyFriends : public Singleton<LobbyFriends> {  // only loads the ranking; LobbyGoldRankingUI shows it
 public:
  std::vector<GameFriendInfo> listFriendRank;  // including the player, the richest first; empty until loaded
  // Raised again once the VIP levels are loaded. If the friends cannot be loaded, it passes only the player.
  static inline Event<const std::vector<GameFriendInfo>&> rankingLoaded;

  // ---- popups of other modules, which set these functions
  // Opens a player's profile. profile: a photo of the player that is already on the screen, or null.
  static inline Hook<void(const std::string& plazioID, ProfilePhotoComponent* profile)> showPlayerInfo;
  static inline Hook<void()> inviteFriends;  // on Facebook; the player gets gold for it

  void RequestGameFriend();  // loads the ranking again
  void OnActive() override;  // only begins to listen; the lobby requests the ranking

 private:
  Routine LoadRanking();
  // Fills listFriendRank. If the player's rank has changed since the last time, a popup shows that.
  void RankFriendsAndShowChange(const std::vector<GameFriendInfo>& friends);
  // Waits until no popup is open, then shows PopupRankingChange and stores the new rank. otherFriend: the friend who
  // has changed places with the player.
  Routine ShowRankChangeAfterPopups(int previousRank, int rank, GameFriendInfo otherFriend);
  void RequestVipLevels(const std::vector<GameFriendInfo>& friends);  // also requests the player's own
  void RcvGameFriendList(const Common::FriendListReply& reply);       // contains only the friends' VIP levels
  int latestRequest_ = 0;  // number of the last request; the results of earlier ones are ignored
  FIELDS(LobbyFriends, Component)
};

}  // namespace plazio
