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

constexpr int maxMailCharacters = 200;

// ---- mail ----------------------------------------------------------------------------------------
Common::SendMailReply::eRetCode SendPlayerMail(Call& call, const Common::SendMailRequest& request) {
  using Reply = Common::SendMailReply;
  if (Rooms::IsBotId(request.receiver_id())) return Reply::RET_MESSAGE_BLOCK_USER;  // bots don't read mail
  const auto receiver = Relationships(call.server).FindByPlazioId(request.receiver_id());
  const int64_t sender = call.connection.authenticatedAccount;
  const auto category = MailInfo::eMailCategory(request.mail_category());
  const std::string text = NormalizeUnicode(request.mail_message());
  const bool isFriendRequest = category == MailInfo::FRIEND_REQUEST;
  if (!receiver || receiver->id == sender) return Reply::RET_FAIL;
  if (!isFriendRequest && category != MailInfo::SEND_MESSAGE) return Reply::RET_FAIL;
  const bool hasText = !text.empty(), needsText = !isFriendRequest;  // a friend request has no text
  if (hasText != needsText || CountCharacters(text) > maxMailCharacters) return Reply::RET_FAIL;
  if (Relationships(call.server).Has(receiver->id, Relationships::Blocked, sender)) return Reply::RET_BLOCK;
  const bool isAllowed = isFriendRequest ? receiver->allowsFriendRequests : receiver->allowsMessages;
  if (!isAllowed) return Reply::RET_MESSAGE_BLOCK_USER;
  if (isFriendRequest && (Relationships(call.server).Has(sender, Relationships::Friend, receiver->id) ||
                          Mailboxes(call.server).HasMailFrom(receiver->id, sender, category))) {
    return Reply::RET_ALREADY_REQUEST;
  }
  if (!call.AllowMessageToPlayers()) return Reply::RET_FAIL;
  const bool isStored =
      Mailboxes(call.server).SendMail(receiver->id, {.category = category, .text = text, .sender = sender});
  return isStored ? Reply::RET_OK : Reply::RET_FAIL;
}

// Returns false if the mail is not a friend request to the caller.
bool AcceptFriendRequest(Call& call, int64_t mailId) {
  const int64_t account = call.connection.authenticatedAccount;
  const auto other = Mailboxes(call.server).FindMailSender(account, mailId, MailInfo::FRIEND_REQUEST);
  if (!other) return false;
  const bool isNewFriendship = call.server.database.InTransaction([&] {
    Mailboxes(call.server).DeleteMessage(account, mailId);
    // If both players sent a request, the first accepted request already made them friends.
    const bool isNew = Relationships(call.server).AddOneWay(account, Relationships::Friend, *other);
    if (!isNew) return false;
    Relationships(call.server).AddOneWay(*other, Relationships::Friend, account);
    for (int64_t player : {account, *other}) AddMissionProgress(call.server, player, MissionGoal::MakeFriend);
    return true;
  });
  if (isNewFriendship)
    Mailboxes(call.server).SendMail(*other, {.category = MailInfo::FRIEND_ACCEPT, .sender = account});
  return true;
}

// Returns false if there is no such gift, or if its gold can't be paid. An unpaid gift stays in the box.
bool TakeGift(Call& call, int64_t mailId) {
  const int64_t account = call.connection.authenticatedAccount;
  try {
    return call.server.database.InTransaction([&] {
      const auto gold = Mailboxes(call.server).RemoveGift(account, mailId);
      if (!gold) return false;
      if (*gold != 0) GrantGoldSilently(call.server, account, *gold, "gift box");
      return true;
    });
  } catch (const std::exception& error) {
    call.server.LogError(error.what());
    return false;
  }
}

// Takes no gifts while the player is at a table.
void TakeGifts(Call& call, const Common::ReceiveMailItemRequest& request) {
  Common::ReceiveMailItemReply reply;
  if (!call.session().location.IsAtTable()) {
    for (int64_t mailId : request.mail_sids() | std::views::take(Mailboxes::maxShownGifts)) {
      const bool isTaken = TakeGift(call, mailId);
      if (isTaken) reply.add_mail_sids(mailId);
    }
  }
  *reply.mutable_currency_info() = ToCurrencyInfo(CallerAccount(call));
  call.Reply(reply);
}

// ---- blocks, likes, reports ----------------------------------------------------------------------
template <class Reply, class Request> Reply MakeReply(const Request& request, typename Reply::eRetCode code) {
  Reply reply;
  reply.set_ret_code(code);
  reply.set_friend_plazio_id(request.friend_plazio_id());
  return reply;
}

// A blocked friend stays a friend, but is listed only as blocked.
void UpdateBlock(Call& call, const Common::UpdateFriendBlockStateRequest& request) {
  using Reply = Common::UpdateFriendBlockStateReply;
  const auto other = Relationships(call.server).FindByPlazioId(request.friend_plazio_id());
  auto code = Reply::RET_OK;
  if (!other || other->id == call.connection.authenticatedAccount) {
    code = Reply::RET_FAIL;
  } else if (!request.isblock()) {
    Relationships(call.server).RemoveOneWay(call.connection.authenticatedAccount, Relationships::Blocked, other->id);
  } else if (!Relationships(call.server)
                  .AddOneWay(call.connection.authenticatedAccount, Relationships::Blocked, other->id)) {
    code = Reply::RET_BLOCK_USER;  // was already blocked
  }
  Reply reply = MakeReply<Reply>(request, code);
  reply.set_isblock(request.isblock());
  call.Reply(reply);
}

using LikeReply = Common::UpdateFriendLikeStateReply;

LikeReply::eRetCode UpdateBotLike(std::set<int64_t>& likedBy, int64_t account, bool isLiked) {
  if (!isLiked) {
    likedBy.erase(account);
    return LikeReply::RET_OK;
  }
  const bool isNewLike = likedBy.insert(account).second;
  return isNewLike ? LikeReply::RET_OK : LikeReply::RET_ALREADY_LIKE;
}

// Notifies the other player when the caller likes them for the first time.
LikeReply::eRetCode UpdatePlayerLike(Call& call, const Account& other, bool isLiked) {
  constexpr int likeNotification = 4;  // protocol value
  Relationships relationships(call.server);
  const Account caller = CallerAccount(call);
  if (other.id == caller.id) return LikeReply::RET_FAIL;
  if (!isLiked) {
    relationships.RemoveOneWay(caller.id, Relationships::Liked, other.id);
    return LikeReply::RET_OK;
  }
  if (relationships.Has(caller.id, Relationships::Liked, other.id)) return LikeReply::RET_ALREADY_LIKE;
  if (!call.AllowMessageToPlayers()) return LikeReply::RET_FAIL;
  relationships.AddOneWay(caller.id, Relationships::Liked, other.id);
  const bool isFirstLike = relationships.AddOneWay(caller.id, Relationships::HasEverLiked, other.id);
  if (isFirstLike && !relationships.HasBlockBetween(other.id, caller.id)) {
    Common::NewMailAlarmToC alarm;
    alarm.set_sender_id(caller.plazioId);
    alarm.set_sender_nickname(caller.nickname);
    alarm.set_receiver_id(other.plazioId);
    alarm.set_notification_type(likeNotification);
    call.server.Push(other.id, alarm);
  }
  return LikeReply::RET_OK;
}

void UpdateLike(Call& call, const Common::UpdateFriendLikeStateRequest& request) {
  auto code = LikeReply::RET_FAIL;
  if (const Rooms::RoomSeat bot = call.server.rooms->FindBot(request.friend_plazio_id())) {
    code = UpdateBotLike(bot->botLikedBy, call.connection.authenticatedAccount, request.islike());
  } else if (const auto other = Relationships(call.server).FindByPlazioId(request.friend_plazio_id())) {
    code = UpdatePlayerLike(call, *other, request.islike());
  }
  LikeReply reply = MakeReply<LikeReply>(request, code);
  reply.set_islike(request.islike());
  call.Reply(reply);
}

void ReportPlayer(Call& call, const Common::ReportUserRequest& request) {
  const auto other = Relationships(call.server).FindByPlazioId(request.target_id());
  if (other && other->id != call.connection.authenticatedAccount) {
    // Stores only the caller's first report of this player per day.
    call.server.database.Run(
        "INSERT INTO reports SELECT ?1, ?2, ?3, ?4 "
        "WHERE NOT EXISTS(SELECT 1 FROM reports WHERE reporter = ?1 AND target = ?2 AND day = ?4)",
        call.connection.authenticatedAccount, other->id, int(request.content()), VietnamToday(call.server));
  }
  call.Reply(Common::ReportUserReply());
}

}  // namespace

PlayerStats LoadPlayerStats(Server& server, int64_t account) {
  if (!account) return {};  // a bot
  const auto countHands = [&](const char* condition) {
    return static_cast<int>(server.database.QueryNumberOrZero(
        std::string("SELECT COUNT(*) FROM ledger WHERE account = ? AND reason GLOB 'hand *' AND ") + condition,
        account));
  };
  return {countHands("amount > 0"), countHands("amount < 0"), Relationships(server).CountReceivedLikes(account)};
}

static void RegisterSocialHandlers(Server& server) {
  Mailboxes(server).EnsureTable();
  Relationships(server).EnsureTable();
  server.database.EnsureTable("reports", "reporter INTEGER, target INTEGER, reason INTEGER, day INTEGER");
  server.database.Run("CREATE INDEX IF NOT EXISTS reports_of ON reports(reporter, target, day)");
  server.onAppOrLobbyEntered.push_back(
      [](Call& call) { Mailboxes(call.server).PushMailCounts(call.connection.authenticatedAccount); });

  server.AddHandler<Common::MailBoxRequest>(Needs::Nickname, [](Call& call, auto& request) {
    const auto box = request.mail_box_type() == Mailboxes::Messages ? Mailboxes::Messages : Mailboxes::Gifts;
    call.Reply(Mailboxes(call.server).ListMailsAndMarkMessagesRead(call.connection.authenticatedAccount, box));
  });
  server.AddHandler<Common::SendMailRequest>(Needs::Nickname, [](Call& call, auto& request) {
    Common::SendMailReply reply;
    reply.set_ret_code(SendPlayerMail(call, request));
    call.Reply(reply);
  });
  server.AddHandler<Common::DeleteMailRequest>(Needs::Nickname, [](Call& call, auto& request) {
    Common::DeleteMailReply reply;
    for (int64_t mailId : request.mail_sids() | std::views::take(Mailboxes::maxMessages)) {
      const bool isDeleted = Mailboxes(call.server).DeleteMessage(call.connection.authenticatedAccount, mailId);
      if (isDeleted) reply.add_mail_sids(mailId);
    }
    call.Reply(reply);
  });
  server.AddHandler<Common::AddGameFriendRequest>(Needs::Nickname, [](Call& call, auto& request) {
    using Reply = Common::AddGameFriendReply;
    Reply reply;
    reply.set_ret_code(AcceptFriendRequest(call, request.mail_sid()) ? Reply::RET_OK : Reply::RET_FAIL);
    reply.set_mail_sid(request.mail_sid());
    call.Reply(reply);
  });
  // The client already has the list of friends, and requests their VIP levels.
  server.AddHandler<Common::FriendListRequest>(Needs::Nickname, [](Call& call, auto& request) {
    constexpr int maxPlayersPerRequest = 100;
    Common::FriendListReply reply;
    for (const std::string& id : request.plazio_ids() | std::views::take(maxPlayersPerRequest)) {
      const auto player = Relationships(call.server).FindByPlazioId(id);
      reply.add_plazio_ids(id);
      reply.add_vip_types(player ? VipLevelOf(call.server, player->id) : 0);
    }
    call.Reply(reply);
  });
  server.AddHandler<Common::ReceiveMailItemRequest>(Needs::Nickname, TakeGifts);
  server.AddHandler<Common::UpdateFriendBlockStateRequest>(Needs::Nickname, UpdateBlock);
  server.AddHandler<Common::UpdateFriendLikeStateRequest>(Needs::Nickname, UpdateLike);
  server.AddHandler<Common::ReportUserRequest>(Needs::Nickname, ReportPlayer);
}
static const ServiceRegistration socialService(RegisterSocialHandlers);

}  // namespace plazio
