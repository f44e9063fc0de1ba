// What players do to one another: they write, become friends, like, block and report.
#include "portal/players.h"

#include <ranges>

#include "portal/calendar.h"
#include "portal/friends.h"
#include "portal/gold.h"
#include "portal/mail.h"
#include "portal/names.h"
#include "portal/rooms.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/PlazioUnifiedProto.pb.h"

namespace plazio {

using Common::MailInfo;

namespace {

constexpr int longestMessage = 200;  // letters

// ---- mail ----------------------------------------------------------------------------------------
Common::SendMailReply::eRetCode Send(Call& call, const Common::SendMailRequest& request) {
  using Reply = Common::SendMailReply;
  if (Rooms::IsBot(request.receiver_id())) return Reply::RET_MESSAGE_BLOCK_USER;  // it would never answer
  const auto receiver = Friends(call.hall).Find(request.receiver_id());
  const int64_t sender = call.visit.account;
  const auto category = MailInfo::eMailCategory(request.mail_category());
  const std::string text = Compose(request.mail_message());
  const bool isRequest = category == MailInfo::FRIEND_REQUEST;
  if (!receiver || receiver->id == sender) return Reply::RET_FAIL;
  if (!isRequest && category != MailInfo::SEND_MESSAGE) return Reply::RET_FAIL;
  if (text.empty() != isRequest || CountLetters(text) > longestMessage) return Reply::RET_FAIL;
  if (Friends(call.hall).Has(receiver->id, Friends::Blocked, sender)) return Reply::RET_BLOCK;
  if (!(isRequest ? receiver->takesFriends : receiver->takesMessages)) return Reply::RET_MESSAGE_BLOCK_USER;
  if (isRequest && (Friends(call.hall).Has(sender, Friends::Friend, receiver->id) ||
                    Mail(call.hall).IsWaiting(receiver->id, sender, category))) {
    return Reply::RET_ALREADY_REQUEST;
  }
  if (!call.MayTalk()) return Reply::RET_FAIL;
  const bool hasRoom = Mail(call.hall).Post(receiver->id, {.category = category, .text = text, .sender = sender});
  return hasRoom ? Reply::RET_OK : Reply::RET_FAIL;
}

bool Accept(Call& call, int64_t letter) {
  const int64_t account = call.visit.account;
  const auto other = Mail(call.hall).SenderOf(account, letter, MailInfo::FRIEND_REQUEST);
  if (!other) return false;
  const bool isNew = call.hall.database.Whole([&] {
    Mail(call.hall).Delete(account, letter);
    if (!Friends(call.hall).Add(account, Friends::Friend, *other)) return false;  // both had asked
    Friends(call.hall).Add(*other, Friends::Friend, account);
    for (int64_t one : {account, *other}) Count(call.hall, one, Deed::MakeFriend);
    return true;
  });
  if (isNew) Mail(call.hall).Post(*other, {.category = MailInfo::FRIEND_ACCEPT, .sender = account});
  return true;
}

void TakeGifts(Call& call, const Common::ReceiveMailItemRequest& request) {
  Common::ReceiveMailItemReply answer;
  for (int64_t gift : request.mail_sids() | std::views::take(Mail::shown)) {
    const bool isTaken = !call.session().place.IsTable() && call.hall.database.Whole([&] {
      auto gold = Mail(call.hall).Take(call.visit.account, gift);
      return gold && (!*gold || call.hall.accounts.Move("gift box", {{call.visit.account, *gold}, {house, -*gold}}));
    });
    if (isTaken) answer.add_mail_sids(gift);
  }
  *answer.mutable_currency_info() = DescribePurses(Who(call));
  call.Reply(answer);
}

// ---- blocks, likes, reports ----------------------------------------------------------------------
template <class Reply, class Request> Reply Answer(const Request& request, typename Reply::eRetCode code) {
  Reply answer;
  answer.set_ret_code(code);
  answer.set_friend_plazio_id(request.friend_plazio_id());
  return answer;
}

void Block(Call& call, const Common::UpdateFriendBlockStateRequest& request) {
  using Reply = Common::UpdateFriendBlockStateReply;
  const auto other = Friends(call.hall).Find(request.friend_plazio_id());
  auto code = Reply::RET_OK;
  if (!other || other->id == call.visit.account) {
    code = Reply::RET_FAIL;
  } else if (!request.isblock()) {
    Friends(call.hall).End(call.visit.account, Friends::Blocked, other->id);
  } else if (!Friends(call.hall).Add(call.visit.account, Friends::Blocked, other->id)) {
    code = Reply::RET_BLOCK_USER;
  }
  Reply answer = Answer<Reply>(request, code);
  answer.set_isblock(request.isblock());
  call.Reply(answer);
}

using LikeReply = Common::UpdateFriendLikeStateReply;

LikeReply::eRetCode LikeBot(std::set<int64_t>& likedBy, int64_t account, bool isLiked) {
  if (isLiked) return likedBy.insert(account).second ? LikeReply::RET_OK : LikeReply::RET_ALREADY_LIKE;
  likedBy.erase(account);
  return LikeReply::RET_OK;
}

LikeReply::eRetCode LikePlayer(Call& call, const Account& other, bool isLiked) {
  Friends friends(call.hall);
  const Account own = Who(call);
  if (other.id == own.id) return LikeReply::RET_FAIL;
  if (!isLiked) {
    friends.End(own.id, Friends::Liked, other.id);
    return LikeReply::RET_OK;
  }
  if (friends.Has(own.id, Friends::Liked, other.id)) return LikeReply::RET_ALREADY_LIKE;
  if (!call.MayTalk()) return LikeReply::RET_FAIL;
  friends.Add(own.id, Friends::Liked, other.id);
  const bool isFirst = friends.Add(own.id, Friends::HasEverLiked, other.id);  // later ones are not told
  if (isFirst && !friends.IsBlocked(other.id, own.id)) {
    Common::NewMailAlarmToC alarm;
    alarm.set_sender_id(own.plazioId);
    alarm.set_sender_nickname(own.nickname);
    alarm.set_receiver_id(other.plazioId);
    alarm.set_notification_type(4);
    call.hall.Push(other.id, alarm);
  }
  return LikeReply::RET_OK;
}

void Like(Call& call, const Common::UpdateFriendLikeStateRequest& request) {
  auto code = LikeReply::RET_FAIL;
  if (const Rooms::Found bot = call.hall.rooms->OfBot(request.friend_plazio_id())) {
    code = LikeBot((*bot).likedBy, call.visit.account, request.islike());
  } else if (const auto other = Friends(call.hall).Find(request.friend_plazio_id())) {
    code = LikePlayer(call, *other, request.islike());
  }
  LikeReply answer = Answer<LikeReply>(request, code);
  answer.set_islike(request.islike());
  call.Reply(answer);
}

void Report(Call& call, const Common::ReportUserRequest& request) {
  const auto other = Friends(call.hall).Find(request.target_id());
  if (other && other->id != call.visit.account) {
    call.hall.database.Run(  // one a day counts
        "INSERT INTO reports SELECT ?1, ?2, ?3, ?4 "
        "WHERE NOT EXISTS(SELECT 1 FROM reports WHERE reporter = ?1 AND target = ?2 AND day = ?4)",
        call.visit.account, other->id, int(request.content()), Today(call.hall));
  }
  call.Reply(Common::ReportUserReply());
}

}  // namespace

Fame FameOf(Hall& hall, int64_t account) {
  if (!account) return {};  // a bot
  auto count = [&](const char* which) {
    return static_cast<int>(hall.database.Number(
        std::string("SELECT COUNT(*) FROM ledger WHERE account = ? AND reason GLOB 'hand *' AND ") + which, account));
  };
  return {count("amount > 0"), count("amount < 0"), Friends(hall).CountLikes(account)};
}

static void OfferPlayers(Hall& hall) {
  Mail(hall).MakeTable();
  Friends(hall).MakeTable();
  hall.database.Table("reports", "reporter INTEGER, target INTEGER, reason INTEGER, day INTEGER");
  hall.database.Run("CREATE INDEX IF NOT EXISTS reports_of ON reports(reporter, target, day)");
  hall.arrived.push_back([](Call& call) { Mail(call.hall).TellNews(call.visit.account); });

  hall.On<Common::MailBoxRequest>(Needs::Name, [](Call& call, auto& request) {
    call.Reply(Mail(call.hall).Open(call.visit.account, request.mail_box_type() == 2 ? Mail::Messages : Mail::Gifts));
  });
  hall.On<Common::SendMailRequest>(Needs::Name, [](Call& call, auto& request) {
    Common::SendMailReply answer;
    answer.set_ret_code(Send(call, request));
    call.Reply(answer);
  });
  hall.On<Common::DeleteMailRequest>(Needs::Name, [](Call& call, auto& request) {
    Common::DeleteMailReply answer;
    for (int64_t letter : request.mail_sids() | std::views::take(Mail::shown)) {
      if (Mail(call.hall).Delete(call.visit.account, letter)) answer.add_mail_sids(letter);
    }
    call.Reply(answer);
  });
  hall.On<Common::AddGameFriendRequest>(Needs::Name, [](Call& call, auto& request) {
    using Reply = Common::AddGameFriendReply;
    Reply answer;
    answer.set_ret_code(Accept(call, request.mail_sid()) ? Reply::RET_OK : Reply::RET_FAIL);
    answer.set_mail_sid(request.mail_sid());
    call.Reply(answer);
  });
  hall.On<Common::FriendListRequest>(Needs::Name, [](Call& call, auto& request) {
    Common::FriendListReply answer;
    for (const std::string& id : request.plazio_ids()) {
      if (answer.plazio_ids_size() == 100) break;
      answer.add_plazio_ids(id);
      const auto one = Friends(call.hall).Find(id);
      answer.add_vip_types(one ? VipLevelOf(call.hall, one->id) : 0);
    }
    call.Reply(answer);
  });
  hall.On<Common::ReceiveMailItemRequest>(Needs::Name, TakeGifts);
  hall.On<Common::UpdateFriendBlockStateRequest>(Needs::Name, Block);
  hall.On<Common::UpdateFriendLikeStateRequest>(Needs::Name, Like);
  hall.On<Common::ReportUserRequest>(Needs::Name, Report);
}
static const Service players(OfferPlayers);

}  // namespace plazio
