// Loads the player's friends and ranks them by their gold, with the player among them. LobbyGoldRankingUI shows the
// ranking.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "session/web_api.h"
#include "toolkit/singleton.h"
#include "widgets/profile_photo.h"

namespace plazio {

class LobbyFriends : public Singleton<LobbyFriends> {
 public:
  std::vector<GameFriendInfo> listFriendRank;  // including the player, the richest first; empty until loaded
  // Raised again when the VIP levels arrive. If the friends can't be loaded, passes only the player.
  static inline Event<const std::vector<GameFriendInfo>&> rankingLoaded;

  // ---- popups of other modules, which set these functions
  // Opens a player's profile. `profile` is a photo of this player that is already on the screen, or null.
  static inline Hook<void(const std::string& plazioID, ProfilePhotoComponent* profile)> showPlayerInfo;
  static inline Hook<void()> inviteFriends;  // opens the popup where the player invites Facebook friends for gold

  void RequestGameFriend();  // loads the ranking; if the player's rank changed, a popup shows the change
  void OnActive() override;  // does not load the ranking; the lobby requests it

 private:
  Routine LoadRanking();
  // Fills listFriendRank, and stores the player's rank or starts ShowAndStoreRankChange.
  void UpdateRanking(const std::vector<GameFriendInfo>& friends);
  // Waits until no popup is open, then shows PopupRankingChange and stores the new rank. `otherFriend` changed places
  // with the player.
  Routine ShowAndStoreRankChange(int previousRank, int rank, GameFriendInfo otherFriend);
  void RequestVipLevels(const std::vector<GameFriendInfo>& friends);  // also for the player
  void RcvGameFriendList(const Common::FriendListReply& reply);       // updates only the VIP levels
  int latestRequest_ = 0;  // counts the requests; only the result of the last one is used
  FIELDS(LobbyFriends, Component)
};

}  // namespace plazio
