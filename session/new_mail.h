// Tells the player, wherever he is, that somebody has written, given or liked, and counts what he has not opened yet.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/PlazioUnifiedProto.pb.h"
#include "protocol/names.h"
#include "toolkit/singleton.h"

namespace plazio {

class FriendRequestGiftBoxChecker : public SingletonDontDestroy<FriendRequestGiftBoxChecker> {
 public:
  void OnFirstFrame() override;

  // Of a mail that came in a list: whether it is so new that nobody has told of it.
  bool CanShowSlider(const Common::MailInfo& mail) const;
  void CheckMailFriendRequest(const Common::MailInfo& mail);
  void CheckMailGift(const Common::MailInfo& mail);

 private:
  void RcvOnlineUser(const Common::NewMailAlarmToC& alarm);
  void RcvMailInfo(const Common::MailInfoReply& counts);
  FIELDS(FriendRequestGiftBoxChecker, Component)
};

}  // namespace plazio
