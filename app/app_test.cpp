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

size_t CountTienlenCardsInHand() {  // 0 if no table of Tien len is open
  auto* seats = Stage::current->SceneRoot().GetInTree<TienlenPlayerManager>();
  return seats ? seats->User().CardList().size() : 0;
}

TEST_F(AppTest, ThePlayerReturnsToTheHandAfterAnInterruption) {
  SignInAsNewPlayer(GameType::Tienlen);
  app->CreateRoom();
  app->Tap("start");
  constexpr size_t dealtCards = 13;
  app->RunUntil("the player's cards", [] { return CountTienlenCardsInHand() == dealtCards; });
  app->AllowTimeForLateEffects();

  LoseConnection();
  app->RunUntil("the reconnect", [&] { return PlayerSession().connectionId != 0; });
  app->AllowTimeForLateEffects();
  EXPECT_TRUE(app->IsInScene(SceneNameTienlen));
  // While the player was away, the portal may have played up to two cards for them.
  EXPECT_GE(CountTienlenCardsInHand(), dealtCards - 2);

  RestartApp(GameType::Tienlen);
  app->RunUntil("the table again", [&] { return app->IsInScene(SceneNameTienlen) && CountTienlenCardsInHand() > 0; });
  app->RunUntil("the player's turn", [&] { return app->autoPlayer.HasToAct(); });
  app->autoPlayer.PlayOneStep();
  EXPECT_TRUE(app->TryRunUntil([&] { return !app->autoPlayer.HasToAct(); }, 5s))
      << "the player could neither play nor pass";
}

TEST_F(AppTest, AnIgnoredTapDoesNotBlockTheNextOne) {
  SignInAsNewPlayer(GameType::Tienlen);
  app->CreateRoom();
  app->RunUntil("the state of the table", [] { return !AppDriver::IsBusy(); });
  // The table has just appeared, so the first tap is ignored. The second tap must still open the chat.
  const Vec2 pointOnTable{-300, 100};
  app->finger.TapImmediately(pointOnTable);
  app->RunFor(0.3s);
  app->finger.TapImmediately(app->Find("chat"));
  EXPECT_TRUE(TextInput::FocusedField());
}

TEST_F(AppTest, AnAccountCanBeCreatedOnTheSignInPage) {
  savesAllScreenshots = true;  // the demos save no screenshot of this page
  RestartApp(GameType::Tienlen);
  app->RunUntil("the sign-in buttons", [&] { return app->IsObjectActive("account"); });
  app->Tap("account");
  app->RunUntil("the sign-in page", [] { return PopupUtil::FindPopup<PopupLoginPage>(); });
  auto type = [&](const char* field, const char* text) {
    app->Tap(field);
    TextInput::FocusedField()->InsertTypedText(text);
  };
  type("userName", "minhchau");
  // A new account needs six characters, but a login only six bytes. These are two characters with six bytes.
  type("password", "ấấ");
  app->Tap("btnSignUp");
  const auto* error = app->Find("error").Get<Label>();
  EXPECT_EQ(error->text, Translate("@Login_PasswordTooShort"));
  app->SaveScreenshotIfRequested("wrong");
  app->Tap("btnLogin");
  app->RunUntil("the portal's refusal", [&] { return error->text == Translate("@Login_WrongPassword"); });
  type("password", " hồng");  // The field then contains "ấấ hồng", which is long enough.
  EXPECT_EQ(error->text, "");
  app->AllowTimeForAnimations();
  app->SaveScreenshotIfRequested("account");
  app->Tap("btnSignUp");
  app->RunUntil("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
}

TEST_F(AppTest, OnlyTheRightCredentialsSignIn) {
  RestartApp(GameType::Tienlen);
  app->RunUntil("the sign-in buttons", [&] { return app->IsObjectActive("account"); });
  std::string result;  // the user's id or an error code
  auto setResult = [&](const Tavenrix::AuthToken& token, const TavenrixError& error) {
    result = error.IsSuccess() ? token.userId : std::to_string(error.code);
  };
  auto resultOf = [&](Routine login) {
    result.clear();
    LoginSceneManager::Instance()->Start(std::move(login));
    app->RunUntil("the result of the sign-in", [&] { return !result.empty(); });
    return result;
  };
  const std::string failed = std::to_string(TavenrixErrorCode::AUTH_TOKEN_LOGIN_FAILED);
  const std::string minhId =
      resultOf(IdentityService::PlazioRegister("minhchau", "sen hồng", "minh@mail.vn", setResult));
  EXPECT_NE(minhId, failed);
  EXPECT_EQ(resultOf(IdentityService::PlazioRegister("minhchau", "sen trắng", /*email=*/"", setResult)), failed)
      << "the same user name was registered twice";
  EXPECT_EQ(resultOf(IdentityService::PlazioLogin("minhchau", "sen hồng", setResult)), minhId);
  EXPECT_EQ(resultOf(IdentityService::PlazioLogin("minhchau", "sen trắng", setResult)), failed);
  // "fb:Lan" is the token of a user of the simulated Facebook.
  const std::string lanId = resultOf(IdentityService::PlazioLoginWithFBTokenOnEditor("fb:Lan", setResult));
  EXPECT_NE(lanId, failed);
  EXPECT_NE(lanId, minhId);
  EXPECT_EQ(resultOf(IdentityService::PlazioLoginWithFBTokenOnEditor(/*token=*/"", setResult)), failed);
}

TEST_F(AppTest, ThePlayerCanSignInWithFacebook) {
  RestartApp(GameType::Tienlen);
  app->RunUntil("the sign-in buttons", [&] { return app->IsObjectActive("facebook"); });
  app->Tap("facebook");
  app->RunUntil("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
}

}  // namespace
}  // namespace plazio
