// Shows a notice in every scene when the player receives a friend request, mail, gift or like. Updates the numbers of
// unread mails and unclaimed gifts in MyInfo.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/PlazioUnifiedProto.pb.h"
#include "protocol/names.h"
#include "toolkit/singleton.h"

namespace plazio {

class FriendRequestGiftBoxChecker : public SingletonDontDestroy<FriendRequestGiftBoxChecker> {
 public:
  void OnFirstFrame() override;

  // ---- not used by the app
  // Returns true if the mail is a friend request or a gift from a player, and only a few seconds old. The configuration
  // can set another age with requestMailInterval.
  bool CanShowSlider(const Common::MailInfo& mail) const;
  void CheckMailFriendRequest(const Common::MailInfo& mail);  // shows a friend request if CanShowSlider() is true
  void CheckMailGift(const Common::MailInfo& mail);           // shows a gift if CanShowSlider() is true

 private:
  void RcvOnlineUser(const Common::NewMailAlarmToC& alarm);  // handles a new mail, gift or like, in spite of the name
  void RcvMailInfo(const Common::MailInfoReply& counts);     // stores the numbers of unread mails and gifts
  FIELDS(FriendRequestGiftBoxChecker, Component)
};

}  // namespace plazio
