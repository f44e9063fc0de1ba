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
  EXPECT_GT(taken, 0);
  EXPECT_GT(laidOff, 0);
  EXPECT_GT(rummies, 0);
}

}  // namespace
}  // namespace plazio
