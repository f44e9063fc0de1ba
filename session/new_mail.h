// Shows a notice, in any scene, when the player gets a friend request, a mail, a gift or a like. Counts unread mails
// and gifts.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/PlazioUnifiedProto.pb.h"
#include "protocol/names.h"
#include "toolkit/singleton.h"

namespace plazio {

class FriendRequestGiftBoxChecker : public SingletonDontDestroy<FriendRequestGiftBoxChecker> {
 public:
  void OnFirstFrame() override;

  // Whether this friend request or gift from a mail list is so new that no notice has been shown for it.
  bool CanShowSlider(const Common::MailInfo& mail) const;
  void CheckMailFriendRequest(const Common::MailInfo& mail);
  void CheckMailGift(const Common::MailInfo& mail);

 private:
  void RcvOnlineUser(const Common::NewMailAlarmToC& alarm);
  void RcvMailInfo(const Common::MailInfoReply& counts);
  FIELDS(FriendRequestGiftBoxChecker, Component)
};

}  // namespace plazio
