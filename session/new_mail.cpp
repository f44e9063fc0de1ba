#include "session/new_mail.h"

#include "core/localizing.h"
#include "core/my_info.h"
#include "core/remote_config.h"
#include "core/times.h"
#include "session/network.h"
#include "widgets/notice.h"

namespace plazio {

COMPONENT(FriendRequestGiftBoxChecker)

static void ShowNotice(const char* textKey, const std::string& nickname) {
  NoticeManager::ShowNotice<NoticeFlow>(Format(Translate(textKey), PlayerText(nickname)));
}

void FriendRequestGiftBoxChecker::OnFirstFrame() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &FriendRequestGiftBoxChecker::RcvOnlineUser));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &FriendRequestGiftBoxChecker::RcvMailInfo));
}

void FriendRequestGiftBoxChecker::RcvOnlineUser(const Common::NewMailAlarmToC& alarm) {
  constexpr int friendRequest = 1, message = 2, gold = 3, like = 4;  // protocol values
  Logger::Info("RcvOnlineUser");
  MyInfo& me = MyInfo::Instance();
  switch (alarm.notification_type()) {
    case friendRequest:
      ShowNotice("@NoticeFlow_FriendRequestReceive", alarm.sender_nickname());
      ++me.newMailBoxCount;
      break;
    case message:
      ShowNotice("@NoticeFlow_ReceiveSendMessage", alarm.sender_nickname());
      ++me.newMailBoxCount;
      break;
    case gold:
      ShowNotice("@NoticeFlow_ReceiveGoldGift", alarm.sender_nickname());
      ++me.newGiftBoxCount;
      break;
    case like: ShowNotice("@NoticeFlow_ReceiveLikeStatus", alarm.sender_nickname()); break;
    default: return;
  }
  me.changed();
}

void FriendRequestGiftBoxChecker::RcvMailInfo(const Common::MailInfoReply& counts) {
  MyInfo& me = MyInfo::Instance();
  me.newMailBoxCount = counts.new_mail_count();
  me.newGiftBoxCount = counts.new_giftbox_count();
  me.changed();
}

bool FriendRequestGiftBoxChecker::CanShowSlider(const Common::MailInfo& mail) const {
  constexpr Seconds defaultMaxAge = 6.9s;
  const Seconds configuredMaxAge(QuenvarConfigData::Instance().GetClientNumber("requestMailInterval"));
  const Seconds maxAge = configuredMaxAge > 0s ? configuredMaxAge : defaultMaxAge;
  const Seconds age = VietnamNow() - MakeDateTime(mail.register_date(), vietnamOffsetHours);
  const bool hasNotice =
      mail.mail_category() == Common::MailInfo::FRIEND_REQUEST || mail.mail_category() == Common::MailInfo::GIFT;
  return hasNotice && age < maxAge && !mail.sender().nickname().empty();
}

void FriendRequestGiftBoxChecker::CheckMailFriendRequest(const Common::MailInfo& mail) {
  if (CanShowSlider(mail)) ShowNotice("@NoticeFlow_FriendRequestReceive", mail.sender().nickname());
}
void FriendRequestGiftBoxChecker::CheckMailGift(const Common::MailInfo& mail) {
  if (CanShowSlider(mail)) ShowNotice("@NoticeFlow_ReceiveGoldGift", mail.sender().nickname());
}

}  // namespace plazio
