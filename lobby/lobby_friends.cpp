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

// The number of friends to load, and of rows in the ranking. A player behind all of them gets an additional row.
static constexpr int maxRankedFriends = 50;

static GameFriendInfo OwnRankingEntry() { return *MakeFriendInfo().GetGameFriendInfo(); }

void LobbyFriends::OnActive() {
  ListenUntilInactive(LobbySceneManager::friendRankingReloadRequested, &LobbyFriends::RequestGameFriend);
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyFriends::RcvGameFriendList));
}

void LobbyFriends::RequestGameFriend() {
  if (TavenrixManager::GetAuthProviderAccessToken().empty()) {  // the web API needs this token
    rankingLoaded({OwnRankingEntry()});
  } else {
    Start(LoadRanking());
  }
}

Routine LobbyFriends::LoadRanking() {
  const int request = ++latestRequest_;
  const auto list = co_await WebApiCall<GameFriendList>([](auto callback) {
    WebAPIManager::Instance()->GetGameFriendList(MyInfo::Instance().PlazioID(), /*page=*/1, maxRankedFriends, callback);
  });
  if (request != latestRequest_) co_return;
  if (list) {
    UpdateRanking(list->friendList);
    rankingLoaded(listFriendRank);
    RequestVipLevels(list->friendList);
  } else {
    Logger::Error("ReceiveFriendList fail");
    rankingLoaded({OwnRankingEntry()});
  }
  // The next ranking may show its popup.
  if (auto lobby = LobbySceneManager::Instance()) lobby->isSkipRankChangePopup = false;
}

// The preference with the player's last rank on this device: 1 for the richest, or 0 if the player had no friends.
static std::string StoredRankKey() { return "GlodRank_" + MyInfo::Instance().PlazioID(); }

static void StoreRank(int rank) {
  PlayerPrefs::Set(StoredRankKey(), rank);
  PlayerPrefs::Save();
}

void LobbyFriends::UpdateRanking(const std::vector<GameFriendInfo>& friends) {
  listFriendRank = friends;
  std::ranges::stable_sort(listFriendRank, std::greater(), &GameFriendInfo::gold);
  const GameFriendInfo me = OwnRankingEntry();
  // Among friends with the same gold, the player comes first.
  const auto ownPlace = std::ranges::find_if(listFriendRank, [&](auto& other) { return other.gold <= me.gold; });
  const int rank = static_cast<int>(ownPlace - listFriendRank.begin()) + 1;
  const int previousRank = PlayerPrefs::GetInt(StoredRankKey());
  listFriendRank.insert(ownPlace, me);

  auto lobby = LobbySceneManager::Instance();
  const bool wasRanked = previousRank > 0;
  const bool canShowPopup = rank <= maxRankedFriends && wasRanked && lobby && !lobby->isSkipRankChangePopup;
  const int ownIndex = rank - 1;
  const bool hasFallen = rank > previousRank;
  const int otherIndex = hasFallen ? ownIndex - 1 : ownIndex + 1;  // the friend who changed places with the player
  if (canShowPopup && rank != previousRank && otherIndex < std::ssize(listFriendRank)) {
    Start(ShowAndStoreRankChange(previousRank, rank, listFriendRank[otherIndex]));
  } else {
    StoreRank(friends.empty() ? 0 : rank);
  }
  if (rank <= maxRankedFriends && std::ssize(listFriendRank) > maxRankedFriends)
    listFriendRank.resize(maxRankedFriends);
}

Routine LobbyFriends::ShowAndStoreRankChange(int previousRank, int rank, GameFriendInfo otherFriend) {
  const int request = latestRequest_;
  while (!PopupManager::Instance()->Showing().empty()) co_await 0.5s;
  if (request != latestRequest_) co_return;  // one of the popups requested a newer ranking, which shows its own change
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
