#include "lobby/lobby_friends.h"

#include "core/my_info.h"
#include "core/popup_util.h"
#include "lobby/gold_ranking.h"
#include "lobby/lobby_scene.h"
#include "session/friend_info.h"
#include "session/network.h"
#include "session/tavenrix_manager.h"
#include "session/web_api_call.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"

namespace plazio {

COMPONENT(LobbyFriends)

// Limits how many friends are loaded, and how many rows the ranking has, including the player's own.
static constexpr int maxRankedFriends = 50;

static GameFriendInfo OwnRankingEntry() { return *MakeFriendInfo().GetGameFriendInfo(); }

void LobbyFriends::OnActive() {
  ListenUntilInactive(LobbySceneManager::friendRankingReloadRequested, &LobbyFriends::RequestGameFriend);
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyFriends::RcvGameFriendList));
}

void LobbyFriends::RequestGameFriend() {
  if (TavenrixManager::GetAuthProviderAccessToken().empty()) {  // the web API needs it
    rankingLoaded({OwnRankingEntry()});
  } else {
    Start(LoadRanking());
  }
}

Routine LobbyFriends::LoadRanking() {
  const int request = ++latestRequest_;
  const auto list = co_await WebApiCall<GameFriendList>([](auto callback) {
    WebAPIManager::Instance()->GetGameFriendList(MyInfo::Instance().PlazioID(), 1, maxRankedFriends, callback);
  });
  if (request != latestRequest_) co_return;
  if (list) {
    RankFriendsAndShowChange(list->friendList);
    rankingLoaded(listFriendRank);
    RequestVipLevels(list->friendList);
  } else {
    Logger::Error("ReceiveFriendList fail");
    rankingLoaded({OwnRankingEntry()});
  }
  if (auto lobby = LobbySceneManager::Instance()) lobby->isSkipRankChangePopup = false;
}

// The preference that holds the player's last rank on this device. 1: the richest; 0: the player had no friends.
static std::string RankPreferenceKey() { return "GlodRank_" + MyInfo::Instance().PlazioID(); }

static void StoreRank(int rank) {
  PlayerPrefs::Set(RankPreferenceKey(), rank);
  PlayerPrefs::Save();
}

void LobbyFriends::RankFriendsAndShowChange(const std::vector<GameFriendInfo>& friends) {
  listFriendRank = friends;
  std::ranges::stable_sort(listFriendRank, std::greater(), &GameFriendInfo::gold);
  const GameFriendInfo me = OwnRankingEntry();
  // The player comes before the first friend who has no more gold than they have.
  const auto ownPlace = std::ranges::find_if(listFriendRank, [&](auto& other) { return other.gold <= me.gold; });
  const int rank = static_cast<int>(ownPlace - listFriendRank.begin()) + 1;
  const int previousRank = PlayerPrefs::GetInt(RankPreferenceKey());
  listFriendRank.insert(ownPlace, me);

  auto lobby = LobbySceneManager::Instance();
  const bool canShowPopup = rank <= maxRankedFriends && previousRank >= 1 && lobby && !lobby->isSkipRankChangePopup;
  // The friend who has changed places with the player: just above them if they have fallen, otherwise just below. The
  // player's own index is rank - 1.
  const int otherIndex = rank > previousRank ? rank - 2 : rank;
  if (canShowPopup && rank != previousRank && otherIndex < std::ssize(listFriendRank)) {
    Start(ShowRankChangeAfterPopups(previousRank, rank, listFriendRank[otherIndex]));
  } else {
    StoreRank(friends.empty() ? 0 : rank);
  }
  if (rank <= maxRankedFriends && std::ssize(listFriendRank) > maxRankedFriends)
    listFriendRank.resize(maxRankedFriends);
}

Routine LobbyFriends::ShowRankChangeAfterPopups(int previousRank, int rank, GameFriendInfo otherFriend) {
  const int request = latestRequest_;
  while (!PopupManager::Instance()->Showing().empty()) co_await 0.5s;  // some popups request the ranking, too
  if (request != latestRequest_) co_return;                            // the popup of a newer ranking replaces this one
  auto* popup = PopupUtil::ShowPopup<PopupRankingChange>();
  if (popup) popup->SetPopupInfo(previousRank, rank, {otherFriend.sex, otherFriend.photoUrl}, otherFriend.nickName);
  StoreRank(rank);
}

void LobbyFriends::RequestVipLevels(const std::vector<GameFriendInfo>& friends) {
  Common::FriendListRequest request;
  for (const auto& info : friends) request.add_plazio_ids(info.plazioId);
  request.add_plazio_ids(MyInfo::Instance().PlazioID());
  BrovikNetworkSender::Send(request);
}

void LobbyFriends::RcvGameFriendList(const Common::FriendListReply& reply) {
  for (int i = 0; i < std::min(reply.plazio_ids_size(), reply.vip_types_size()); ++i) {
    auto info = std::ranges::find(listFriendRank, reply.plazio_ids(i), &GameFriendInfo::plazioId);
    if (info != listFriendRank.end()) info->vipType = std::to_string(reply.vip_types(i));
  }
  if (!listFriendRank.empty()) rankingLoaded(listFriendRank);
}

}  // namespace plazio
