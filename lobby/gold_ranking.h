// The side panel of the lobby, with two tabs: friends ranked by their gold, and gifts for the player.
#pragma once
#include "core/times.h"
#include "lobby/lobby_friends.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/PlazioUnifiedProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "toolkit/singleton.h"
#include "widgets/game_button.h"
#include "widgets/infinite_list.h"
#include "widgets/profile_photo.h"
#include "widgets/radio_group.h"

namespace plazio {

struct GoldRankingItemInfo {
  int rank = 0;  // 1: the richest
  ProfilePhotoInfo photoInfo;
  std::string plazioID;
  PlayerText nickname;
  int64_t money = 0;
  std::optional<DateTime> lastGiftDate;  // of the player's last gift to this friend
  int vipType = 0;                       // VIP level
  std::string Key() const { return plazioID; }
  bool CanSendGold(DateTime now) const;  // false if the player has sent this friend a gift today
};

class LobbyGoldRankingItem : public InfiniteItem<GoldRankingItemInfo> {
 public:
  void Set(const GoldRankingItemInfo& info) override;
  void OnBtnPlayerInfo();
  void OnBtnSendGold();
  void PlaySendGoldEffect() { Start(AnimateSentGift()); }

 private:
  void UpdateGiftButton();
  Routine EnableGiftTomorrow();
  Routine AnimateSentGift();
  GoldRankingItemInfo info_;
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<Label> rankText_, nicknameText_, goldText_;
  Ref<Sprite> sendGoldImage_, vipIcon_, sendGoldEffect_;
  Ref<GameButton> sendGold_;
  FIELDS(LobbyGoldRankingItem, InfiniteItemBehavior, profilePhoto_, rankText_, nicknameText_, goldText_, sendGoldImage_,
         vipIcon_, sendGoldEffect_, sendGold_, OnBtnPlayerInfo, OnBtnSendGold)
};

class LobbyGoldRankingUI : public Singleton<LobbyGoldRankingUI> {
 public:
  void SetInfo(const std::vector<GameFriendInfo>& list);  // ranked, including the player
  void ReqSendGoldGift(const GoldRankingItemInfo& receiver) { Start(SendGoldGift(receiver)); }
  void SuccessSendGold(const PlayerText& nickname);  // shows in the friend's row that a gift was sent today
  void UpdateUserCurrencyInfo();                     // updates gold and photo in the player's own row
  void OnBtnFacebookInvite();
  void OnActive() override;

 private:
  void ShowListFromTop();  // builds all rows again
  Routine SendGoldGift(GoldRankingItemInfo receiver);
  std::vector<GoldRankingItemInfo> goldRankingItemList_;
  Ref<InfiniteListPopulator> infiniteList_;
  Ref<Object> emptyItem_;
  FIELDS(LobbyGoldRankingUI, Component, infiniteList_, emptyItem_, OnBtnFacebookInvite)
};

class RankingGiftTabs : public Singleton<RankingGiftTabs> {
 public:
  void OnBtnGoldRankingTab() { tabs_->OnBtnClick(0); }
  void OnBtnGiftBoxTab() { tabs_->OnBtnClick(1); }
  void OnActive() override;

 private:
  void ShowTab(int tab);
  void SetNewGiftBoxCount();  // updates the badge with the number of new gifts
  Ref<RidioButtonController> tabs_;
  Ref<Object> ranking_, gifts_, giftsTabBadge_;
  FIELDS(RankingGiftTabs, Component, tabs_, ranking_, gifts_, giftsTabBadge_)
};

// Shows that the player has passed a friend in the ranking, or was passed by one.
class PopupRankingChange : public PopupBase {
 public:
  // Fills both rows and starts the animation, after which the popup closes itself.
  void SetPopupInfo(int prevRank, int nextRank, const ProfilePhotoInfo& otherUserProfile,
                    const PlayerText& otherUserNickname);
  void OnReceiveEscape() override;  // closes the popup, but not during its first second

 private:
  Routine Play();  // lets the two rows change places, and then closes the popup
  void FillRow(Object& row, const ProfilePhotoInfo& photo, const PlayerText& nickname, int oldRank, int newRank);
  double startTime_ = GameTime();
  std::vector<Ref<Object>> rows_;  // the upper and the lower one
  Ref<Label> title_;
  FIELDS(PopupRankingChange, PopupBase, rows_, title_)
};

}  // namespace plazio
