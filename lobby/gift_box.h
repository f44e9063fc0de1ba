// The gift box: gold that the player can collect, from friends or as a reward. Each gift is a mail.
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
  int64_t mailSid = 0;   // the server's id of the mail
  std::string plazioID;  // the sender's id; the nickname and the photo are also the sender's
  PlayerText nickname;   // empty if the gift is from the server
  ProfilePhotoInfo photoInfo;
  PlayerText message;  // the server's text; if it is empty, `reason` decides the text
  std::string reason;  // why the server sent the gift, such as "VIDEO"; part of a text's key
  int64_t money = 0;   // gold
};

// Gifts and other mails have separate lists, but come in the same type of message. A mail is a gift if its category
// says so or if it contains gold.
bool BelongsInGiftBox(const Common::MailInfo& mail);
bool IsGiftCategory(Common::MailInfo::eMailCategory category);

void UpdateNewGiftsBadge(Object& badge);  // shows the number of new gifts; hides the badge if there are none

// A gift's row in the list.
class LobbyGiftBoxItem : public InfiniteItem<GiftBoxItemInfo>, public ILocalizeLanguageReceiver {
 public:
  void Set(const GiftBoxItemInfo& info) override;
  void LocalizeText() override;
  void OnBtnPlayerInfo();  // opens the sender's profile
  void OnBtnReceiveGold();

 private:
  GiftBoxItemInfo info_;
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<Object> plazioImage_;  // replaces the photo if the gift is from the server
  Ref<Label> titleText_, goldText_;
  FIELDS(LobbyGiftBoxItem, InfiniteItemBehavior, profilePhoto_, plazioImage_, titleText_, goldText_, OnBtnPlayerInfo,
         OnBtnReceiveGold)
};

// The list of gifts that the player can collect.
class LobbyGiftBoxUI : public Singleton<LobbyGiftBoxUI> {
 public:
  void ReqMailBox() { Start(Load()); }                                   // loads the gifts, not the other mails
  void ReqReceiveMailItem(int64_t mailSid) { Start(Receive(mailSid)); }  // collects a gift
  void SetInfo(const std::vector<Common::MailInfo>& mailInfoList);       // replaces the list if any gift is new
  int64_t GetTakeMoneyInfo(const std::vector<int64_t>& sids) const;      // the gifts' gold in total
  void TakeGift(const std::vector<int64_t>& sids);  // removes collected gifts from the list; sends nothing
  void OnActive() override;
  void OnInactive() override;  // clears the list

 private:
  void ShowListFromTop();    // builds all rows again and scrolls to the top
  void ReloadIfMoreGifts();  // called when MyInfo changes; loads the gifts again if their number grew
  Routine Load();            // if the connection is lost, repeats the request after the reconnect
  void RcvMailBox(const Common::MailBoxReply& box);  // ignores the list of other mails
  Routine Receive(int64_t mailSid);  // shows the result in an alert; when it closes, the gift leaves the list
  std::vector<GiftBoxItemInfo> giftBoxItemList_;
  int lastGiftCount_ = 0;            // the last known MyInfo::newGiftBoxCount
  bool isGiftCountCurrent_ = false;  // whether the server sent a new count after the last gift was collected
  Ref<InfiniteListPopulator> infiniteList_;
  Ref<Object> emptyItem_;  // visible if there are no gifts
  FIELDS(LobbyGiftBoxUI, Component, infiniteList_, emptyItem_)
};

}  // namespace plazio
