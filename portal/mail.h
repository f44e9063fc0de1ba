// Players' mail: what they write to each other in one box, gifts of gold in the other.
//   Mail(hall).Post(account, {.gold = 5000, .reason = "MISSION_COMPLETED"});
#pragma once
#include "portal/server.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

struct NewMail {
  Common::MailInfo::eMailCategory category = Common::MailInfo::GIFT;
  int64_t gold = 0;         // the receiver has it once he takes it out
  std::string reason = {};  // of a gift: the client shows its text "@GiftBoxReason_" + reason,
  std::string text = {};    // unless there is a text of its own
  int64_t sender = 0;       // 0: the portal itself
};

class Mailboxes {
 public:
  enum Box { Gifts = 1, Messages = 2 };       // as requests number them
  static constexpr int maxMailsPerBox = 200;  // of a box, the newest first; it keeps no more messages, see MakeRoom

  explicit Mailboxes(Server& server) : server_(server) {}
  void EnsureTable();
  // And tells him, if he is there. False: a message that finds no room among what matters more to him.
  bool SendMail(int64_t receiver, const NewMail& letter);
  void PushNewCounts(int64_t account);  // how much is new in both boxes

  Common::MailBoxReply Open(int64_t account, Box box);
  bool HasMailFrom(int64_t receiver, int64_t sender, Common::MailInfo::eMailCategory category);
  std::optional<int64_t> SenderOf(int64_t receiver, int64_t letter, Common::MailInfo::eMailCategory category);
  bool Delete(int64_t receiver, int64_t letter);                      // a message
  std::optional<int64_t> RemoveGift(int64_t receiver, int64_t gift);  // out of the box, with what is in it

 private:
  void DeleteExcessMessages(int64_t receiver);
  Server& server_;
};

}  // namespace plazio
