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

struct GoldRankingItemInfo {  // a row of the ranking: a friend, or the player
  int rank = 0;               // 1 for the richest
  ProfilePhotoInfo photoInfo;
  std::string plazioID;
  PlayerText nickname;
  int64_t money = 0;                            // gold
  std::optional<DateTime> lastGiftDate;         // the last daily gift to this friend, in Vietnam's time
  int vipType = 0;                              // VIP level
  std::string Key() const { return plazioID; }  // identifies the row in the list
  // Returns false if the player already sent this friend a gift today. `now` is VietnamNow().
  bool CanSendGold(DateTime now) const;
};

// A row of the ranking, with a button that sends the friend a gift.
class LobbyGoldRankingItem : public InfiniteItem<GoldRankingItemInfo> {
 public:
  void Set(const GoldRankingItemInfo& info) override;
  void OnBtnPlayerInfo();
  void OnBtnSendGold();  // sends the gift without asking for confirmation
  void PlaySendGoldEffect() { Start(AnimateSentGift()); }

 private:
  void UpdateGiftButton();       // also starts EnableGiftTomorrow() if today's gift is already sent
  Routine EnableGiftTomorrow();  // waits until the next day begins in Vietnam
  Routine AnimateSentGift();     // an envelope flies away
  GoldRankingItemInfo info_;
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<Label> rankText_, nicknameText_, goldText_;
  Ref<Sprite> vipIcon_;
  Ref<Sprite> sendGoldImage_;   // the gift button's icon
  Ref<Sprite> sendGoldEffect_;  // the envelope of AnimateSentGift()
  Ref<GameButton> sendGold_;
  FIELDS(LobbyGoldRankingItem, InfiniteItemBehavior, profilePhoto_, rankText_, nicknameText_, goldText_, sendGoldImage_,
         vipIcon_, sendGoldEffect_, sendGold_, OnBtnPlayerInfo, OnBtnSendGold)
};

// The list of the player's friends, ranked by their gold.
class LobbyGoldRankingUI : public Singleton<LobbyGoldRankingUI> {
 public:
  void SetInfo(const std::vector<GameFriendInfo>& list);  // `list` is ranked and includes the player
  // Sends a friend the daily gift of 1,000 gold and shows the result.
  void ReqSendGoldGift(const GoldRankingItemInfo& receiver) { Start(SendGoldGift(receiver)); }
  void SuccessSendGold(const PlayerText& nickname);  // marks today's gift in the friend's row and animates it
  void UpdateUserCurrencyInfo();                     // updates gold and photo in the player's own row
  void OnBtnFacebookInvite();
  void OnActive() override;

 private:
  void ShowListFromTop();  // builds all rows again
  Routine SendGoldGift(GoldRankingItemInfo receiver);
  std::vector<GoldRankingItemInfo> goldRankingItemList_;
  Ref<InfiniteListPopulator> infiniteList_;
  Ref<Object> emptyItem_;  // visible if the ranking is empty
  FIELDS(LobbyGoldRankingUI, Component, infiniteList_, emptyItem_, OnBtnFacebookInvite)
};

// The panel's two tabs, and a badge for new gifts.
class RankingGiftTabs : public Singleton<RankingGiftTabs> {
 public:
  void OnBtnGoldRankingTab() { tabs_->OnBtnClick(Ranking); }
  void OnBtnGiftBoxTab() { tabs_->OnBtnClick(Gifts); }
  void OnActive() override;  // shows the tab that was selected last

 private:
  enum Tab { Ranking, Gifts };
  void ShowTab(int tab);
  void SetNewGiftBoxCount();  // updates the badge
  Ref<RidioButtonController> tabs_;
  Ref<Object> ranking_, gifts_, giftsTabBadge_;
  FIELDS(RankingGiftTabs, Component, tabs_, ranking_, gifts_, giftsTabBadge_)
};

// Shows that the player passed a friend in the ranking, or a friend passed the player.
class PopupRankingChange : public PopupBase {
 public:
  // Also starts the animation, after which the popup closes itself. The ranks are the player's own.
  void SetPopupInfo(int prevRank, int nextRank, const ProfilePhotoInfo& otherUserProfile,
                    const PlayerText& otherUserNickname);
  void OnReceiveEscape() override;  // closes the popup, but not during its first second

 private:
  Routine Play();  // animates how the two rows change places, then closes the popup
  void FillRow(Object& row, const ProfilePhotoInfo& photo, const PlayerText& nickname, int oldRank, int newRank);
  double startTime_ = GameTime();  // when the popup opened
  std::vector<Ref<Object>> rows_;  // the upper and the lower row
  Ref<Label> title_;
  FIELDS(PopupRankingChange, PopupBase, rows_, title_)
};

}  // namespace plazio
