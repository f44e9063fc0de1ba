// The players' mail. Each player has two boxes: one for messages, one for gifts of gold.
//   Mailboxes(server).SendMail(account, {.gold = 5000, .reason = "MISSION_COMPLETED"});
#pragma once
#include "portal/server.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

struct NewMail {
  Common::MailInfo::eMailCategory category = Common::MailInfo::GIFT;
  int64_t gold = 0;         // added to the receiver's balance when they take the gift
  std::string reason = {};  // of a gift. The client shows its text "@GiftBoxReason_" + reason if `text` is empty.
  std::string text = {};
  int64_t sender = 0;  // 0: the portal itself
};

class Mailboxes {
 public:
  enum Box { Gifts = 1, Messages = 2 };  // the protocol's numbers
  // The client gets only this many, newest first. Excess messages are deleted, excess gifts are kept.
  static constexpr int maxMailsPerBox = 200;

  explicit Mailboxes(Server& server) : server_(server) {}
  void EnsureTable();
  // Also notifies the receiver. Returns false if the box is full of messages that are more important than this one.
  bool SendMail(int64_t receiver, const NewMail& letter);
  void PushNewMailCounts(int64_t account);  // sends the number of new mails in each box

  Common::MailBoxReply OpenBox(int64_t account, Box box);
  bool HasMailFrom(int64_t receiver, int64_t sender, Common::MailInfo::eMailCategory category);
  std::optional<int64_t> SenderOf(int64_t receiver, int64_t letter, Common::MailInfo::eMailCategory category);
  bool DeleteMessage(int64_t receiver, int64_t letter);               // only a message, never a gift
  std::optional<int64_t> RemoveGift(int64_t receiver, int64_t gift);  // returns its gold, which the caller pays out

 private:
  void DeleteExcessMessages(int64_t receiver);
  Server& server_;
};

}  // namespace plazio
