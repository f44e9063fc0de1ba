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
  guide.Wait("his card", [] { return PopupUtil::FindPopup<PopupMyInfo>(); });
  guide.finger.Tap(PopupUtil::FindPopup<PopupMyInfo>()->object.GetInChildren<TextInput>()->object);
  TextInput::Focused()->value = "Tối nào cũng có mặt ở phòng 128";
  guide.RunFor(0.5);
  guide.Save("my-info");
  guide.TapButtonOf("OnBtnSave");
});

const Demo friends("friends", [](UIDriver& guide) {
  guide.Tap("friends");
  guide.Wait("his friends", [] { return PopupUtil::FindPopup<PopupFriend>(); });
  guide.RunFor(1);
  auto openTab = [&](int tab) {
    guide.Wait("the last answers",
               [] { return !Indicator::Instance()->object.GetInChildren<TouchArea>()->IsUsable(); });
    guide.finger.Tap(*PopupUtil::FindPopup<PopupFriend>()->object.FindDescendant("tabs")->Children()[tab]);
    guide.RunFor(1);
  };
  auto type = [&](const char* text) {
    guide.Wait("a field", [] { return TextInput::Focused(); });
    TextInput::Focused()->Type(text);
    guide.RunFor(0.5);
  };
  openTab(1);
  guide.Save("messages");
  guide.TapButtonOf("OnBtnAccept");
  CloseMessage(guide);
  guide.TapButtonOf("OnBtnMessage");
  guide.RunFor(1);
  guide.Save("message");
  guide.TapButtonOf("OnBtnReply");
  type("Hẹn bạn ở phòng 128!");
  guide.Save("reply");
  guide.TapButtonOf("OnBtnSend");
  CloseMessage(guide);
  PopupUtil::FindPopup<PopupDetailMessage>()->Hide();

  guide.TapButtonOf("OnBtnFind");
  type("Thu Hà");
  guide.TapButtonOf("OnBtnFind");
  guide.TapButtonOf("OnBtnUpdateUserLike");
  guide.RunFor(1);
  guide.Save("player-info");
  guide.TapButtonOf("OnBtnReportPlayer");
  guide.RunFor(0.5);
  guide.Save("report");
  guide.Tap("Other");
  PopupUtil::FindPopup<PopupPlayerInfo>()->Hide();
  PopupUtil::FindPopup<PopupFindFriend>()->Hide();

  openTab(0);
  guide.Save("friends");
  guide.TapButtonOf("OnBtnBlock");
  guide.RunFor(0.5);
  guide.Save("block");
  guide.TapButtonOf("OnBtnOK");
  CloseMessage(guide);
  openTab(2);
  guide.Save("blocked");
  guide.TapButtonOf("OnBtnUnblock");
  CloseMessage(guide);
  PopupUtil::FindPopup<PopupFriend>()->Hide();
});

const Demo invitations("invitations", [](UIDriver& guide) {
  guide.Tap("friends");
  guide.TapButtonOf("OnBtnInviteFacebookFriend");
  guide.Wait("the steps", [] { return PopupUtil::FindPopup<PopupInviteFacebookFriends>(); });
  for (int invited : {3, 6}) {
    guide.TapButtonOf("OnBtnInvite");
    const std::string count = Format(Translate("@Ui_InvitedToday"), invited);
    guide.Wait("the answer", [&] { return UIDriver::Find("inviteCountText").Get<Label>()->text == count; });
  }
  guide.TapButtonOf("OnBtnGetReward");
  CloseMessage(guide);
  guide.Save("invitations");
  PopupUtil::FindPopup<PopupInviteFacebookFriends>()->Hide();
  PopupUtil::FindPopup<PopupFriend>()->Hide();
});

const Demo settings("settings", [](UIDriver& guide) {
  guide.Tap("settings");
  guide.Wait("the settings", [] { return PopupUtil::FindPopup<PopupOption>(); });
  guide.Tap("gameInviteToggleButton");
  guide.RunFor(0.5);
  guide.Save("settings");
  PopupUtil::FindPopup<PopupOption>()->Hide();
});

}  // namespace
}  // namespace plazio
