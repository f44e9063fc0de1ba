#include "portal/mail.h"

#include "portal/calendar.h"
#include "portal/friends.h"
#include "portal/players.h"
#include "protocol/PlazioUnifiedProto.pb.h"

namespace plazio {

using Common::MailInfo;

namespace {

// Requests and messages of players, notices, and that somebody is a friend now. All else holds gold.
const std::string isMessage = " category IN (2, 3, 6, 10) ";

enum Alarm { FriendRequest = 1, Greeting = 2, Gold = 3 };

Alarm AlarmOf(MailInfo::eMailCategory category) {
  if (category == MailInfo::FRIEND_REQUEST) return FriendRequest;
  return category == MailInfo::SEND_MESSAGE || category == MailInfo::FRIEND_ACCEPT ? Greeting : Gold;
}

}  // namespace

void Mail::MakeTable() {
  hall_.database.Table("mails",
                       "id INTEGER PRIMARY KEY AUTOINCREMENT, receiver INTEGER, sender INTEGER, category INTEGER, "
                       "text TEXT, reason TEXT, gold INTEGER, at INTEGER, seen INTEGER DEFAULT 0");
  hall_.database.Run("CREATE INDEX IF NOT EXISTS mails_of ON mails(receiver)");
}

bool Mail::Post(int64_t receiver, const Letter& letter) {
  hall_.database.Run(
      "INSERT INTO mails(receiver, sender, category, text, reason, gold, at) VALUES(?, ?, ?, ?, ?, ?, ?)", receiver,
      letter.sender, int(letter.category), letter.text, letter.reason, letter.gold, WallClock(hall_));
  const int64_t id = hall_.database.Last();
  MakeRoom(receiver);
  if (!hall_.database.Number("SELECT 1 FROM mails WHERE id = ?", id)) return false;
  // A stranger is announced once, and again when he has been read: else he would fill the top of another's screen.
  const bool isAnnounced = letter.category == MailInfo::SEND_MESSAGE &&
                           !Friends(hall_).Has(receiver, Friends::Friend, letter.sender) &&
                           hall_.database.Number(
                               "SELECT 1 FROM mails WHERE receiver = ? AND sender = ? AND category = ? AND seen = 0 "
                               "AND id < ?",
                               receiver, letter.sender, int(letter.category), id);
  if (!letter.sender || isAnnounced) {
    TellNews(receiver);
    return true;
  }
  const Account sender = hall_.accounts.Find(letter.sender).value();
  Common::NewMailAlarmToC alarm;  // the client counts on by itself
  alarm.set_sender_id(sender.plazioId);
  alarm.set_sender_nickname(sender.nickname);
  alarm.set_notification_type(AlarmOf(letter.category));
  hall_.Push(receiver, alarm);
  return true;
}

// Strangers' letters go first, then requests, then those of friends; what he has read before what is new, and the
// oldest of each. So nobody can write away what others have written to him.
void Mail::MakeRoom(int64_t receiver) {
  hall_.database.Run(
      "DELETE FROM mails WHERE id IN (SELECT id FROM mails "
      "LEFT JOIN ties ON account = receiver AND other = sender AND tie = ?3 WHERE receiver = ?1 AND" +
          isMessage +
          "ORDER BY CASE WHEN category = ?4 THEN 3 WHEN tie THEN 5 - seen ELSE 2 - seen END DESC, id DESC "
          "LIMIT -1 OFFSET ?2)",
      receiver, shown, int(Friends::Friend), int(MailInfo::FRIEND_REQUEST));
}

void Mail::TellNews(int64_t account) {
  auto count = [&](const std::string& which) {
    return static_cast<int>(
        hall_.database.Number("SELECT COUNT(*) FROM mails WHERE receiver = ? AND " + which, account));
  };
  Common::MailInfoReply news;
  news.set_new_mail_count(count("seen = 0 AND" + isMessage));
  news.set_new_giftbox_count(count("NOT" + isMessage));
  hall_.Push(account, news);
}

Common::MailBoxReply Mail::Open(int64_t account, Box box) {
  const std::string which = box == Messages ? isMessage : " NOT" + isMessage;
  Common::MailBoxReply answer;
  for (auto mails = hall_.database.Ask("SELECT id, sender, category, text, reason, gold, at, seen FROM mails "
                                       "WHERE receiver = ? AND" +
                                           which + "ORDER BY id DESC LIMIT ?",
                                       account, shown);
       mails.executeStep();) {
    MailInfo& mail = *answer.add_mail_infos();
    mail.set_mail_sid(mails.getColumn(0).getInt64());
    if (auto sender = hall_.accounts.Find(mails.getColumn(1).getInt64())) {
      mail.mutable_sender()->set_plazio_id(sender->plazioId);
      mail.mutable_sender()->set_nickname(sender->nickname);
      mail.mutable_sender()->set_sex(sender->sex);
      mail.mutable_sender()->set_photo_path(PhotoOf(hall_, *sender));
    }
    mail.set_mail_category(mails.getColumn(2).getInt());
    mail.set_mail_title(mails.getColumn(3).getString());
    mail.set_reason(mails.getColumn(4).getString());
    if (int64_t gold = mails.getColumn(5).getInt64()) mail.mutable_item_info()->set_quantity(gold);
    mail.set_register_date(mails.getColumn(6).getInt64());
    mail.set_checked(mails.getColumn(7).getInt() ? MailInfo::READ : MailInfo::NEW);
  }
  if (box == Messages) hall_.database.Run("UPDATE mails SET seen = 1 WHERE receiver = ? AND" + isMessage, account);
  return answer;
}

bool Mail::IsWaiting(int64_t receiver, int64_t sender, MailInfo::eMailCategory category) {
  return hall_.database.Number("SELECT 1 FROM mails WHERE receiver = ? AND sender = ? AND category = ?", receiver,
                               sender, category);
}

std::optional<int64_t> Mail::SenderOf(int64_t receiver, int64_t letter, MailInfo::eMailCategory category) {
  auto answer = hall_.database.Ask("SELECT sender FROM mails WHERE id = ? AND receiver = ? AND category = ?", letter,
                                   receiver, int(category));
  if (!answer.executeStep()) return {};
  return answer.getColumn(0).getInt64();
}

bool Mail::Delete(int64_t receiver, int64_t letter) {
  return hall_.database.Run("DELETE FROM mails WHERE id = ? AND receiver = ? AND" + isMessage, letter, receiver);
}

std::optional<int64_t> Mail::Take(int64_t receiver, int64_t gift) {
  std::optional<int64_t> gold;
  if (auto answer = hall_.database.Ask("SELECT gold FROM mails WHERE id = ? AND receiver = ? AND NOT" + isMessage, gift,
                                       receiver);
      answer.executeStep()) {
    gold = answer.getColumn(0).getInt64();
  }
  if (gold) hall_.database.Run("DELETE FROM mails WHERE id = ?", gift);
  return gold;
}

}  // namespace plazio
