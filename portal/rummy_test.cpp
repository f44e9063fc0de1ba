// Rummy at the portal: whole hands between players who take what they can.
#include "portal/rummy_gambler.h"

namespace plazio {
namespace {

TEST_F(TableTest, RummyIsPlayedRoughly) {
  RummyGambler one(*this, minh, "phone"), two(*this, lan, "tablet");
  for (int type = 0; type < 4; ++type) PlayRoughly(one, two, Wish(100, type), 5 * (type + 1));
}

}  // namespace
}  // namespace plazio
