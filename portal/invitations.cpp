// Invitations to a room: checks who can be invited, and how often.
#include "portal/gold.h"
#include "portal/relationships.h"
#include "portal/rooms.h"

namespace plazio {

namespace {

// Each invitation opens a popup on the invited player's screen, so their number is limited. Within this period, a
// player can invite the same player only once, and receives only a few invitations from strangers.
constexpr double invitationLimitPeriodSeconds = 60;
constexpr int maxRecentInvitationsFromStrangers = 3;

class ReceivedInvitationLimiter {
 public:
  bool CanInvite(int64_t inviter, int64_t invitee, bool isFromFriend, double now) {
    std::erase_if(recentInvitations_,
                  [&](const Invitation& old) { return now - old.sentAt >= invitationLimitPeriodSeconds; });
    const bool hasInvited = std::ranges::any_of(recentInvitations_, [&](const Invitation& other) {
      return other.inviter == inviter && other.invitee == invitee;
    });
    const auto fromStrangers = std::ranges::count_if(
        recentInvitations_, [&](const Invitation& other) { return other.invitee == invitee && !other.isFromFriend; });
    return !hasInvited && (isFromFriend || fromStrangers < maxRecentInvitationsFromStrangers);
  }
  void RecordInvitation(int64_t inviter, int64_t invitee, bool isFromFriend, double now) {
    recentInvitations_.push_back({inviter, invitee, isFromFriend, now});
  }

 private:
  struct Invitation {
    int64_t inviter, invitee;  // accounts
    bool isFromFriend;
    double sentAt;
  };
  std::vector<Invitation> recentInvitations_;
};

// Returns whether the player is connected, not at a table, and in an app that can open a room of this game. The
// all-in-one app always can. Other apps have to be in one of the game's channels.
bool IsFreeToJoin(const Session& session, const Game& game) {
  if (!session.connectionId || session.location.IsAtTable()) return false;
  const Channel* channel = FindChannel(session.location.channelId);
  return session.appId == allInOneAppId || (channel && channel->game == &game);
}

// Sends the invitation and tells the inviter whether it was delivered. Only the owner can invite a kicked player, who
// may then return.
void Invite(Call& call, ReceivedInvitationLimiter& limiter, const Common::PlayerInviteToS& request) {
  const Rooms::RoomSeat inviter = FindCallerSeat(call);
  if (!inviter) return;
  Room& room = *inviter.room;
  const int64_t inviterAccount = call.connection.authenticatedAccount;
  Relationships relationships(call.server);
  const auto invitee = relationships.FindByPlazioId(request.other_plazio_id());
  const Session* session = invitee ? call.server.FindSession(invitee->id) : nullptr;
  const bool canEnterRoom = session && (inviter.seat == room.ownerSeat || !room.kickedAccounts.contains(invitee->id));
  const bool isAvailable = canEnterRoom && IsFreeToJoin(*session, *room.channel->game) && !room.IsFull() &&
                           invitee->allowsInvitations && !relationships.HasBlockBetween(invitee->id, inviterAccount);
  const bool isFromFriend = isAvailable && relationships.Has(invitee->id, Relationships::Friend, inviterAccount);
  enum { Delivered, NotAvailable, LimitReached = 3 };  // the values of the protocol
  Common::PlayerInviteResultToC result;
  result.set_other_nickname(request.other_nickname());
  if (!isAvailable) {
    result.set_ret_code(NotAvailable);
  } else if (!limiter.CanInvite(inviterAccount, invitee->id, isFromFriend, call.server.Now()) ||
             !call.AllowMessageToPlayers()) {  // the same limit as for chat messages
    result.set_ret_code(LimitReached);
  } else {
    result.set_ret_code(Delivered);
  }
  if (result.ret_code() == Delivered) {
    limiter.RecordInvitation(inviterAccount, invitee->id, isFromFriend, call.server.Now());
    room.kickedAccounts.erase(invitee->id);
    Common::PlayerInviteToC invitation;
    invitation.set_reqeust_plazio_id(inviter->player.plazioId);
    invitation.set_reqeust_nickname(inviter->player.nickname);
    invitation.set_room_id(room.Id());
    invitation.set_seed_money(room.stake);
    invitation.set_room_type(room.type);
    invitation.set_betting_rule(room.hasAutomaticFirstBets);
    invitation.set_password(room.password);
    invitation.set_channel_id(room.channel->id);
    call.server.Push(invitee->id, invitation);
  }
  call.Reply(result);
}

const ServiceRegistration invitationsService([](Server& server) {
  auto limiter = std::make_shared<ReceivedInvitationLimiter>();
  server.AddHandler<Common::PlayerInviteToS>(Needs::Nickname,
                                             [limiter](Call& call, auto& request) { Invite(call, *limiter, request); });
});

}  // namespace
}  // namespace plazio
