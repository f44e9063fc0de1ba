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

}  // namespace
}  // namespace plazio
