// Invitations into a room: who hears them, and how often.
#include "portal/friends.h"
#include "portal/gold.h"
#include "portal/rooms.h"

namespace plazio {

namespace {

// Each opens a popup over what the guest is doing, so nobody asks him without end.
constexpr double pause = 60;          // seconds until the same host may invite the same guest again
constexpr int mostFromStrangers = 3;  // that one guest gets in that time

class Invitations {
 public:
  bool MayCome(int64_t host, int64_t guest, bool isFriend, double now) {
    std::erase_if(recent_, [&](const Invitation& one) { return now - one.at >= pause; });
    const auto isSame = [&](const Invitation& one) { return one.host == host && one.guest == guest; };
    const auto isStrange = [&](const Invitation& one) { return one.guest == guest && !one.isFriend; };
    return std::ranges::none_of(recent_, isSame) &&
           (isFriend || std::ranges::count_if(recent_, isStrange) < mostFromStrangers);
  }
  void Add(int64_t host, int64_t guest, bool isFriend, double now) { recent_.push_back({host, guest, isFriend, now}); }

 private:
  struct Invitation {
    int64_t host, guest;
    bool isFriend;
    double at;
  };
  std::vector<Invitation> recent_;
};

// Only lobbies listen: that of all games everywhere, that of a single one where its rooms are shown.
bool CanHear(const Session& guest, const Game& game) {
  if (!guest.line || guest.place.IsTable()) return false;
  const Channel* channel = FindChannel(guest.place.channelId);
  return guest.service == serviceOfAllGames || (channel && channel->game == &game);
}

void Invite(Call& call, Invitations& invitations, const Common::PlayerInviteToS& request) {
  const Rooms::Found host = SeatOf(call);
  if (!host) return;
  Room& room = *host.room;
  Friends friends(call.hall);
  const auto guest = friends.Find(request.other_plazio_id());
  const Session* session = guest ? call.hall.SessionOf(guest->id) : nullptr;
  const bool isWelcome = session && (host.seat == room.owner || !room.putOut.contains(guest->id));
  const bool isThere = isWelcome && CanHear(*session, *room.channel->game) && !room.IsFull() &&
                       guest->takesInvitations && !friends.IsBlocked(guest->id, call.visit.account);
  const bool isFriend = isThere && friends.Has(guest->id, Friends::Friend, call.visit.account);
  enum { Delivered, NotThere, TooMany = 3 };  // as clients know them
  Common::PlayerInviteResultToC result;
  result.set_other_nickname(request.other_nickname());
  result.set_ret_code([&] {
    if (!isThere) return NotThere;
    const bool mayCome = invitations.MayCome(call.visit.account, guest->id, isFriend, call.hall.Now());
    return mayCome && call.MayTalk() ? Delivered : TooMany;
  }());
  if (result.ret_code() == Delivered) {
    invitations.Add(call.visit.account, guest->id, isFriend, call.hall.Now());
    room.putOut.erase(guest->id);
    Common::PlayerInviteToC invitation;
    invitation.set_reqeust_plazio_id((*host).player.plazioId);
    invitation.set_reqeust_nickname((*host).player.nickname);
    invitation.set_room_id(room.Id());
    invitation.set_seed_money(room.stake);
    invitation.set_room_type(room.type);
    invitation.set_betting_rule(room.betsItself);
    invitation.set_password(room.password);
    invitation.set_channel_id(room.channel->id);
    call.hall.Push(guest->id, invitation);
  }
  call.Reply(result);
}

const Service invitationsService([](Hall& hall) {
  auto invitations = std::make_shared<Invitations>();
  hall.On<Common::PlayerInviteToS>(Needs::Name,
                                   [invitations](Call& call, auto& request) { Invite(call, *invitations, request); });
});

}  // namespace
}  // namespace plazio
