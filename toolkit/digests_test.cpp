#include "toolkit/digests.h"

#include <gtest/gtest.h>

namespace plazio {
namespace {

TEST(Digests, HaveTheValuesThatTheServerExpects) {
  EXPECT_EQ(CreateSHA1String(""), "da39a3ee5e6b4b0d3255bfef95601890afd80709");
  EXPECT_EQ(CreateMD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(CreateMD5("Thu Hà ắ"), CreateMD5("Thu H? ?"));  // characters outside ASCII count as "?"
}

}  // namespace
}  // namespace plazio
