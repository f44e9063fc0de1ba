#include "session/tavenrix_manager.h"

#include "core/testing.h"
#include "platform/simulated/facebook.h"
#include "session/testing.h"

namespace plazio {
namespace {

TEST_F(SceneTest, NobodyReadsWhoThePlayerIs) {
  SignedInTavenrix sdk("to/ken");
  std::string opened;
  Device::openUrlOverride = [&](const std::string& address) { opened = address; };
  const struct {
    const char* address;
    bool isOpened;
  } pages[] = {{"https://portal/me?token=to%2Fken", true},
               {"http://portal/me?token=to%2Fken", false},
               {"http://portal/to/ken", false},
               {"http://127.0.0.1:8080/me?token=to%2Fken", true},
               {"http://localhost/me?token=to%2Fken", true},
               {"http://localhost:x@portal/me?token=to%2Fken", false},
               {"http://localhost.portal/me?token=to%2Fken", false},
               {"http://portal/sale", true},
               {"file:///etc/passwd", false}};
  for (const auto& [address, isOpened] : pages) {
    opened.clear();
    TavenrixManager::ShowWebview(address);
    EXPECT_EQ(opened, isOpened ? address : "");
  }
}

TEST_F(SceneTest, ASignOutEndsNobodyWhoComesAfterIt) {  // on a slow line its answer comes when he plays
  struct SlowSdk : SimulatedTavenrix {
    using SimulatedTavenrix::SimulatedTavenrix;
    void Login(const std::string&, const Info&, LoginDone callback) override { callback({"7", "token", "plazio"}, {}); }
    void Logout(Done callback) override { answer = std::move(callback); }
    Done answer;
  } sdk{""};
  SimulatedFacebook facebook;
  const auto isSignedIn = [] {
    return TavenrixManager::IsValidLastLogin() && !TavenrixManager::GetTavenrixToken().empty();
  };
  const auto signIn = [] { TavenrixManager::Login("plazio", [](auto&, auto&) {}); };
  signIn();
  TavenrixManager::Logout();
  EXPECT_FALSE(isSignedIn()) << "though he may close the app before it is answered";
  signIn();
  sdk.answer({});
  EXPECT_TRUE(isSignedIn()) << "perhaps it is the same player, with the same token";
}

}  // namespace
}  // namespace plazio
