// Whatever goes wrong on the way in, the player can play on, or reads what to do and does it.
#include <gtest/gtest.h>

#include <filesystem>

#include "app/testing.h"
#include "portal/portal.h"
#include "toolkit/util.h"

namespace plazio {
namespace {

std::string NameOfFault(const Fault& fault) {
  std::string name = fault.what + fault.name + fault.how + (fault.number ? std::to_string(fault.number) : "");
  std::erase(name, ' ');
  return name;
}
}  // namespace
void PrintTo(const Fault& fault, std::ostream* out) { *out << NameOfFault(fault); }
namespace {

struct SignInTest : testing::TestWithParam<Fault> {
  ~SignInTest() override { std::filesystem::remove_all(folder); }
  void Pace() {
    now += std::chrono::microseconds(1000000 / 60);
    const auto arrived = std::chrono::steady_clock::now() + std::chrono::microseconds(300);
    while (std::chrono::steady_clock::now() < arrived) portal.Poll();
  }
  bool ReachesLobby(double seconds) {
    auto app = Start();
    const bool isThere = app->PlayOn(seconds);
    told += app->told;
    if (isThere || !Stage::current->hasQuit) return isThere;
    app.reset();  // he was told why, and starts it again
    return ReachesLobby(seconds / 2);
  }
  std::unique_ptr<AppDriver> Start() {
    auto app = std::make_unique<AppDriver>(AppOptions{.configUrl = portal.ConfigUrl(), .folder = folder}, 1,
                                           [this] { Pace(); });
    app->Frame();
    app->Frame();
    BrovikCoreInspector::Instance()->connector.clock = [this] { return now; };  // requests expire by it
    return app;
  }
  std::chrono::steady_clock::time_point now = std::chrono::steady_clock::now();
  Portal portal{{.clock = [this] { return now; }}};
  std::string told;  // all that the player has read
  const std::string folder = testing::TempDir() + "plazio-sign-in-" + std::to_string(getpid());
};

TEST_P(SignInTest, EndsInTheLobby) {
  portal.Fail(GetParam());
  EXPECT_TRUE(ReachesLobby(200)) << "he has read: " << told;
  EXPECT_EQ(told.find('@'), told.npos) << told;
  EXPECT_EQ(told.find('{'), told.npos) << told;
}

using LostLine = SignInTest;

TEST_F(LostLine, APauseEndsWhereItBegan) {
  auto app = Start();
  ASSERT_TRUE(app->PlayOn(60));
  const int64_t account = portal.hall.sessions.begin()->first;
  for (bool isLineLost : {false, true}) {
    Stage::current->SetPaused(true);
    now += std::chrono::seconds(100);
    if (isLineLost) portal.DropLine(account);
    Stage::current->SetPaused(false);
    app->Rest(1);
    EXPECT_TRUE(app->PlayOn(60)) << isLineLost << " he has read: " << app->told;
    app->Rest(2);
    EXPECT_TRUE(Util::GetUser()->IsLogind() && portal.hall.SessionOf(account)->line) << isLineLost;
  }
}

TEST_F(LostLine, LeadsBackToTheLobby) {
  auto app = Start();
  ASSERT_TRUE(app->PlayOn(60));
  const int64_t account = portal.hall.sessions.begin()->first;
  for (double away : {1, 3, 30}) {
    portal.Fail({.what = "refuse", .seconds = away});
    portal.DropLine(account);
    app->Rest(0.5);
    EXPECT_TRUE(app->PlayOn(100)) << away << " s, he has read: " << app->told;
    app->Rest(2);
    EXPECT_TRUE(Util::GetUser()->IsLogind() && portal.hall.SessionOf(account)->line) << away;
  }
}

std::vector<Fault> AllFaults() {
  std::vector<Fault> all{{.what = "auth", .how = "false"},
                         {.what = "auth", .how = "error", .number = 1},
                         {.what = "login", .how = "error", .number = 1},
                         {.what = "login", .how = "nothing"},
                         {.what = "config", .how = "garbage"},
                         {.what = "config", .how = "status", .number = 500},
                         {.what = "config", .how = "slow", .seconds = 8},
                         {.what = "config", .how = "no servers"},
                         {.what = "refuse", .seconds = 3},
                         {.what = "silent", .seconds = 30}};
  for (int status : {201, 300, 301, 302, 303, 304, 999}) all.push_back({.what = "launching", .number = status});
  for (int code : {110, 3001, 3101, 3701}) all.push_back({.what = "sdk", .name = "login", .number = code});
  for (int code = 1; code <= 6; ++code) all.push_back({.what = "login", .how = "code", .number = code});
  for (int code : {1, 6, 8, 9}) all.push_back({.what = "login", .how = "ret", .number = code, .text = "lý do"});
  for (int code = 1; code <= 6; ++code) all.push_back({.what = "name", .number = code});
  for (const char* how : {"html", "number"}) all.push_back({.what = "identity", .how = how});
  for (const char* message : {"AuthenticationRes", "LoginRes", "UpdateUserInfoToC", "EnterAppRes", "UserInfoReply"}) {
    for (const char* how : {"before", "after", "mid"}) all.push_back({.what = "drop", .name = message, .how = how});
  }
  return all;
}

INSTANTIATE_TEST_SUITE_P(Whatever, SignInTest, testing::ValuesIn(AllFaults()),
                         [](const auto& test) { return NameOfFault(test.param); });

}  // namespace
}  // namespace plazio
