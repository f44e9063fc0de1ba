#include "session/account_popups.h"

#include "core/app_build.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "platform/simulated/facebook.h"
#include "session/popup_set_user_info.h"
#include "session/testing.h"

namespace plazio {
namespace {

TEST_SCENE(OnlyNewPlayersCanRefuseTheTerms) {
  Show("<EscapeSignalSender/>");
  Common::UserInfo player;
  player.set_nickname("Minh Châu");  // so only isInitialized says whether the player is new
  MyInfo::Instance().SetUserInfo(player);
  auto& terms = *PopupUtil::ShowPopup<PopupTermOfServices>();
  stage.RunFor(popupTime);
  Object& refuse = *terms.object.FindDescendant("disagreeButon");
  EXPECT_TRUE(refuse.IsActive());
  terms.Setting(/*isReadOnly=*/true);
  EXPECT_FALSE(refuse.IsActive());
  MyInfo::Instance().isInitialized = true;  // the player is no longer new
  terms.Setting(/*isReadOnly=*/false);
  EXPECT_FALSE(refuse.IsActive());
}

TEST_SCENE(TheTermsCanBeOpenedAgain) {
  Show("<EscapeSignalSender/>");
  MyInfo::Instance().isInitialized = true;  // otherwise, the player would have to choose a name next
  auto& terms = *PopupUtil::ShowPopup<PopupTermOfServices>();
  stage.RunFor(popupTime);
  finger.Tap(*terms.object.FindDescendant("agreeButton"));
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTermOfServices>());
  PopupUtil::ShowPopup<PopupTermOfServices>();
  stage.RunFor(popupTime);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupTermOfServices>());
}

TEST_SCENE(RefusingTheTermsOrANameOpensTheLoginScene) {
  struct SilentLogoutSdk : SimulatedTavenrix {  // the login scene must open without a reply to the logout
    using SimulatedTavenrix::SimulatedTavenrix;
    void Logout(Done) override {}
  } sdk{/*address=*/""};
  SimulatedFacebook facebook;  // the logout needs it
  Show("<Object> <EscapeSignalSender/> <BrovikCoreInspector/> </Object>");
  std::string scene;
  stage.buildScene = [&](const std::string& name, Object&) { scene = name; };
  AppBuild::UseAssetBundle = false;  // an app for one game
  finger.Tap(*PopupUtil::ShowPopup<PopupTermOfServices>()->object.FindDescendant("disagreeButon"));
  stage.Step();
  EXPECT_EQ(scene, "LoginScene");
  AppBuild::UseAssetBundle = true;  // the all-in-one app
  finger.Tap(*PopupUtil::ShowPopup<PopupSetUserInfo>()->object.FindDescendant("close"));
  stage.Step();
  EXPECT_EQ(scene, "AIO-LoginScene");
}

TEST(PopupUnverifiedAccount, IsDueAtTheFirstLoginOfADay) {
  using namespace std::chrono;
  const struct {
    const char *emailVerifiedFlag, *phoneVerifiedFlag;  // "N": not verified
    const char* lastDate;                               // when the player last logged in
    bool isDue;
  } cases[] = {{"N", "N", "2026-03-09 23:59:59", true},  {"N", "N", "2026-03-10 00:00:00", false},
               {"N", "", "2026-03-09 10:00:00", false},  {"N", "Y", "2026-03-09 10:00:00", false},
               {"N", "N", "2025-12-31 10:00:00", false}, {"N", "N", "yesterday", false},
               {"N", "N", "2026-99-99", false}};
  // The login in December counts as later than March, because only the day of the year is compared.
  for (const auto& [emailVerifiedFlag, phoneVerifiedFlag, lastDate, isDue] : cases) {
    Common::UserInfo info;
    info.set_email_verified(emailVerifiedFlag);
    info.set_phone_verified(phoneVerifiedFlag);
    info.set_last_date(lastDate);
    EXPECT_EQ(PopupUnverifiedAccount::IsDue(info, local_days(2026y / March / 10)), isDue) << lastDate;
  }
}

TEST_SCENE(TheBackKeyDoesNotCloseTheReminderForUnverifiedAccounts) {
  Show("<EscapeSignalSender/>");
  PopupUtil::ShowPopup<PopupUnverifiedAccount>();
  stage.RunFor(popupTime);
  PressBackKey(*this);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupUnverifiedAccount>());
}

struct SignInFormTest : SceneTest {
  Object* form = nullptr;
  SignInFormTest() {
    Show("<EscapeSignalSender/>");
    form = &PopupUtil::ShowPopup<PopupLoginPC>()->object;
    stage.RunFor(popupTime);
  }
  void Tap(const char* name) { finger.Tap(*form->FindDescendant(name)); }
  void Type(const char* field) {
    Tap(field);
    TextInput::FocusedField()->InsertTypedText("minhchau");
  }
  bool IsShown(const char* name) { return form->FindDescendant(name)->IsActive(); }
};

TEST_F(SignInFormTest, NeedsAPassword) {
  Type("usernameInput");
  Tap("login");
  EXPECT_FALSE(IsShown("infoLabel")) << "the form accepted a name without a password";
  Type("usernameInput");  // again, because the form has cleared it
  Type("passwordInput");
  Tap("login");
  EXPECT_TRUE(IsShown("infoLabel"));  // "Logging you in, just a moment…"
  EXPECT_EQ(form->FindDescendant("passwordInput")->Get<TextInput>()->value, "");
}

TEST_F(SignInFormTest, ShowsOnePanelAtATime) {
  Tap("signUp");
  EXPECT_TRUE(IsShown("signupPanel"));
  EXPECT_FALSE(IsShown("loginPanel"));
  Tap("cancelSignUp");
  EXPECT_FALSE(IsShown("signupPanel"));
  EXPECT_TRUE(IsShown("loginPanel"));
}

}  // namespace
}  // namespace plazio
