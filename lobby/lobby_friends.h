// Loads the player's friends and ranks them by gold, with the player among them. Panels and popups show the result.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "session/web_api.h"
#include "toolkit/singleton.h"
#include "widgets/profile_photo.h"

namespace plazio {

class LobbyFriends : public Singleton<LobbyFriends> {
 public:
  std::vector<GameFriendInfo> rankedFriends;
  static inline Event<const std::vector<GameFriendInfo>&> rankingLoaded;  // raised again when the VIP levels arrive

  // ---- filled by the popups. profile: a photo of the player that is on the screen already, or null
  static inline Hook<void(const std::string& plazioID, ProfilePhotoComponent* profile)> showPlayerInfo;
  static inline Hook<void()> inviteFriends;  // on Facebook; the player gets gold for it

  void RequestGameFriend();
  void OnActive() override;

 private:
  Routine Load();
  void RankFriends(const std::vector<GameFriendInfo>& friends);
  Routine ShowRankChange(int previous, int rank, GameFriendInfo other);
  void RequestVipLevels(const std::vector<GameFriendInfo>& friends);
  void RcvGameFriendList(const Common::FriendListReply& reply);
  int latestRequest_ = 0;
  FIELDS(LobbyFriends, Component)
};

}  // namespace plazio
