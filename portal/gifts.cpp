// Gifts of gold: to each friend once a day, or as much as the sender chooses.
#include "portal/calendar.h"
#include "portal/friends.h"
#include "portal/gold.h"
#include "portal/mail.h"
#include "portal/rooms.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

namespace {

constexpr int giftLevel = 5;         // of the sender
constexpr int giftFee = 2;           // percent
constexpr int giftsADay = 5;         // of an amount that the sender chooses
constexpr int64_t dailyGift = 1000;  // to a friend
constexpr int64_t leastGift = 1'000'000, mostGift = 1'000'000'000;

struct GiftKind {  // as the protocol numbers them, and the table of gifts
  enum { Daily = 1, Chosen = 2 };
};

int GiftsToday(Hall& hall, int64_t sender) {
  return static_cast<int>(hall.database.Number("SELECT COUNT(*) FROM gifts WHERE sender = ? AND kind = ? AND day = ?",
                                               sender, GiftKind::Chosen, Today(hall)));
}

bool HasGivenToday(Hall& hall, int64_t sender, int64_t receiver) {
  return hall.database.Number("SELECT 1 FROM gifts WHERE sender = ? AND receiver = ? AND kind = ? AND day = ?", sender,
                              receiver, GiftKind::Daily, Today(hall));
}

Common::SendGoldGiftReply::eRetCode Judge(Call& call, const Account& sender, const Account& receiver, int kind,
                                          int64_t gold) {
  using Reply = Common::SendGoldGiftReply;
  Friends friends(call.hall);
  if (receiver.id == sender.id || call.session().place.IsTable()) return Reply::RET_FAIL;
  if (kind == GiftKind::Daily && !friends.Has(sender.id, Friends::Friend, receiver.id)) return Reply::RET_FAIL;
  if (kind == GiftKind::Chosen && (gold < leastGift || gold > mostGift)) return Reply::RET_FAIL;
  if (kind != GiftKind::Daily && kind != GiftKind::Chosen) return Reply::RET_FAIL;
  if (sender.level < giftLevel) return Reply::RET_LIMIT_LEVEL;
  if (friends.IsBlocked(sender.id, receiver.id)) return Reply::RET_BLOCK_FRIEND;
  if (kind == GiftKind::Daily && HasGivenToday(call.hall, sender.id, receiver.id)) return Reply::RET_ALREADY_GIFT;
  if (kind == GiftKind::Chosen && GiftsToday(call.hall, sender.id) >= giftsADay) return Reply::RET_MAX_COUNT;
  return sender.gold < gold ? Reply::RET_NO_GOLD : Reply::RET_OK;
}

Common::SendGoldGiftReply Give(Call& call, const Common::SendGoldGiftRequest& request) {
  using Reply = Common::SendGoldGiftReply;
  Reply answer;
  const Account sender = Who(call);
  const auto receiver = Friends(call.hall).Find(request.receiver_id());
  const bool isDaily = request.gift_type() == GiftKind::Daily;
  const int64_t gold = isDaily ? dailyGift : request.gift_gold();
  answer.set_gift_type(request.gift_type());
  answer.set_ret_code(receiver ? Judge(call, sender, *receiver, request.gift_type(), gold) : Reply::RET_FAIL);
  if (answer.ret_code() == Reply::RET_OK) {
    const int64_t fee = isDaily ? 0 : gold / 100 * giftFee;
    call.hall.database.Whole([&] {
      call.hall.accounts.MustMove("gift", {{sender.id, -gold}, {house, gold}});
      call.hall.database.Run("INSERT INTO gifts VALUES(?, ?, ?, ?, ?)", sender.id, receiver->id, request.gift_type(),
                             gold, Today(call.hall));
      Mail(call.hall).Post(receiver->id, {.gold = gold - fee, .sender = sender.id});
      Count(call.hall, sender.id, Deed::SendGift);
    });
    answer.set_gift_gold(gold);
    *answer.mutable_currency_info() = DescribePurses(Who(call));
  }
  answer.set_max_gift_count(giftsADay);
  answer.set_today_send_count(GiftsToday(call.hall, sender.id));
  return answer;
}

// How often he may still give.
void TellGifts(Hall& hall, int64_t account) {
  Common::EventInfoReply gifts;
  gifts.mutable_event_info()->set_event_id("EVENT_GOLD_GIFT");
  gifts.mutable_event_info()->set_ival1(GiftsToday(hall, account));
  gifts.mutable_event_info()->set_ival2(giftsADay);
  hall.Push(account, gifts);
}

const Service gifts([](Hall& hall) {
  hall.database.Table("gifts", "sender INTEGER, receiver INTEGER, kind INTEGER, gold INTEGER, day INTEGER");
  hall.database.Run("CREATE INDEX IF NOT EXISTS gifts_of ON gifts(sender, kind, receiver, day)");
  hall.tellLobby.push_back([&hall](int64_t account) { TellGifts(hall, account); });
  hall.settings["sendGiftLevel"] = giftLevel;
  hall.settings["sendgoldCommission"] = giftFee;
  hall.On<Common::SendGoldGiftRequest>(Needs::Name, [](Call& call, auto& request) { call.Reply(Give(call, request)); });
});

}  // namespace

}  // namespace plazio
