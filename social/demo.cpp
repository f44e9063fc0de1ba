// What a player sets, says of himself, and does with others.
#include "core/guide.h"
#include "core/my_info.h"
#include "social/friend_popups.h"
#include "social/popup_invite_facebook.h"
#include "social/popup_my_info.h"
#include "social/popup_option.h"
#include "social/popup_player_info.h"
#include "toolkit/indicator.h"

namespace plazio {
namespace {

const Act profile("profile", [](Guide& guide) {
  guide.Tap("profile");
  guide.Wait("his card", [] { return PopupUtil::FindPopup<PopupMyInfo>(); });
  guide.finger.Tap(PopupUtil::FindPopup<PopupMyInfo>()->object.GetBelow<TextInput>()->object);
  TextInput::Focused()->value = "Tối nào cũng có mặt ở phòng 128";
  guide.Rest(0.5);
  guide.Save("my-info");
  guide.Press("OnBtnSave");
});

const Act friends("friends", [](Guide& guide) {
  guide.Tap("friends");
  guide.Wait("his friends", [] { return PopupUtil::FindPopup<PopupFriend>(); });
  guide.Rest(1);
  auto openTab = [&](int tab) {
    guide.Wait("the last answers", [] { return !Indicator::Instance()->object.GetBelow<TouchArea>()->IsUsable(); });
    guide.finger.Tap(*PopupUtil::FindPopup<PopupFriend>()->object.FindBelow("tabs")->Children()[tab]);
    guide.Rest(1);
  };
  auto type = [&](const char* text) {
    guide.Wait("a field", [] { return TextInput::Focused(); });
    TextInput::Focused()->Type(text);
    guide.Rest(0.5);
  };
  openTab(1);
  guide.Save("messages");
  guide.Press("OnBtnAccept");
  Agree(guide);
  guide.Press("OnBtnMessage");
  guide.Rest(1);
  guide.Save("message");
  guide.Press("OnBtnReply");
  type("Hẹn bạn ở phòng 128!");
  guide.Save("reply");
  guide.Press("OnBtnSend");
  Agree(guide);
  PopupUtil::FindPopup<PopupDetailMessage>()->Hide();

  guide.Press("OnBtnFind");
  type("Thu Hà");
  guide.Press("OnBtnFind");
  guide.Press("OnBtnUpdateUserLike");
  guide.Rest(1);
  guide.Save("player-info");
  guide.Press("OnBtnReportPlayer");
  guide.Rest(0.5);
  guide.Save("report");
  guide.Tap("Other");
  PopupUtil::FindPopup<PopupPlayerInfo>()->Hide();
  PopupUtil::FindPopup<PopupFindFriend>()->Hide();

  openTab(0);
  guide.Save("friends");
  guide.Press("OnBtnBlock");
  guide.Rest(0.5);
  guide.Save("block");
  guide.Press("OnBtnOK");
  Agree(guide);
  openTab(2);
  guide.Save("blocked");
  guide.Press("OnBtnUnblock");
  Agree(guide);
  PopupUtil::FindPopup<PopupFriend>()->Hide();
});

const Act invitations("invitations", [](Guide& guide) {
  guide.Tap("friends");
  guide.Press("OnBtnInviteFacebookFriend");
  guide.Wait("the steps", [] { return PopupUtil::FindPopup<PopupInviteFacebookFriends>(); });
  for (int invited : {3, 6}) {
    guide.Press("OnBtnInvite");
    const std::string count = Format(Translate("@Ui_InvitedToday"), invited);
    guide.Wait("the answer", [&] { return Guide::Find("inviteCountText").Get<Label>()->text == count; });
  }
  guide.Press("OnBtnGetReward");
  Agree(guide);
  guide.Save("invitations");
  PopupUtil::FindPopup<PopupInviteFacebookFriends>()->Hide();
  PopupUtil::FindPopup<PopupFriend>()->Hide();
});

const Act settings("settings", [](Guide& guide) {
  guide.Tap("settings");
  guide.Wait("the settings", [] { return PopupUtil::FindPopup<PopupOption>(); });
  guide.Tap("gameInviteToggleButton");
  guide.Rest(0.5);
  guide.Save("settings");
  PopupUtil::FindPopup<PopupOption>()->Hide();
});

}  // namespace
}  // namespace plazio
