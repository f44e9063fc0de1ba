#include "platform/simulated/android.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

using SimulatedAndroidTest = engine::StageTest;

TEST_F(SimulatedAndroidTest, PreferencesOfAnotherAppAreStored) {
  SimulatedAndroid android;
  EXPECT_EQ(android.OpenPreferences("com.absent", "store"), nullptr);
  // Each call opens the stored settings again, so the test reads what was saved.
  auto open = [&] { return android.OpenPreferences("com.korvex.brovikconfig", "store"); };
  open()->SetString("env", "beta");
  open()->SetString("app", "xito");
  open()->Remove("app");
  EXPECT_EQ(open()->GetString("env", ""), "beta");
  EXPECT_EQ(open()->GetString("app", "none"), "none");
  open()->Clear();
  EXPECT_EQ(open()->GetString("env", ""), "");
}

}  // namespace
}  // namespace plazio
