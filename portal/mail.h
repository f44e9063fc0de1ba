// The mails that players get from each other and from the portal. Each player has two boxes, one for messages and one
// for gifts of gold.
//   Mailboxes(server).SendMail(account, {.gold = 5000, .giftReasonTextKeySuffix = "MISSION_COMPLETED"});
#pragma once
#include "portal/server.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

struct NewMail {
  Common::MailInfo::eMailCategory category = Common::MailInfo::GIFT;
  int64_t gold = 0;  // added to the receiver's balance when they take the gift
  // For a gift without `text`. The client shows its own text with the key "@GiftBoxReason_" and this suffix.
  std::string giftReasonTextKeySuffix = {};
  std::string text = {};
  int64_t sender = 0;  // an account, or 0 for the portal
};

class Mailboxes {
 public:
  enum Box { Gifts = 1, Messages = 2 };  // protocol values
  // Excess messages are deleted. Excess gifts are kept, but the client gets only the newest.
  static constexpr int maxMessages = 200, maxShownGifts = 200;

  explicit Mailboxes(Server& server) : server_(server) {}
  void EnsureTable();
  // Stores the mail and notifies the receiver. Returns false if the mail was not stored, because the box is full of
  // more important messages.
  bool SendMail(int64_t receiver, const NewMail& mail);
  void PushMailCounts(int64_t account);  // sends the numbers of unread messages and of gifts

  // Returns the newest mails of the box. Gifts count as new until the player takes them.
  Common::MailBoxReply ListMailsAndMarkMessagesRead(int64_t account, Box box);
  bool HasMailFrom(int64_t receiver, int64_t sender, Common::MailInfo::eMailCategory category);
  // Returns nothing if the receiver has no such mail of this category.
  std::optional<int64_t> FindMailSender(int64_t receiver, int64_t mailId, Common::MailInfo::eMailCategory category);
  // Returns false if there is no such message. Does not delete gifts.
  bool DeleteMessage(int64_t receiver, int64_t mailId);
  // Deletes the gift and returns its gold, which the caller has to pay to the receiver. Returns nothing if there is no
  // such gift.
  std::optional<int64_t> RemoveGift(int64_t receiver, int64_t mailId);

 private:
  void DeleteLeastImportantMessages(int64_t receiver);  // keeps maxMessages
  Server& server_;
};

}  // namespace plazio
