// Gold that waits in the player's mail: gifts of friends, and rewards.
#pragma once
#include "core/localizing.h"
#include "core/my_info.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "toolkit/singleton.h"
#include "widgets/infinite_list.h"
#include "widgets/profile_photo.h"

namespace plazio {

struct GiftBoxItemInfo {
  int64_t mailSid = 0;
  std::string plazioID;
  PlayerText nickname;  // of the sender; no name: a gift of the portal
  ProfilePhotoInfo photoInfo;
  PlayerText message;
  std::string reason;
  int64_t money = 0;
};

// Gifts and letters have a box each, and both are told in the same way. Of what may be in either, gold makes a gift.
bool IsGift(Common::MailInfo::eMailCategory category);  // whatever it holds
bool IsGift(const Common::MailInfo& mail);

void ShowNewGifts(Object& badge);  // how many he has not taken yet

class LobbyGiftBoxItem : public InfiniteItem<GiftBoxItemInfo>, public ILocalizeLanguageReceiver {
 public:
  void Set(const GiftBoxItemInfo& info) override;
  void LocalizeText() override;
  void OnBtnPlayerInfo();
  void OnBtnReceiveGold();

 private:
  GiftBoxItemInfo info_;
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<Object> plazioImage_;
  Ref<Label> titleText_, goldText_;
  FIELDS(LobbyGiftBoxItem, InfiniteItemBehavior, profilePhoto_, plazioImage_, titleText_, goldText_, OnBtnPlayerInfo,
         OnBtnReceiveGold)
};

class LobbyGiftBoxUI : public Singleton<LobbyGiftBoxUI> {
 public:
  void ReqMailBox() { Start(Load()); }
  void ReqReceiveMailItem(int64_t mailSid) { Start(Receive(mailSid)); }
  void SetInfo(const std::vector<Common::MailInfo>& mailInfoList);
  int64_t GetTakeMoneyInfo(const std::vector<int64_t>& sids) const;  // what these gifts hold together
  void TakeGift(const std::vector<int64_t>& sids);
  void OnActive() override;
  void OnInactive() override;

 private:
  void RefreshList();
  void ReloadIfNewGifts();  // another gift has come
  Routine Load();
  void RcvMailBox(const Common::MailBoxReply& box);
  Routine Receive(int64_t mailSid);
  std::vector<GiftBoxItemInfo> giftBoxItemList_;
  int lastGiftCount_ = 0;
  bool hasFreshGiftCount_ = false;  // how many wait now, since he has taken the last one
  Ref<InfiniteListPopulator> infiniteList_;
  Ref<Object> emptyItem_;
  FIELDS(LobbyGiftBoxUI, Component, infiniteList_, emptyItem_)
};

}  // namespace plazio
