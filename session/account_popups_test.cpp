#include "session/account_popups.h"

#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(TheTermsCanBeRefusedByNewPlayersOnly) {
  Show("<EscapeSignalSender/>");
  MyInfo::Instance() = MyInfo();
  Common::UserInfo player;
  player.set_nickname("Minh Châu");
  MyInfo::Instance().SetUserInfo(player);
  auto& terms = *PopupUtil::ShowPopup<PopupTermOfServices>();
  stage.Advance(0.5s);
  Object& refuse = *terms.object.FindBelow("disagreeButon");
  EXPECT_TRUE(refuse.IsActive());
  terms.Setting(true);
  EXPECT_FALSE(refuse.IsActive());
  finger.Tap(*terms.object.FindBelow("agreeButton"));
  EXPECT_EQ(PopupUtil::FindPopup<PopupTermOfServices>(), nullptr);
  PopupUtil::ShowPopup<PopupTermOfServices>();
  stage.Advance(0.5s);
}

TEST_SCENE(AReminderForAccountsWithoutAWayBack) {
  Show("<EscapeSignalSender/>");
  PopupUtil::ShowPopup<PopupUnverifiedAccount>();
  stage.Advance(0.5s);
}

TEST_SCENE(AFormForComputers) {
  Show("<EscapeSignalSender/>");
  Object& form = PopupUtil::ShowPopup<PopupLoginPC>()->object;
  stage.Advance(0.5s);
  finger.Tap(*form.FindBelow("signUp"));
  EXPECT_TRUE(form.FindBelow("signupPanel")->IsActive() && !form.FindBelow("loginPanel")->IsActive());
  finger.Tap(*form.FindBelow("cancelSignUp"));
  for (const char* field : {"usernameInput", "passwordInput"}) {
    finger.Tap(*form.FindBelow(field));
    TextInput::Focused()->Type("minhchau");
  }
  finger.Tap(*form.FindBelow("login"));
  EXPECT_TRUE(form.FindBelow("infoLabel")->IsActive());
  EXPECT_EQ(form.FindBelow("passwordInput")->Get<TextInput>()->value, "");
}

}  // namespace
}  // namespace plazio
