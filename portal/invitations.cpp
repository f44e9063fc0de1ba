// Invitations to a room: checks who can be invited, and how often.
#include "portal/gold.h"
#include "portal/relationships.h"
#include "portal/rooms.h"

namespace plazio {

namespace {

// Limits, because each invitation opens a popup on the invited player's screen.
constexpr double secondsBetweenInvitations = 60;  // until a player can invite the same player again
constexpr int maxInvitationsFromStrangers = 3;    // that one player receives within that time

class InvitationLimiter {
 public:
  bool CanInvite(int64_t host, int64_t guest, bool isFriend, double now) {
    std::erase_if(recent_, [&](const Invitation& one) { return now - one.sentAt >= secondsBetweenInvitations; });
    const auto isSame = [&](const Invitation& one) { return one.inviter == host && one.invitee == guest; };
    const auto isStrange = [&](const Invitation& one) { return one.invitee == guest && !one.isFromFriend; };
    return std::ranges::none_of(recent_, isSame) &&
           (isFriend || std::ranges::count_if(recent_, isStrange) < maxInvitationsFromStrangers);
  }
  void Add(int64_t host, int64_t guest, bool isFriend, double now) { recent_.push_back({host, guest, isFriend, now}); }

 private:
  struct Invitation {
    int64_t inviter, invitee;
    bool isFromFriend;
    double sentAt;
  };
  std::vector<Invitation> recent_;
};

// Players can be invited while they are in a lobby. Without the app for all games, they must also be in a channel of
// the room's game.
bool CanReceiveInvitation(const Session& guest, const Game& game) {
  if (!guest.connectionId || guest.location.IsTable()) return false;
  const Channel* channel = FindChannel(guest.location.channelId);
  return guest.service == allGamesService || (channel && channel->game == &game);
}

void Invite(Call& call, InvitationLimiter& invitations, const Common::PlayerInviteToS& request) {
  const Rooms::RoomSeat host = FindCallerSeat(call);
  if (!host) return;
  Room& room = *host.room;
  Relationships friends(call.server);
  const auto guest = friends.FindByPlazioId(request.other_plazio_id());
  const Session* session = guest ? call.server.SessionOf(guest->id) : nullptr;
  const bool isWelcome = session && (host.seat == room.ownerSeat || !room.kickedAccounts.contains(guest->id));
  const bool isThere = isWelcome && CanReceiveInvitation(*session, *room.channel->game) && !room.IsFull() &&
                       guest->allowsInvitations && !friends.HasBlockBetween(guest->id, call.connection.account);
  const bool isFriend = isThere && friends.Has(guest->id, Relationships::Friend, call.connection.account);
  enum { Delivered, NotThere, TooMany = 3 };  // the protocol's result codes
  Common::PlayerInviteResultToC result;
  result.set_other_nickname(request.other_nickname());
  result.set_ret_code([&] {
    if (!isThere) return NotThere;
    const bool mayCome = invitations.CanInvite(call.connection.account, guest->id, isFriend, call.server.Now());
    return mayCome && call.AllowChat() ? Delivered : TooMany;
  }());
  if (result.ret_code() == Delivered) {
    invitations.Add(call.connection.account, guest->id, isFriend, call.server.Now());
    room.kickedAccounts.erase(guest->id);
    Common::PlayerInviteToC invitation;
    invitation.set_reqeust_plazio_id((*host).player.plazioId);
    invitation.set_reqeust_nickname((*host).player.nickname);
    invitation.set_room_id(room.Id());
    invitation.set_seed_money(room.stake);
    invitation.set_room_type(room.type);
    invitation.set_betting_rule(room.hasAutomaticFirstBets);
    invitation.set_password(room.password);
    invitation.set_channel_id(room.channel->id);
    call.server.Push(guest->id, invitation);
  }
  call.Reply(result);
}

const Service invitationsService([](Server& server) {
  auto invitations = std::make_shared<InvitationLimiter>();
  server.AddHandler<Common::PlayerInviteToS>(
      Needs::Nickname, [invitations](Call& call, auto& request) { Invite(call, *invitations, request); });
});

}  // namespace
}  // namespace plazio
