#include <gtest/gtest.h>

#include "app/login_page.h"
#include "app/portal_testing.h"
#include "games/tienlen/player_manager.h"
#include "session/identity.h"
#include "session/login_scene.h"
#include "table/procedure_manager.h"

namespace plazio {
namespace {

struct AppTest : testing::Test, OnePlayerWithPortal {};

size_t CountCardsInHand() {
  auto* seats = Stage::current->SceneRoot().GetInChildren<TienlenPlayerManager>();
  return seats ? seats->User().CardList().size() : 0;
}

TEST_F(AppTest, ASeatSurvivesAReconnectAndARestart) {
  SignInAsNewPlayer(GameType::Tienlen);
  app->CreateRoom();
  app->RunUntil("his cards", [&] {
    if (app->autoPlayer.CanPress("start")) app->autoPlayer.Tap("start");
    return CountCardsInHand() == 13;
  });
  app->RunFor(3);

  LoseConnection();
  app->RunUntil("the line", [&] { return PlayerSession().connectionId != 0; });
  app->RunFor(3);
  EXPECT_TRUE(app->IsInScene(SceneNameTienlen));
  EXPECT_GE(CountCardsInHand(), 11u);

  RestartApp(GameType::Tienlen);
  app->RunUntil("the table again", [&] { return app->IsInScene(SceneNameTienlen) && CountCardsInHand() > 0; });
  app->RunUntil("his turn", [&] { return app->autoPlayer.HasToAct(); });
  const size_t cards = CountCardsInHand();
  app->autoPlayer.PlayTurn();
  app->RunFor(3);
  EXPECT_LE(CountCardsInHand(), cards);
}

TEST_F(AppTest, ThePlayerCanTapAsSoonAsTheTableShows) {
  SignInAsNewPlayer(GameType::Tienlen);
  app->CreateRoom();
  app->RunUntil("its answer", [] { return !AppDriver::IsBusy(); });
  app->finger.TapWithoutWaiting(Vec2{-300, 100});  // the table has just appeared
  app->RunFor(0.3);
  app->finger.TapWithoutWaiting(app->Find("chat"));
  EXPECT_TRUE(TextInput::Focused());
}

TEST_F(AppTest, AnAccountCanBeCreatedOnThePlatformsPage) {
  RestartApp(GameType::Tienlen);
  app->RunUntil("the login buttons", [&] { return app->IsShown("account"); });
  app->Tap("account");
  app->RunUntil("the page", [] { return PopupUtil::FindPopup<PopupLoginPage>(); });
  auto type = [&](const char* field, const char* text) {
    app->Tap(field);
    TextInput::Focused()->InsertTypedText(text);
  };
  type("userName", "minhchau");
  type("password", "sen");
  app->Tap("btnSignUp");
  const auto* error = app->Find("error").Get<Label>();
  EXPECT_EQ(error->text, Translate("@Login_PasswordTooShort"));
  if (const char* folder = std::getenv("PLAZIO_PICTURES"))
    app->GetScreen().SaveScreenshot(folder + std::string("/wrong.png"));
  type("password", " hồng");
  EXPECT_EQ(error->text, "");
  app->RunFor(1);
  if (const char* folder = std::getenv("PLAZIO_PICTURES"))
    app->GetScreen().SaveScreenshot(folder + std::string("/account.png"));
  app->Tap("btnSignUp");
  app->RunUntil("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
}

TEST_F(AppTest, AnAccountOfTheServiceSignsInToThePlatform) {
  RestartApp(GameType::Tienlen);
  app->RunUntil("the login buttons", [&] { return app->IsShown("account"); });
  std::string told;
  auto tell = [&](const Tavenrix::AuthToken& token, const TavenrixError& error) {
    told = error.IsSuccess() ? token.userId : std::to_string(error.code);
  };
  auto outcome = [&](Routine routine) {
    told.clear();
    LoginSceneManager::Instance()->Start(std::move(routine));
    app->RunUntil("an answer", [&] { return !told.empty(); });
    return told;
  };
  const std::string failed = std::to_string(TavenrixErrorCode::AUTH_TOKEN_LOGIN_FAILED);
  const std::string minh = outcome(PlazioIdentity::PlazioRegister("minhchau", "sen hồng", "minh@mail.vn", tell));
  EXPECT_NE(minh, failed);
  EXPECT_EQ(outcome(PlazioIdentity::PlazioRegister("minhchau", "sen trắng", "", tell)), failed)
      << "a name that is taken can be registered again";
  EXPECT_EQ(outcome(PlazioIdentity::PlazioLogin("minhchau", "sen hồng", tell)), minh);
  EXPECT_EQ(outcome(PlazioIdentity::PlazioLogin("minhchau", "sen trắng", tell)), failed);
  const std::string lan = outcome(PlazioIdentity::PlazioLoginWithFBTokenOnEditor("fb:Lan", tell));
  EXPECT_TRUE(lan != failed && lan != minh);
  EXPECT_EQ(outcome(PlazioIdentity::PlazioLoginWithFBTokenOnEditor("", tell)), failed);
}

TEST_F(AppTest, ThePlayerCanSignInWithFacebook) {
  RestartApp(GameType::Tienlen);
  app->RunUntil("the login buttons", [&] { return app->IsShown("facebook"); });
  app->Tap("facebook");
  app->RunUntil("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
}

}  // namespace
}  // namespace plazio
