// The player's friends as the lobby knows them: ranked by their gold, with himself among them. Panels and popups of
// upper floors show what comes of it.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "session/web_api.h"
#include "toolkit/singleton.h"
#include "widgets/profile_photo.h"

namespace plazio {

class LobbyFriends : public Singleton<LobbyFriends> {
 public:
  std::vector<GameFriendInfo> listFriendRank;
  static inline Event<const std::vector<GameFriendInfo>&> rankingLoaded;  // again when their VIP levels are known

  // ---- filled by the popups themselves; `profile` is a picture of him that shows already, or none
  static inline Hook<void(const std::string& plazioID, ProfilePhotoComponent* profile)> showPlayerInfo;
  static inline Hook<void()> inviteFriends;  // from elsewhere, for gold

  void RequestGameFriend();
  void OnActive() override;

 private:
  Routine Load();
  void Rank(const std::vector<GameFriendInfo>& friends);
  Routine ShowRankChange(int previous, int rank, GameFriendInfo other);
  void AskForVipTypes(const std::vector<GameFriendInfo>& friends);
  void RcvGameFriendList(const Common::FriendListReply& reply);
  int latestRequest_ = 0;
  FIELDS(LobbyFriends, Component)
};

}  // namespace plazio
