#include "session/account_popups.h"

#include "core/app_build.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/testing.h"
#include "platform/simulated/facebook.h"
#include "platform/simulated/tavenrix.h"
#include "session/popup_set_user_info.h"

namespace plazio {
namespace {

TEST_SCENE(OnlyNewPlayersCanRefuseTheTerms) {
  Show("<EscapeSignalSender/>");
  Common::UserInfo player;
  player.set_nickname("Minh Châu");
  MyInfo::Instance().SetUserInfo(player);
  auto& terms = *PopupUtil::ShowPopup<PopupTermOfServices>();
  stage.Advance(0.5s);
  Object& refuse = *terms.object.FindDescendant("disagreeButon");
  EXPECT_TRUE(refuse.IsActive());
  const bool onlyReads = true;
  terms.Setting(onlyReads);
  EXPECT_FALSE(refuse.IsActive());
  MyInfo::Instance().isInitialized = true;  // the player has an account already
  terms.Setting(!onlyReads);
  EXPECT_FALSE(refuse.IsActive());
  finger.Tap(*terms.object.FindDescendant("agreeButton"));
  EXPECT_EQ(PopupUtil::FindPopup<PopupTermOfServices>(), nullptr);
  PopupUtil::ShowPopup<PopupTermOfServices>();
  stage.Advance(0.5s);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupTermOfServices>()) << "the terms did not open again";
}

TEST_SCENE(RefusingTheTermsOrANameSignsThePlayerOut) {
  struct SilentSdk : SimulatedTavenrix {  // its logout never calls back, and the player must not wait for that
    using SimulatedTavenrix::SimulatedTavenrix;
    void Logout(Done) override {}
  } sdk{""};
  SimulatedFacebook facebook;
  Show("<Object> <EscapeSignalSender/> <BrovikCoreInspector/> </Object>");
  std::string scene;
  stage.buildScene = [&](const std::string& name, Object&) { scene = name; };
  AppBuild::UseAssetBundle = false;
  finger.Tap(*PopupUtil::ShowPopup<PopupTermOfServices>()->object.FindDescendant("disagreeButon"));
  stage.Step();
  EXPECT_EQ(scene, "LoginScene");
  AppBuild::UseAssetBundle = true;
  finger.Tap(*PopupUtil::ShowPopup<PopupSetUserInfo>()->object.FindDescendant("close"));
  stage.Step();
  EXPECT_EQ(scene, "AIO-LoginScene");
}

TEST(PopupUnverifiedAccount, IsShownOnTheFirstLoginOfADay) {
  using namespace std::chrono;
  const struct {
    const char *email, *phone;  // "N": not verified
    const char* lastDate;       // when the player last logged in
    bool isDue;
  } cases[] = {{"N", "N", "2026-03-09 23:59:59", true},  {"N", "N", "2026-03-10 00:00:00", false},
               {"N", "", "2026-03-09 10:00:00", false},  {"N", "Y", "2026-03-09 10:00:00", false},
               {"N", "N", "2025-12-31 10:00:00", false}, {"N", "N", "yesterday", false},
               {"N", "N", "2026-99-99", false}};
  for (const auto& [email, phone, lastDate, isDue] : cases) {
    Common::UserInfo info;
    info.set_email_verified(email);
    info.set_phone_verified(phone);
    info.set_last_date(lastDate);
    EXPECT_EQ(PopupUnverifiedAccount::IsDue(info, local_days(2026y / March / 10)), isDue) << lastDate;
  }
}

TEST_SCENE(TheBackKeyDoesNotCloseTheReminderForUnverifiedAccounts) {
  Show("<EscapeSignalSender/>");
  PopupUtil::ShowPopup<PopupUnverifiedAccount>();
  stage.Advance(0.5s);
  input.KeyDown(SDLK_ESCAPE);
  stage.Step();
  input.KeyUp(SDLK_ESCAPE);
  stage.Step();
  EXPECT_TRUE(PopupUtil::FindPopup<PopupUnverifiedAccount>());
}

TEST_SCENE(TheSignInFormForPCsNeedsNameAndPassword) {
  Show("<EscapeSignalSender/>");
  Object& form = PopupUtil::ShowPopup<PopupLoginPC>()->object;
  stage.Advance(0.5s);
  finger.Tap(*form.FindDescendant("signUp"));
  EXPECT_TRUE(form.FindDescendant("signupPanel")->IsActive() && !form.FindDescendant("loginPanel")->IsActive());
  finger.Tap(*form.FindDescendant("cancelSignUp"));
  for (const char* field : {"usernameInput", "passwordInput"}) {
    finger.Tap(*form.FindDescendant(field));
    TextInput::FocusedField()->InsertTypedText("minhchau");
  }
  finger.Tap(*form.FindDescendant("login"));
  EXPECT_TRUE(form.FindDescendant("infoLabel")->IsActive());
  EXPECT_EQ(form.FindDescendant("passwordInput")->Get<TextInput>()->value, "");
}

}  // namespace
}  // namespace plazio
