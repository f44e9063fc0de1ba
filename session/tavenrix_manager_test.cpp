#include "session/tavenrix_manager.h"

#include "core/testing.h"
#include "platform/simulated/facebook.h"
#include "session/testing.h"

namespace plazio {
namespace {

TEST_F(SceneTest, TheLoginTokenIsNotSentUnencryptedToOtherHosts) {
  SignedInTavenrix sdk("to/ken");  // in a query, the slash becomes %2F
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
               {"http://localhost:x@portal/me?token=to%2Fken", false},  // localhost is the user name here
               {"http://localhost.portal/me?token=to%2Fken", false},
               {"http://portal/sale", true},
               {"file:///etc/passwd", false}};  // not a web page
  for (const auto& [address, isOpened] : pages) {
    opened.clear();
    TavenrixManager::ShowWebview(address);
    EXPECT_EQ(opened, isOpened ? address : "");
  }
}

// On a slow connection, the reply to a logout may arrive only after the player has signed in again.
TEST_F(SceneTest, ALateLogoutReplyDoesNotEndTheNextLogin) {
  struct HeldLogoutSdk : SimulatedTavenrix {  // the test calls the logout's callback
    using SimulatedTavenrix::SimulatedTavenrix;
    void Login(const std::string&, const Info&, LoginDone callback) override {
      callback({.userId = "7", .accessToken = "token", .provider = "plazio"}, {});
    }
    void Logout(Done callback) override { finishLogout = std::move(callback); }
    Done finishLogout;
  } sdk{/*address=*/""};
  SimulatedFacebook facebook;  // the logout needs it
  const auto signIn = [] { TavenrixManager::Login("plazio", [](auto&, auto&) {}); };
  signIn();
  TavenrixManager::Logout();
  EXPECT_FALSE(TavenrixManager::IsValidLastLogin()) << "the stored login was kept until the reply to the logout";
  EXPECT_EQ(TavenrixManager::GetTavenrixToken(), "") << "the token was kept until the reply to the logout";
  signIn();
  sdk.finishLogout(/*error=*/{});
  EXPECT_TRUE(TavenrixManager::IsValidLastLogin()) << "the reply to the old logout deleted the stored new login";
  EXPECT_EQ(TavenrixManager::GetTavenrixToken(), "token") << "the reply to the old logout deleted the new token";
}

}  // namespace
}  // namespace plazio
