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

const Demo profile("profile", [](UIDriver& demo) {
  demo.Tap("profile");
  demo.RunUntil("the player's profile", [] { return PopupUtil::FindPopup<PopupMyInfo>(); });
  demo.finger.Tap(PopupUtil::FindPopup<PopupMyInfo>()->object.GetInChildren<TextInput>()->object);
  TextInput::Focused()->value = "Tối nào cũng có mặt ở phòng 128";
  demo.RunFor(0.5);
  demo.SaveScreenshot("my-info");
  demo.TapButtonCalling("OnBtnSave");
});

const Demo friends("friends", [](UIDriver& demo) {
  demo.Tap("friends");
  demo.RunUntil("the friends popup", [] { return PopupUtil::FindPopup<PopupFriend>(); });
  demo.RunFor(1);
  auto openTab = [&](int tab) {
    demo.RunUntil("the end of the last requests",
                  [] { return !Indicator::Instance()->object.GetInChildren<TouchArea>()->IsUsable(); });
    demo.finger.Tap(*PopupUtil::FindPopup<PopupFriend>()->object.FindDescendant("tabs")->Children()[tab]);
    demo.RunFor(1);
  };
  auto type = [&](const char* text) {
    demo.RunUntil("a focused text field", [] { return TextInput::Focused(); });
    TextInput::Focused()->InsertTypedText(text);
    demo.RunFor(0.5);
  };
  openTab(1);
  demo.SaveScreenshot("messages");
  demo.TapButtonCalling("OnBtnAccept");
  CloseMessage(demo);
  demo.TapButtonCalling("OnBtnMessage");
  demo.RunFor(1);
  demo.SaveScreenshot("message");
  demo.TapButtonCalling("OnBtnReply");
  type("Hẹn bạn ở phòng 128!");
  demo.SaveScreenshot("reply");
  demo.TapButtonCalling("OnBtnSend");
  CloseMessage(demo);
  PopupUtil::FindPopup<PopupDetailMessage>()->Hide();

  demo.TapButtonCalling("OnBtnFind");
  type("Thu Hà");
  demo.TapButtonCalling("OnBtnFind");
  demo.TapButtonCalling("OnBtnUpdateUserLike");
  demo.RunFor(1);
  demo.SaveScreenshot("player-info");
  demo.TapButtonCalling("OnBtnReportPlayer");
  demo.RunFor(0.5);
  demo.SaveScreenshot("report");
  demo.Tap("Other");
  PopupUtil::FindPopup<PopupPlayerInfo>()->Hide();
  PopupUtil::FindPopup<PopupFindFriend>()->Hide();

  openTab(0);
  demo.SaveScreenshot("friends");
  demo.TapButtonCalling("OnBtnBlock");
  demo.RunFor(0.5);
  demo.SaveScreenshot("block");
  demo.TapButtonCalling("OnBtnOK");
  CloseMessage(demo);
  openTab(2);
  demo.SaveScreenshot("blocked");
  demo.TapButtonCalling("OnBtnUnblock");
  CloseMessage(demo);
  PopupUtil::FindPopup<PopupFriend>()->Hide();
});

const Demo invitations("invitations", [](UIDriver& demo) {
  demo.Tap("friends");
  demo.TapButtonCalling("OnBtnInviteFacebookFriend");
  demo.RunUntil("the invitation popup", [] { return PopupUtil::FindPopup<PopupInviteFacebookFriends>(); });
  for (int invited : {3, 6}) {
    demo.TapButtonCalling("OnBtnInvite");
    const std::string count = Format(Translate("@Ui_InvitedToday"), invited);
    demo.RunUntil("the number of invited friends",
                  [&] { return UIDriver::Find("inviteCountText").Get<Label>()->text == count; });
  }
  demo.TapButtonCalling("OnBtnGetReward");
  CloseMessage(demo);
  demo.SaveScreenshot("invitations");
  PopupUtil::FindPopup<PopupInviteFacebookFriends>()->Hide();
  PopupUtil::FindPopup<PopupFriend>()->Hide();
});

const Demo settings("settings", [](UIDriver& demo) {
  demo.Tap("settings");
  demo.RunUntil("the settings", [] { return PopupUtil::FindPopup<PopupOption>(); });
  demo.Tap("gameInviteToggleButton");
  demo.RunFor(0.5);
  demo.SaveScreenshot("settings");
  PopupUtil::FindPopup<PopupOption>()->Hide();
});

}  // namespace
}  // namespace plazio
