// Demos of the player's profile, friends, invitations and settings.
#include "core/my_info.h"
#include "core/ui_driver.h"
#include "social/friend_popups.h"
#include "social/popup_invite_facebook.h"
#include "social/popup_my_info.h"
#include "social/popup_option.h"
#include "social/popup_player_info.h"
#include "toolkit/indicator.h"

namespace plazio {
namespace {

const Demo ownProfile("profile", [](UIDriver& driver) {
  driver.Tap("profile");
  driver.RunUntil("the player's profile", [] { return PopupUtil::FindPopup<PopupMyInfo>(); });
  driver.finger.Tap(PopupUtil::FindPopup<PopupMyInfo>()->object.GetInTree<TextInput>()->object);
  TextInput::Focused()->value = "Tối nào cũng có mặt ở phòng 128";
  driver.RunFor(0.5);
  driver.SaveScreenshot("my-info");
  driver.TapButtonCalling("OnBtnSave");
});

const Demo friends("friends", [](UIDriver& driver) {
  driver.Tap("friends");
  driver.RunUntil("the friends popup", [] { return PopupUtil::FindPopup<PopupFriend>(); });
  driver.RunFor(1);
  auto openTab = [&](int tab) {
    driver.RunUntil("the end of the last requests",
                    [] { return !Indicator::Instance()->object.GetInTree<TouchArea>()->IsUsable(); });
    driver.finger.Tap(*PopupUtil::FindPopup<PopupFriend>()->object.FindDescendant("tabs")->Children()[tab]);
    driver.RunFor(1);
  };
  auto type = [&](const char* text) {
    driver.RunUntil("a focused text field", [] { return TextInput::Focused(); });
    TextInput::Focused()->InsertTypedText(text);
    driver.RunFor(0.5);
  };
  openTab(1);
  driver.SaveScreenshot("messages");
  driver.TapButtonCalling("OnBtnAccept");
  WaitAndCloseMessage(driver);
  driver.TapButtonCalling("OnBtnMessage");
  driver.RunFor(1);
  driver.SaveScreenshot("message");
  driver.TapButtonCalling("OnBtnReply");
  type("Hẹn bạn ở phòng 128!");
  driver.SaveScreenshot("reply");
  driver.TapButtonCalling("OnBtnSend");
  WaitAndCloseMessage(driver);
  PopupUtil::FindPopup<PopupDetailMessage>()->Hide();

  driver.TapButtonCalling("OnBtnFind");
  type("Thu Hà");
  driver.TapButtonCalling("OnBtnFind");
  driver.TapButtonCalling("OnBtnUpdateUserLike");
  driver.RunFor(1);
  driver.SaveScreenshot("player-info");
  driver.TapButtonCalling("OnBtnReportPlayer");
  driver.RunFor(0.5);
  driver.SaveScreenshot("report");
  driver.Tap("Other");
  PopupUtil::FindPopup<PopupPlayerInfo>()->Hide();
  PopupUtil::FindPopup<PopupFindFriend>()->Hide();

  openTab(0);
  driver.SaveScreenshot("friends");
  driver.TapButtonCalling("OnBtnBlock");
  driver.RunFor(0.5);
  driver.SaveScreenshot("block");
  driver.TapButtonCalling("OnBtnOK");
  WaitAndCloseMessage(driver);
  openTab(2);
  driver.SaveScreenshot("blocked");
  driver.TapButtonCalling("OnBtnUnblock");
  WaitAndCloseMessage(driver);
  PopupUtil::FindPopup<PopupFriend>()->Hide();
});

const Demo invitations("invitations", [](UIDriver& driver) {
  driver.Tap("friends");
  driver.TapButtonCalling("OnBtnInviteFacebookFriend");
  driver.RunUntil("the invitation popup", [] { return PopupUtil::FindPopup<PopupInviteFacebookFriends>(); });
  for (int invited : {3, 6}) {
    driver.TapButtonCalling("OnBtnInvite");
    const std::string count = Format(Translate("@Ui_InvitedToday"), invited);
    driver.RunUntil("the number of invited friends",
                    [&] { return UIDriver::Find("inviteCountText").Get<Label>()->text == count; });
  }
  driver.TapButtonCalling("OnBtnGetReward");
  WaitAndCloseMessage(driver);
  driver.SaveScreenshot("invitations");
  PopupUtil::FindPopup<PopupInviteFacebookFriends>()->Hide();
  PopupUtil::FindPopup<PopupFriend>()->Hide();
});

const Demo settings("settings", [](UIDriver& driver) {
  driver.Tap("settings");
  driver.RunUntil("the settings", [] { return PopupUtil::FindPopup<PopupOption>(); });
  driver.Tap("gameInviteToggleButton");
  driver.RunFor(0.5);
  driver.SaveScreenshot("settings");
  PopupUtil::FindPopup<PopupOption>()->Hide();
});

}  // namespace
}  // namespace plazio
