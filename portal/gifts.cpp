// Gifts of gold: a small one to each friend once a day, and large ones to any player. The sender chooses the amount of
// a large gift.
#include "portal/calendar.h"
#include "portal/gold.h"
#include "portal/mail.h"
#include "portal/relationships.h"
#include "portal/rooms.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

namespace {

constexpr int minGiftSenderLevel = 5;
constexpr int largeGiftFeePercent = 2;  // subtracted from the gift; daily gifts have no fee
constexpr int maxLargeGiftsPerDay = 5;
constexpr int64_t dailyGiftGoldPerFriend = 1000;  // paid by the sender
constexpr int64_t minLargeGiftGold = 1'000'000, maxLargeGiftGold = 1'000'000'000;

// The numbers are those of the protocol and of the table `gifts`.
enum GiftKind { Daily = 1, Large = 2 };

int CountLargeGiftsToday(Server& server, int64_t sender) {
  return static_cast<int>(
      server.database.QueryNumberOrZero("SELECT COUNT(*) FROM gifts WHERE sender = ? AND kind = ? AND day = ?", sender,
                                        GiftKind::Large, VietnamToday(server)));
}

bool HasSentDailyGift(Server& server, int64_t sender, int64_t receiver) {
  return server.database.QueryNumberOrZero(
      "SELECT 1 FROM gifts WHERE sender = ? AND receiver = ? AND kind = ? AND day = ?", sender, receiver,
      GiftKind::Daily, VietnamToday(server));
}

Common::SendGoldGiftReply::eRetCode CheckGift(Call& call, const Account& sender, const Account& receiver, int kind,
                                              int64_t gold) {
  using Reply = Common::SendGoldGiftReply;
  Relationships relationships(call.server);
  if (receiver.id == sender.id || call.session().location.IsAtTable()) return Reply::RET_FAIL;
  if (kind == GiftKind::Daily && !relationships.Has(sender.id, Relationships::Friend, receiver.id))
    return Reply::RET_FAIL;
  if (kind == GiftKind::Large && (gold < minLargeGiftGold || gold > maxLargeGiftGold)) return Reply::RET_FAIL;
  if (kind != GiftKind::Daily && kind != GiftKind::Large) return Reply::RET_FAIL;
  if (sender.level < minGiftSenderLevel) return Reply::RET_LIMIT_LEVEL;
  if (relationships.HasBlockBetween(sender.id, receiver.id)) return Reply::RET_BLOCK_FRIEND;
  if (kind == GiftKind::Daily && HasSentDailyGift(call.server, sender.id, receiver.id)) return Reply::RET_ALREADY_GIFT;
  if (kind == GiftKind::Large && CountLargeGiftsToday(call.server, sender.id) >= maxLargeGiftsPerDay)
    return Reply::RET_MAX_COUNT;
  return sender.gold < gold ? Reply::RET_NO_GOLD : Reply::RET_OK;
}

Common::SendGoldGiftReply SendGoldGift(Call& call, const Common::SendGoldGiftRequest& request) {
  using Reply = Common::SendGoldGiftReply;
  Reply reply;
  const Account sender = CallerAccount(call);
  const auto receiver = Relationships(call.server).FindByPlazioId(request.receiver_id());
  const bool isDaily = request.gift_type() == GiftKind::Daily;
  const int64_t gold = isDaily ? dailyGiftGoldPerFriend : request.gift_gold();
  reply.set_gift_type(request.gift_type());
  reply.set_ret_code(receiver ? CheckGift(call, sender, *receiver, request.gift_type(), gold) : Reply::RET_FAIL);
  if (reply.ret_code() == Reply::RET_OK) {
    const int64_t fee = isDaily ? 0 : gold / 100 * largeGiftFeePercent;
    call.server.database.InTransaction([&] {
      // The house keeps the gold until the receiver takes the gift out of the mail.
      call.server.accounts.TransferFundsOrThrow("gift", {{sender.id, -gold}, {houseAccount, gold}});
      call.server.database.Run("INSERT INTO gifts VALUES(?, ?, ?, ?, ?)", sender.id, receiver->id, request.gift_type(),
                               gold, VietnamToday(call.server));
      Mailboxes(call.server).SendMail(receiver->id, {.gold = gold - fee, .sender = sender.id});
      AddMissionProgress(call.server, sender.id, MissionGoal::SendGift);
    });
    reply.set_gift_gold(gold);
    *reply.mutable_currency_info() = ToCurrencyInfo(CallerAccount(call));
  }
  reply.set_max_gift_count(maxLargeGiftsPerDay);
  reply.set_today_send_count(CountLargeGiftsToday(call.server, sender.id));
  return reply;
}

// The app shows how many large gifts the player sent today, and the limit.
void PushSentLargeGiftCount(Server& server, int64_t account) {
  Common::EventInfoReply info;
  info.mutable_event_info()->set_event_id("EVENT_GOLD_GIFT");
  info.mutable_event_info()->set_ival1(CountLargeGiftsToday(server, account));
  info.mutable_event_info()->set_ival2(maxLargeGiftsPerDay);
  server.Push(account, info);
}

const ServiceRegistration giftsService([](Server& server) {
  server.database.EnsureTable("gifts", "sender INTEGER, receiver INTEGER, kind INTEGER, gold INTEGER, day INTEGER");
  server.database.Run("CREATE INDEX IF NOT EXISTS gifts_of ON gifts(sender, kind, receiver, day)");
  server.lobbyDataSenders.push_back([&server](int64_t account) { PushSentLargeGiftCount(server, account); });
  server.clientSettings["sendGiftLevel"] = minGiftSenderLevel;
  server.clientSettings["sendgoldCommission"] = largeGiftFeePercent;
  server.AddHandler<Common::SendGoldGiftRequest>(
      Needs::Nickname, [](Call& call, auto& request) { call.Reply(SendGoldGift(call, request)); });
});

}  // namespace

}  // namespace plazio
