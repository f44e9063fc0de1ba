#include "portal/relationships.h"
#include "portal/tienlen_gambler_testing.h"

namespace plazio {
namespace {

struct InvitationTest : TableTest {
  InvitationTest() {
    inviter.EnterChannel("FRIEND-1");
    inviter.CreateRoom(MakeJoinInfo(stake, TienlenRoomType::Ranking, /*maxPlayers=*/4, "secret"));
    inviter.SendTableOpened();
  }
  int Invite(Gambler& from, int64_t to) {
    Common::PlayerInviteToS invitation;
    invitation.set_other_plazio_id("G" + std::to_string(to));  // PlazioIdOf needs an existing account
    return from.Ask<Common::PlayerInviteResultToC>(invitation).ret_code();
  }
  // Invites the player, who must be able to join, and enters the room with the data of the invitation.
  JoinResultText InviteAndJoin(TienlenGambler& invitee) {
    std::string room, password;
    const engine::ScopedSubscription subscription =
        invitee.user->AddListener<Common::PlayerInviteToC>([&](auto&, const auto& invitation) {
          room = invitation.room_id();
          password = invitation.password();
        });
    EXPECT_EQ(Invite(inviter, invitee.account), Delivered);
    EXPECT_TRUE(TryRunUntil([&] { return !room.empty(); }, 5s));
    return invitee.JoinRoom(room, password);
  }
  enum { Delivered, NotAvailable, LimitReached = 3 };  // the values of the protocol
  static constexpr int64_t stake = 100;
  TienlenGambler inviter{*this, minh, "phone"};
};

TEST_F(InvitationTest, AnInvitationLeadsAPlayerToTheTable) {
  TienlenGambler invitee(*this, lan, "tablet");
  invitee.EnterChannel("AMA-1");
  EXPECT_EQ(InviteAndJoin(invitee), "sits TIENLEN:FRIEND-1#1 RetOk");
}

TEST_F(InvitationTest, AnInvitedPlayerReturnsToTheChannelOfTheTable) {
  TienlenGambler invitee(*this, lan, "tablet");
  invitee.EnterChannel("AMA-1");
  InviteAndJoin(invitee);
  invitee.user->Send(Common::ExitRoomToS());
  invitee.Ask<Common::ExitChannelToC>(Common::ExitChannelToS());
  const std::string lastChannel = "";
  EXPECT_EQ(invitee.EnterChannel(lastChannel).channel_type(), Common::ChannelInfo::CHANNEL_FRIEND);
}

TEST_F(InvitationTest, APlayerWhoCannotJoinIsNotInvited) {
  TienlenGambler invitee(*this, lan, "tablet"), other(*this, portal.MakeAccount("Tú"), "duel", Common::TIENLEN_1_1);
  other.EnterChannel();
  EXPECT_EQ(Invite(inviter, lan), NotAvailable) << "invited a player who is in no channel of the game";
  EXPECT_EQ(Invite(inviter, other.account), NotAvailable) << "invited a player who is in a channel of another game";
  EXPECT_EQ(Invite(inviter, minh), NotAvailable) << "a player invited themselves";
  const int64_t unknownAccount = minh + 1000;
  EXPECT_EQ(Invite(inviter, unknownAccount), NotAvailable);
}

TEST_F(InvitationTest, TheAllInOneAppGetsInvitationsOutsideAChannel) {
  TienlenGambler invitee(*this, lan, "tablet");
  portal.server.FindSession(lan)->appId = allInOneAppId;
  EXPECT_EQ(Invite(inviter, lan), Delivered);
}

TEST_F(InvitationTest, TheInvitationListIncludesOtherChannels) {
  TienlenGambler invitee(*this, lan, "tablet");
  invitee.EnterChannel("AMA-1");
  const auto invitablePlayers = inviter.Ask<Common::ChannelUserListToC>(Common::ChannelUserListToS());
  ASSERT_EQ(invitablePlayers.user_infos_size(), 1);
  EXPECT_EQ(invitablePlayers.user_infos(0).plazio_id(), PlazioIdOf(lan));
}

// An old invitation must not lead to a newer room.
TEST_F(InvitationTest, ARoomNumberIsNotReusedForAnHour) {
  const auto createAnotherRoom = [&] {
    inviter.user->Send(Common::ExitRoomToS());
    EXPECT_TRUE(TryRunUntil([&] { return !portal.server.rooms->FindSeat(minh); }, 5s));
    return inviter.CreateRoom(MakeJoinInfo(stake, TienlenRoomType::Ranking, /*maxPlayers=*/4, "secret"));
  };
  EXPECT_EQ(createAnotherRoom(), "sits TIENLEN:FRIEND-1#2 RetOk");
  AdvanceClock(1h + 1s);
  EXPECT_EQ(createAnotherRoom(), "sits TIENLEN:FRIEND-1#1 RetOk");
}

TEST_F(InvitationTest, APlayerInvitesTheSamePlayerOncePerMinute) {
  TienlenGambler invitee(*this, lan, "tablet");
  invitee.EnterChannel();
  EXPECT_EQ(Invite(inviter, lan), Delivered);
  EXPECT_EQ(Invite(inviter, lan), LimitReached);
  AdvanceClock(61s);
  EXPECT_EQ(Invite(inviter, lan), Delivered);
}

TEST_F(InvitationTest, OnlyThreeStrangersCanInviteAPlayerPerMinute) {
  TienlenGambler invitee(*this, lan, "tablet");
  invitee.EnterChannel();
  std::vector<int> results;
  for (const char* name : {"An", "Tú", "Hà", "Vy"}) {
    TienlenGambler stranger(*this, portal.MakeAccount(name), name);
    stranger.EnterChannel("FRIEND-1");
    stranger.CreateRoom(MakeJoinInfo(stake, TienlenRoomType::Ranking));
    results.push_back(Invite(stranger, lan));
  }
  EXPECT_EQ(results, (std::vector<int>{Delivered, Delivered, Delivered, LimitReached}));
  Relationships(portal.server).AddOneWay(lan, Relationships::Friend, minh);
  EXPECT_EQ(Invite(inviter, lan), Delivered) << "the limit for strangers applied to a friend";
}

}  // namespace
}  // namespace plazio
