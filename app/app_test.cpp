#include <gtest/gtest.h>

#include "app/login_page.h"
#include "app/online_testing.h"
#include "games/tienlen/player_manager.h"
#include "session/identity.h"
#include "session/login_scene.h"
#include "table/procedure_manager.h"

namespace plazio {
namespace {

struct AppTest : testing::Test, OnePlayerOnline {};

size_t CardsInHand() {
  auto* seats = Stage::current->Scene().GetBelow<TienlenPlayerManager>();
  return seats ? seats->User().CardList().size() : 0;
}

TEST_F(AppTest, ASeatOutlivesADropAndANewStart) {
  SignIn(GameType::Tienlen);
  app->MakeRoom();
  app->Wait("his cards", [&] {
    if (app->player.CanPress("start")) app->player.Tap("start");
    return CardsInHand() == 13;
  });
  app->Rest(3);

  LoseLine();
  app->Wait("the line", [&] { return Player().line != 0; });
  app->Rest(3);
  EXPECT_TRUE(app->IsIn(SceneNameTienlen));
  EXPECT_GE(CardsInHand(), 11u);

  Start(GameType::Tienlen);
  app->Wait("the table again", [&] { return app->IsIn(SceneNameTienlen) && CardsInHand() > 0; });
  app->Wait("his turn", [&] { return app->player.IsOnTurn(); });
  const size_t cards = CardsInHand();
  app->player.PlayTurn();
  app->Rest(3);
  EXPECT_LE(CardsInHand(), cards);
}

TEST_F(AppTest, WhoeverComesToATableTapsOnThere) {
  SignIn(GameType::Tienlen);
  app->MakeRoom();
  app->Wait("its answer", [] { return !AppDriver::IsBusy(); });
  app->finger.TapInHaste(Vec2{-300, 100});  // it has just come up
  app->Rest(0.3);
  app->finger.TapInHaste(app->Find("chat"));
  EXPECT_TRUE(TextInput::Focused());
}

TEST_F(AppTest, AnAccountIsMadeOnThePlatformsPage) {
  Start(GameType::Tienlen);
  app->Wait("the login buttons", [&] { return app->IsShown("account"); });
  app->Tap("account");
  app->Wait("the page", [] { return PopupUtil::FindPopup<PopupLoginPage>(); });
  auto type = [&](const char* field, const char* text) {
    app->Tap(field);
    TextInput::Focused()->Type(text);
  };
  type("userName", "minhchau");
  type("password", "sen");
  app->Tap("btnSignUp");
  const auto* error = app->Find("error").Get<Label>();
  EXPECT_EQ(error->text, Translate("@Login_PasswordTooShort"));
  if (const char* folder = std::getenv("PLAZIO_PICTURES")) app->GetScreen().Save(folder + std::string("/wrong.png"));
  type("password", " hồng");
  EXPECT_EQ(error->text, "");
  app->Rest(1);
  if (const char* folder = std::getenv("PLAZIO_PICTURES")) app->GetScreen().Save(folder + std::string("/account.png"));
  app->Tap("btnSignUp");
  app->Wait("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
}

TEST_F(AppTest, TheAccountServiceOpensThePlatformToo) {
  Start(GameType::Tienlen);
  app->Wait("the login buttons", [&] { return app->IsShown("account"); });
  std::string told;
  auto tell = [&](const Tavenrix::AuthToken& token, const TavenrixError& error) {
    told = error.IsSuccess() ? token.userId : std::to_string(error.code);
  };
  auto outcome = [&](Routine routine) {
    told.clear();
    LoginSceneManager::Instance()->Start(std::move(routine));
    app->Wait("an answer", [&] { return !told.empty(); });
    return told;
  };
  const std::string failed = std::to_string(TavenrixErrorCode::AUTH_TOKEN_LOGIN_FAILED);
  const std::string minh = outcome(PlazioIdentity::PlazioRegister("minhchau", "sen hồng", "minh@mail.vn", tell));
  EXPECT_NE(minh, failed);
  EXPECT_EQ(outcome(PlazioIdentity::PlazioRegister("minhchau", "sen trắng", "", tell)), failed) << "the name is taken";
  EXPECT_EQ(outcome(PlazioIdentity::PlazioLogin("minhchau", "sen hồng", tell)), minh);
  EXPECT_EQ(outcome(PlazioIdentity::PlazioLogin("minhchau", "sen trắng", tell)), failed);
  const std::string lan = outcome(PlazioIdentity::PlazioLoginWithFBTokenOnEditor("fb:Lan", tell));
  EXPECT_TRUE(lan != failed && lan != minh);
  EXPECT_EQ(outcome(PlazioIdentity::PlazioLoginWithFBTokenOnEditor("", tell)), failed);
}

TEST_F(AppTest, FacebookSignsInAsWell) {
  Start(GameType::Tienlen);
  app->Wait("the login buttons", [&] { return app->IsShown("facebook"); });
  app->Tap("facebook");
  app->Wait("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
}

}  // namespace
}  // namespace plazio
