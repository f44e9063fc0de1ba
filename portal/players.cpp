// Requests about other players: mail, friendship, likes, blocks and reports.
#include "portal/players.h"

#include <ranges>

#include "portal/calendar.h"
#include "portal/gold.h"
#include "portal/mail.h"
#include "portal/player_text.h"
#include "portal/relationships.h"
#include "portal/rooms.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/PlazioUnifiedProto.pb.h"

namespace plazio {

using Common::MailInfo;

namespace {

constexpr int maxMessageCharacters = 200;

// ---- mail ----------------------------------------------------------------------------------------
Common::SendMailReply::eRetCode SendPlayerMail(Call& call, const Common::SendMailRequest& request) {
  using Reply = Common::SendMailReply;
  if (Rooms::IsBotId(request.receiver_id())) return Reply::RET_MESSAGE_BLOCK_USER;  // it would never answer
  const auto receiver = Relationships(call.server).FindByPlazioId(request.receiver_id());
  const int64_t sender = call.connection.account;
  const auto category = MailInfo::eMailCategory(request.mail_category());
  const std::string text = NormalizeUnicode(request.mail_message());
  const bool isRequest = category == MailInfo::FRIEND_REQUEST;
  if (!receiver || receiver->id == sender) return Reply::RET_FAIL;
  if (!isRequest && category != MailInfo::SEND_MESSAGE) return Reply::RET_FAIL;
  if (text.empty() != isRequest || CountCharacters(text) > maxMessageCharacters) return Reply::RET_FAIL;
  if (Relationships(call.server).Has(receiver->id, Relationships::Blocked, sender)) return Reply::RET_BLOCK;
  if (!(isRequest ? receiver->allowsFriendRequests : receiver->allowsMessages)) return Reply::RET_MESSAGE_BLOCK_USER;
  if (isRequest && (Relationships(call.server).Has(sender, Relationships::Friend, receiver->id) ||
                    Mailboxes(call.server).HasMailFrom(receiver->id, sender, category))) {
    return Reply::RET_ALREADY_REQUEST;
  }
  if (!call.AllowChat()) return Reply::RET_FAIL;
  const bool hasRoom =
      Mailboxes(call.server).SendMail(receiver->id, {.category = category, .text = text, .sender = sender});
  return hasRoom ? Reply::RET_OK : Reply::RET_FAIL;
}

bool AcceptFriendRequest(Call& call, int64_t letter) {
  const int64_t account = call.connection.account;
  const auto other = Mailboxes(call.server).SenderOf(account, letter, MailInfo::FRIEND_REQUEST);
  if (!other) return false;
  const bool isNew = call.server.database.InTransaction([&] {
    Mailboxes(call.server).DeleteMessage(account, letter);
    if (!Relationships(call.server).Add(account, Relationships::Friend, *other)) return false;  // both had asked
    Relationships(call.server).Add(*other, Relationships::Friend, account);
    for (int64_t one : {account, *other}) AddMissionProgress(call.server, one, MissionGoal::MakeFriend);
    return true;
  });
  if (isNew) Mailboxes(call.server).SendMail(*other, {.category = MailInfo::FRIEND_ACCEPT, .sender = account});
  return true;
}

void TakeGifts(Call& call, const Common::ReceiveMailItemRequest& request) {
  Common::ReceiveMailItemReply answer;
  for (int64_t gift : request.mail_sids() | std::views::take(Mailboxes::maxMailsPerBox)) {
    const bool isTaken = !call.session().location.IsTable() && call.server.database.InTransaction([&] {
      auto gold = Mailboxes(call.server).RemoveGift(call.connection.account, gift);
      return gold && (!*gold || call.server.accounts.TransferFunds(
                                    "gift box", {{call.connection.account, *gold}, {houseAccount, -*gold}}));
    });
    if (isTaken) answer.add_mail_sids(gift);
  }
  *answer.mutable_currency_info() = ToCurrencyInfo(CallerAccount(call));
  call.Reply(answer);
}

// ---- blocks, likes, reports ----------------------------------------------------------------------
template <class Reply, class Request> Reply MakeReply(const Request& request, typename Reply::eRetCode code) {
  Reply answer;
  answer.set_ret_code(code);
  answer.set_friend_plazio_id(request.friend_plazio_id());
  return answer;
}

void UpdateBlock(Call& call, const Common::UpdateFriendBlockStateRequest& request) {
  using Reply = Common::UpdateFriendBlockStateReply;
  const auto other = Relationships(call.server).FindByPlazioId(request.friend_plazio_id());
  auto code = Reply::RET_OK;
  if (!other || other->id == call.connection.account) {
    code = Reply::RET_FAIL;
  } else if (!request.isblock()) {
    Relationships(call.server).Remove(call.connection.account, Relationships::Blocked, other->id);
  } else if (!Relationships(call.server).Add(call.connection.account, Relationships::Blocked, other->id)) {
    code = Reply::RET_BLOCK_USER;
  }
  Reply answer = MakeReply<Reply>(request, code);
  answer.set_isblock(request.isblock());
  call.Reply(answer);
}

using LikeReply = Common::UpdateFriendLikeStateReply;

LikeReply::eRetCode UpdateBotLike(std::set<int64_t>& likedBy, int64_t account, bool isLiked) {
  if (isLiked) return likedBy.insert(account).second ? LikeReply::RET_OK : LikeReply::RET_ALREADY_LIKE;
  likedBy.erase(account);
  return LikeReply::RET_OK;
}

LikeReply::eRetCode UpdatePlayerLike(Call& call, const Account& other, bool isLiked) {
  Relationships friends(call.server);
  const Account own = CallerAccount(call);
  if (other.id == own.id) return LikeReply::RET_FAIL;
  if (!isLiked) {
    friends.Remove(own.id, Relationships::Liked, other.id);
    return LikeReply::RET_OK;
  }
  if (friends.Has(own.id, Relationships::Liked, other.id)) return LikeReply::RET_ALREADY_LIKE;
  if (!call.AllowChat()) return LikeReply::RET_FAIL;
  friends.Add(own.id, Relationships::Liked, other.id);
  const bool isFirst = friends.Add(own.id, Relationships::HasEverLiked, other.id);  // only the first like is notified
  if (isFirst && !friends.HasBlockBetween(other.id, own.id)) {
    Common::NewMailAlarmToC alarm;
    alarm.set_sender_id(own.plazioId);
    alarm.set_sender_nickname(own.nickname);
    alarm.set_receiver_id(other.plazioId);
    alarm.set_notification_type(4);
    call.server.Push(other.id, alarm);
  }
  return LikeReply::RET_OK;
}

void UpdateLike(Call& call, const Common::UpdateFriendLikeStateRequest& request) {
  auto code = LikeReply::RET_FAIL;
  if (const Rooms::RoomSeat bot = call.server.rooms->FindBot(request.friend_plazio_id())) {
    code = UpdateBotLike((*bot).likedBy, call.connection.account, request.islike());
  } else if (const auto other = Relationships(call.server).FindByPlazioId(request.friend_plazio_id())) {
    code = UpdatePlayerLike(call, *other, request.islike());
  }
  LikeReply answer = MakeReply<LikeReply>(request, code);
  answer.set_islike(request.islike());
  call.Reply(answer);
}

void ReportPlayer(Call& call, const Common::ReportUserRequest& request) {
  const auto other = Relationships(call.server).FindByPlazioId(request.target_id());
  if (other && other->id != call.connection.account) {
    call.server.database.Run(  // at most one per day and reported player
        "INSERT INTO reports SELECT ?1, ?2, ?3, ?4 "
        "WHERE NOT EXISTS(SELECT 1 FROM reports WHERE reporter = ?1 AND target = ?2 AND day = ?4)",
        call.connection.account, other->id, int(request.content()), Today(call.server));
  }
  call.Reply(Common::ReportUserReply());
}

}  // namespace

PlayerStats LoadPlayerStats(Server& server, int64_t account) {
  if (!account) return {};  // a bot
  auto count = [&](const char* which) {
    return static_cast<int>(server.database.QueryNumber(
        std::string("SELECT COUNT(*) FROM ledger WHERE account = ? AND reason GLOB 'hand *' AND ") + which, account));
  };
  return {count("amount > 0"), count("amount < 0"), Relationships(server).CountLikes(account)};
}

static void RegisterPlayers(Server& server) {
  Mailboxes(server).EnsureTable();
  Relationships(server).EnsureTable();
  server.database.EnsureTable("reports", "reporter INTEGER, target INTEGER, reason INTEGER, day INTEGER");
  server.database.Run("CREATE INDEX IF NOT EXISTS reports_of ON reports(reporter, target, day)");
  server.onLobbyEntered.push_back(
      [](Call& call) { Mailboxes(call.server).PushNewMailCounts(call.connection.account); });

  server.AddHandler<Common::MailBoxRequest>(Needs::Nickname, [](Call& call, auto& request) {
    call.Reply(
        Mailboxes(call.server)
            .OpenBox(call.connection.account, request.mail_box_type() == 2 ? Mailboxes::Messages : Mailboxes::Gifts));
  });
  server.AddHandler<Common::SendMailRequest>(Needs::Nickname, [](Call& call, auto& request) {
    Common::SendMailReply answer;
    answer.set_ret_code(SendPlayerMail(call, request));
    call.Reply(answer);
  });
  server.AddHandler<Common::DeleteMailRequest>(Needs::Nickname, [](Call& call, auto& request) {
    Common::DeleteMailReply answer;
    for (int64_t letter : request.mail_sids() | std::views::take(Mailboxes::maxMailsPerBox)) {
      if (Mailboxes(call.server).DeleteMessage(call.connection.account, letter)) answer.add_mail_sids(letter);
    }
    call.Reply(answer);
  });
  server.AddHandler<Common::AddGameFriendRequest>(Needs::Nickname, [](Call& call, auto& request) {
    using Reply = Common::AddGameFriendReply;
    Reply answer;
    answer.set_ret_code(AcceptFriendRequest(call, request.mail_sid()) ? Reply::RET_OK : Reply::RET_FAIL);
    answer.set_mail_sid(request.mail_sid());
    call.Reply(answer);
  });
  server.AddHandler<Common::FriendListRequest>(Needs::Nickname, [](Call& call, auto& request) {
    Common::FriendListReply answer;
    for (const std::string& id : request.plazio_ids()) {
      if (answer.plazio_ids_size() == 100) break;
      answer.add_plazio_ids(id);
      const auto one = Relationships(call.server).FindByPlazioId(id);
      answer.add_vip_types(one ? VipLevelOf(call.server, one->id) : 0);
    }
    call.Reply(answer);
  });
  server.AddHandler<Common::ReceiveMailItemRequest>(Needs::Nickname, TakeGifts);
  server.AddHandler<Common::UpdateFriendBlockStateRequest>(Needs::Nickname, UpdateBlock);
  server.AddHandler<Common::UpdateFriendLikeStateRequest>(Needs::Nickname, UpdateLike);
  server.AddHandler<Common::ReportUserRequest>(Needs::Nickname, ReportPlayer);
}
static const Service playersService(RegisterPlayers);

}  // namespace plazio
