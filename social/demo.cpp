// Demos of the player's profile, friends, invitations and settings. Before a screenshot, RunFor waits until animations
// have ended.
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
  TextInput::FocusedField()->value = "Tối nào cũng có mặt ở phòng 128";
  driver.RunFor(0.5s);
  driver.SaveScreenshotIfRequested("my-info");
  driver.TapButtonThatCalls("OnBtnSave");
});

const Demo friends("friends", [](UIDriver& driver) {
  constexpr int friendsTab = 0, messagesTab = 1, blockedPlayersTab = 2;
  driver.Tap("friends");
  driver.RunUntil("the friends popup", [] { return PopupUtil::FindPopup<PopupFriend>(); });
  driver.RunFor(1s);
  auto isBusyOverlayHidden = [] { return !Indicator::Instance()->object.GetInTree<TouchArea>()->IsTouchable(); };
  auto openTab = [&](int tab) {
    driver.RunUntil("the end of the last requests", isBusyOverlayHidden);
    driver.finger.Tap(*PopupUtil::FindPopup<PopupFriend>()->object.FindDescendant("tabs")->Children()[tab]);
    driver.RunFor(1s);
  };
  auto type = [&](const char* text) {
    driver.RunUntil("a focused text field", [] { return TextInput::FocusedField(); });
    TextInput::FocusedField()->InsertTypedText(text);
    driver.RunFor(0.5s);
  };
  openTab(messagesTab);
  driver.SaveScreenshotIfRequested("messages");
  driver.TapButtonThatCalls("OnBtnAccept");
  CloseNextAlert(driver);
  driver.TapButtonThatCalls("OnBtnMessage");
  driver.RunFor(1s);
  driver.SaveScreenshotIfRequested("message");
  driver.TapButtonThatCalls("OnBtnReply");
  type("Hẹn bạn ở phòng 128!");
  driver.SaveScreenshotIfRequested("reply");
  driver.TapButtonThatCalls("OnBtnSend");
  CloseNextAlert(driver);
  PopupUtil::FindPopup<PopupDetailMessage>()->Hide();

  driver.TapButtonThatCalls("OnBtnFind");  // in the friends popup: opens the search popup
  type("Thu Hà");
  driver.TapButtonThatCalls("OnBtnFind");  // in the search popup: opens the profile of this player
  driver.TapButtonThatCalls("OnBtnUpdateUserLike");
  driver.RunFor(1s);
  driver.SaveScreenshotIfRequested("player-info");
  driver.TapButtonThatCalls("OnBtnReportPlayer");
  driver.RunFor(0.5s);
  driver.SaveScreenshotIfRequested("report");
  driver.Tap("Other");  // the reason for the report
  PopupUtil::FindPopup<PopupPlayerInfo>()->Hide();
  PopupUtil::FindPopup<PopupFindFriend>()->Hide();

  openTab(friendsTab);
  driver.SaveScreenshotIfRequested("friends");
  driver.TapButtonThatCalls("OnBtnBlock");
  driver.RunFor(0.5s);
  driver.SaveScreenshotIfRequested("block");
  driver.TapButtonThatCalls("OnBtnOK");
  CloseNextAlert(driver);
  openTab(blockedPlayersTab);
  driver.SaveScreenshotIfRequested("blocked");
  driver.TapButtonThatCalls("OnBtnUnblock");
  CloseNextAlert(driver);
  PopupUtil::FindPopup<PopupFriend>()->Hide();
});

const Demo invitations("invitations", [](UIDriver& driver) {
  driver.Tap("friends");
  driver.TapButtonThatCalls("OnBtnInviteFacebookFriend");
  driver.RunUntil("the invitation popup", [] { return PopupUtil::FindPopup<PopupInviteFacebookFriends>(); });
  for (int invited : {3, 6}) {  // the simulated Facebook invites three friends each time
    driver.TapButtonThatCalls("OnBtnInvite");
    const std::string count = Format(Translate("@Ui_InvitedToday"), invited);
    driver.RunUntil("the number of invited friends",
                    [&] { return UIDriver::Find("inviteCountText").Get<Label>()->text == count; });
  }
  driver.TapButtonThatCalls("OnBtnGetReward");
  CloseNextAlert(driver);
  driver.SaveScreenshotIfRequested("invitations");
  PopupUtil::FindPopup<PopupInviteFacebookFriends>()->Hide();
  PopupUtil::FindPopup<PopupFriend>()->Hide();
});

const Demo settings("settings", [](UIDriver& driver) {
  driver.Tap("settings");
  driver.RunUntil("the settings", [] { return PopupUtil::FindPopup<PopupOption>(); });
  driver.Tap("gameInviteToggleButton");
  driver.RunFor(0.5s);
  driver.SaveScreenshotIfRequested("settings");
  PopupUtil::FindPopup<PopupOption>()->Hide();
});

}  // namespace
}  // namespace plazio
