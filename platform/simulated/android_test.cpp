#include "platform/simulated/android.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/services/storage.h"

namespace plazio {
namespace {

TEST(SimulatedAndroid, AnotherPackageKeepsWhatItStored) {
  std::string folder = testing::TempDir() + "android" + std::to_string(getpid());
  engine::Storage storage(folder);
  SimulatedAndroid android;
  EXPECT_EQ(android.OpenPreferences("com.absent", "store"), nullptr);
  auto open = [&] { return android.OpenPreferences("com.korvex.brovikconfig", "store"); };
  open()->SetString("env", "beta");
  open()->SetString("app", "xito");
  open()->Remove("app");
  EXPECT_EQ(open()->GetString("env", ""), "beta");
  EXPECT_EQ(open()->GetString("app", "none"), "none");
  open()->Clear();
  EXPECT_EQ(open()->GetString("env", ""), "");
  std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace plazio
