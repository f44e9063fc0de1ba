#include "portal/mail.h"

#include "portal/calendar.h"
#include "portal/players.h"
#include "portal/relationships.h"
#include "protocol/PlazioUnifiedProto.pb.h"

namespace plazio {

using Common::MailInfo;

namespace {

// SQL that is true for messages: friend requests, texts from players, notices, and accepted friend requests. All other
// categories are gifts.
const std::string messageSqlCondition = " category IN (2, 3, 6, 10) ";

enum NotificationType { FriendRequest = 1, MessageOrAcceptance = 2, Gold = 3 };  // protocol values

NotificationType NotificationTypeOf(MailInfo::eMailCategory category) {
  if (category == MailInfo::FRIEND_REQUEST) return FriendRequest;
  if (category == MailInfo::SEND_MESSAGE || category == MailInfo::FRIEND_ACCEPT) return MessageOrAcceptance;
  return Gold;
}

}  // namespace

void Mailboxes::EnsureTable() {
  server_.database.EnsureTable(
      "mails",
      "id INTEGER PRIMARY KEY AUTOINCREMENT, receiver INTEGER, sender INTEGER, category INTEGER, "
      "text TEXT, reason TEXT, gold INTEGER, at INTEGER, seen INTEGER DEFAULT 0");
  server_.database.Run("CREATE INDEX IF NOT EXISTS mails_of ON mails(receiver)");
}

bool Mailboxes::SendMail(int64_t receiver, const NewMail& mail) {
  server_.database.Run(
      "INSERT INTO mails(receiver, sender, category, text, reason, gold, at) VALUES(?, ?, ?, ?, ?, ?, ?)", receiver,
      mail.sender, int(mail.category), mail.text, mail.giftReasonTextKeySuffix, mail.gold, UnixMilliseconds(server_));
  const int64_t id = server_.database.LastInsertedRowId();
  DeleteLeastImportantMessages(receiver);
  if (!server_.database.QueryNumberOrZero("SELECT 1 FROM mails WHERE id = ?", id))
    return false;  // deleted by DeleteLeastImportantMessages
  // The first message from a stranger shows a notice on the receiver's screen. Until this message is read, later
  // messages only change the number of new mails. Otherwise a stranger could fill the screen with notices.
  const bool hasUnreadFromStranger =
      mail.category == MailInfo::SEND_MESSAGE &&
      !Relationships(server_).Has(receiver, Relationships::Friend, mail.sender) &&
      server_.database.QueryNumberOrZero(
          "SELECT 1 FROM mails WHERE receiver = ? AND sender = ? AND category = ? AND seen = 0 "
          "AND id < ?",
          receiver, mail.sender, int(mail.category), id);
  // A notice names the sender, so a mail from the portal shows none.
  if (!mail.sender || hasUnreadFromStranger) {
    PushMailCounts(receiver);
    return true;
  }
  const Account sender = server_.accounts.Find(mail.sender).value();
  Common::NewMailAlarmToC alarm;  // the client also increases its number of new mails
  alarm.set_sender_id(sender.plazioId);
  alarm.set_sender_nickname(sender.nickname);
  alarm.set_notification_type(NotificationTypeOf(mail.category));
  server_.Push(receiver, alarm);
  return true;
}

// Keeps the most important messages, and of equally important ones the newest. The CASE returns the importance: 5 for a
// friend's unread message, 4 for a friend's read message, 3 for a friend request, 2 for other unread messages, and 1
// for other read messages. So a friend's message is never deleted to make space for a stranger's. The table `ties` has
// the Relationships.
void Mailboxes::DeleteLeastImportantMessages(int64_t receiver) {
  server_.database.Run(
      "DELETE FROM mails WHERE id IN (SELECT id FROM mails "
      "LEFT JOIN ties ON account = receiver AND other = sender AND tie = ?3 WHERE receiver = ?1 AND" +
          messageSqlCondition +
          "ORDER BY CASE WHEN category = ?4 THEN 3 WHEN tie THEN 5 - seen ELSE 2 - seen END DESC, id DESC "
          "LIMIT -1 OFFSET ?2)",
      receiver, maxMessages, int(Relationships::Friend), int(MailInfo::FRIEND_REQUEST));
}

void Mailboxes::PushMailCounts(int64_t account) {
  const auto count = [&](const std::string& condition) {
    return static_cast<int>(
        server_.database.QueryNumberOrZero("SELECT COUNT(*) FROM mails WHERE receiver = ? AND " + condition, account));
  };
  Common::MailInfoReply counts;
  counts.set_new_mail_count(count("seen = 0 AND" + messageSqlCondition));
  counts.set_new_giftbox_count(count("NOT" + messageSqlCondition));
  server_.Push(account, counts);
}

Common::MailBoxReply Mailboxes::ListMailsAndMarkMessagesRead(int64_t account, Box box) {
  const std::string condition = box == Messages ? messageSqlCondition : " NOT" + messageSqlCondition;
  Common::MailBoxReply reply;
  auto mails = server_.database.Query(
      "SELECT id, sender, category, text, reason, gold, at, seen FROM mails WHERE receiver = ? AND" + condition +
          "ORDER BY id DESC LIMIT ?",
      account, box == Messages ? maxMessages : maxShownGifts);
  while (mails.executeStep()) {
    MailInfo& mail = *reply.add_mail_infos();
    mail.set_mail_sid(mails.getColumn(0).getInt64());
    if (auto sender = server_.accounts.Find(mails.getColumn(1).getInt64())) {
      mail.mutable_sender()->set_plazio_id(sender->plazioId);
      mail.mutable_sender()->set_nickname(sender->nickname);
      mail.mutable_sender()->set_sex(sender->sex);
      mail.mutable_sender()->set_photo_path(PhotoUrl(server_, *sender));
    }
    mail.set_mail_category(mails.getColumn(2).getInt());
    mail.set_mail_title(mails.getColumn(3).getString());
    mail.set_reason(mails.getColumn(4).getString());
    const int64_t gold = mails.getColumn(5).getInt64();
    if (gold) mail.mutable_item_info()->set_quantity(gold);
    mail.set_register_date(mails.getColumn(6).getInt64());
    mail.set_checked(mails.getColumn(7).getInt() ? MailInfo::READ : MailInfo::NEW);
  }
  if (box == Messages)
    server_.database.Run("UPDATE mails SET seen = 1 WHERE receiver = ? AND" + messageSqlCondition, account);
  return reply;
}

bool Mailboxes::HasMailFrom(int64_t receiver, int64_t sender, MailInfo::eMailCategory category) {
  return server_.database.QueryNumberOrZero("SELECT 1 FROM mails WHERE receiver = ? AND sender = ? AND category = ?",
                                            receiver, sender, category);
}

std::optional<int64_t> Mailboxes::FindMailSender(int64_t receiver, int64_t mailId, MailInfo::eMailCategory category) {
  auto row = server_.database.Query("SELECT sender FROM mails WHERE id = ? AND receiver = ? AND category = ?", mailId,
                                    receiver, int(category));
  if (!row.executeStep()) return {};
  return row.getColumn(0).getInt64();
}

bool Mailboxes::DeleteMessage(int64_t receiver, int64_t mailId) {
  return server_.database.Run("DELETE FROM mails WHERE id = ? AND receiver = ? AND" + messageSqlCondition, mailId,
                              receiver);
}

std::optional<int64_t> Mailboxes::RemoveGift(int64_t receiver, int64_t mailId) {
  auto row = server_.database.Query(
      "SELECT gold FROM mails WHERE id = ? AND receiver = ? AND NOT" + messageSqlCondition, mailId, receiver);
  if (!row.executeStep()) return {};
  const int64_t gold = row.getColumn(0).getInt64();
  row.reset();
  server_.database.Run("DELETE FROM mails WHERE id = ?", mailId);
  return gold;
}

}  // namespace plazio
