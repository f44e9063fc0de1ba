// Demonstration of the player's profile, friends, invitations and settings.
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

const Demo profile("profile", [](UIDriver& guide) {
  guide.Tap("profile");
  guide.RunUntil("his card", [] { return PopupUtil::FindPopup<PopupMyInfo>(); });
  guide.finger.Tap(PopupUtil::FindPopup<PopupMyInfo>()->object.GetInChildren<TextInput>()->object);
  TextInput::Focused()->value = "Tối nào cũng có mặt ở phòng 128";
  guide.RunFor(0.5);
  guide.SaveScreenshot("my-info");
  guide.TapButtonCalling("OnBtnSave");
});

const Demo friends("friends", [](UIDriver& guide) {
  guide.Tap("friends");
  guide.RunUntil("his friends", [] { return PopupUtil::FindPopup<PopupFriend>(); });
  guide.RunFor(1);
  auto openTab = [&](int tab) {
    guide.RunUntil("the last answers",
                   [] { return !Indicator::Instance()->object.GetInChildren<TouchArea>()->IsUsable(); });
    guide.finger.Tap(*PopupUtil::FindPopup<PopupFriend>()->object.FindDescendant("tabs")->Children()[tab]);
    guide.RunFor(1);
  };
  auto type = [&](const char* text) {
    guide.RunUntil("a field", [] { return TextInput::Focused(); });
    TextInput::Focused()->InsertTypedText(text);
    guide.RunFor(0.5);
  };
  openTab(1);
  guide.SaveScreenshot("messages");
  guide.TapButtonCalling("OnBtnAccept");
  CloseMessage(guide);
  guide.TapButtonCalling("OnBtnMessage");
  guide.RunFor(1);
  guide.SaveScreenshot("message");
  guide.TapButtonCalling("OnBtnReply");
  type("Hẹn bạn ở phòng 128!");
  guide.SaveScreenshot("reply");
  guide.TapButtonCalling("OnBtnSend");
  CloseMessage(guide);
  PopupUtil::FindPopup<PopupDetailMessage>()->Hide();

  guide.TapButtonCalling("OnBtnFind");
  type("Thu Hà");
  guide.TapButtonCalling("OnBtnFind");
  guide.TapButtonCalling("OnBtnUpdateUserLike");
  guide.RunFor(1);
  guide.SaveScreenshot("player-info");
  guide.TapButtonCalling("OnBtnReportPlayer");
  guide.RunFor(0.5);
  guide.SaveScreenshot("report");
  guide.Tap("Other");
  PopupUtil::FindPopup<PopupPlayerInfo>()->Hide();
  PopupUtil::FindPopup<PopupFindFriend>()->Hide();

  openTab(0);
  guide.SaveScreenshot("friends");
  guide.TapButtonCalling("OnBtnBlock");
  guide.RunFor(0.5);
  guide.SaveScreenshot("block");
  guide.TapButtonCalling("OnBtnOK");
  CloseMessage(guide);
  openTab(2);
  guide.SaveScreenshot("blocked");
  guide.TapButtonCalling("OnBtnUnblock");
  CloseMessage(guide);
  PopupUtil::FindPopup<PopupFriend>()->Hide();
});

const Demo invitations("invitations", [](UIDriver& guide) {
  guide.Tap("friends");
  guide.TapButtonCalling("OnBtnInviteFacebookFriend");
  guide.RunUntil("the steps", [] { return PopupUtil::FindPopup<PopupInviteFacebookFriends>(); });
  for (int invited : {3, 6}) {
    guide.TapButtonCalling("OnBtnInvite");
    const std::string count = Format(Translate("@Ui_InvitedToday"), invited);
    guide.RunUntil("the answer", [&] { return UIDriver::Find("inviteCountText").Get<Label>()->text == count; });
  }
  guide.TapButtonCalling("OnBtnGetReward");
  CloseMessage(guide);
  guide.SaveScreenshot("invitations");
  PopupUtil::FindPopup<PopupInviteFacebookFriends>()->Hide();
  PopupUtil::FindPopup<PopupFriend>()->Hide();
});

const Demo settings("settings", [](UIDriver& guide) {
  guide.Tap("settings");
  guide.RunUntil("the settings", [] { return PopupUtil::FindPopup<PopupOption>(); });
  guide.Tap("gameInviteToggleButton");
  guide.RunFor(0.5);
  guide.SaveScreenshot("settings");
  PopupUtil::FindPopup<PopupOption>()->Hide();
});

}  // namespace
}  // namespace plazio
