// Rummy at the portal: whole hands between players who take what they can.
#include "portal/rummy_gambler_testing.h"

namespace plazio {
namespace {

TEST_F(TableTest, RummyIsPlayedRoughly) {
  RummyGambler one(*this, minh, "phone"), two(*this, lan, "tablet");
  int taken = 0, laidOff = 0, rummies = 0;  // by bots: the players do none of the last two
  one.user->AddListener<Kimbo::RummyPlayerStealCardNoti>(
      [&](auto&, auto notice) { taken += notice.thiefid().starts_with('B'); });
  one.user->AddListener<Kimbo::RummyPlayerLayOffNoti>([&](auto&, auto) { ++laidOff; });
  one.user->AddListener<Kimbo::RummyPlayerRummyNoti>([&](auto&, auto) { ++rummies; });
  for (int type = 0; type < 4; ++type) PlayRoughly(one, two, Wish(100, type), 5 * (type + 1));
  for (int hands = 25; hands < 200 && !(taken && laidOff && rummies); hands += 5) {  // a rummy is rare
    PlayRoughly(one, two, Wish(100, 0), hands);
  }
  EXPECT_GT(taken, 0);
  EXPECT_GT(laidOff, 0);
  EXPECT_GT(rummies, 0);
}

// Clients count everybody who sits there as a player of the hand: by that they know when melds can be laid down, and
// whose discard they may take.
TEST_F(TableTest, WhoMissesTheStartOfRummyComesBackAfterIt) {
  RummyGambler one(*this, minh, "one"), two(*this, lan, "two"), late(*this, portal.MakeAccount("Tú"), "late");
  one.isIdle = two.isIdle = true;
  for (RummyGambler* player : {&one, &two, &late}) player->Enter("FRIEND-1");  // no bot comes here
  one.Create(Wish(100, 0, 3));
  late.Join("KIMBO:FRIEND-1#1");
  late.CloseSocket();
  two.Join("KIMBO:FRIEND-1#1");
  ASSERT_TRUE(Play([&] { return !one.hand.cards.empty() && !two.hand.cards.empty(); }, 60));
  EXPECT_EQ(one.pile, 7);
  EXPECT_EQ(two.pile, 7);
  EXPECT_EQ(one.seated, (std::set{0, 1, 2}));
}

}  // namespace
}  // namespace plazio
