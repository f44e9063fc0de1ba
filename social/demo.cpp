// What a player sets, says of himself, and does with others.
#include "core/my_info.h"
#include "core/popup_util.h"
#include "engine/run/guide.h"
#include "social/friend_popups.h"
#include "social/popup_invite_facebook.h"
#include "social/popup_my_info.h"
#include "social/popup_option.h"
#include "social/popup_player_info.h"

namespace plazio {
namespace {

void Press(Guide& guide, const std::string& operation) {  // the button on top that calls it
  Ref<Button> found;
  guide.Wait(operation.c_str(), [&] {
    found = nullptr;
    Stage::current->Each<Button>([&](Button& button) {
      if (button.calls == operation && button.enabled) found = button;
    });
    return !!found;
  });
  guide.Rest(0.6);
  guide.finger.Tap(found->object);
}

void Read(Guide& guide) {  // a notice, and OK
  guide.Wait("a notice", [] { return PopupUtil::FindPopup<PopupMessage>(); });
  guide.Tap("btnOK");
  guide.Wait("its end", [] { return !PopupUtil::FindPopup<PopupMessage>(); });
}

const Act players("players", [](Guide& guide) {
  guide.Tap("profile");
  guide.Wait("his card", [] { return PopupUtil::FindPopup<PopupMyInfo>(); });
  guide.finger.Tap(PopupUtil::FindPopup<PopupMyInfo>()->object.GetBelow<TextInput>()->object);
  TextInput::Focused()->value = "Tối nào cũng có mặt ở phòng 128";
  guide.Rest(0.5);
  guide.Save("my-info");
  Press(guide, "OnBtnSave");

  guide.Tap("friends");
  guide.Wait("his friends", [] { return PopupUtil::FindPopup<PopupFriend>(); });
  guide.Rest(1);
  guide.Save("friends");
  Press(guide, "OnBtnFind");
  guide.Wait("a field", [] { return TextInput::Focused(); });
  TextInput::Focused()->Type(MyInfo::Instance().NIckname().raw);
  guide.Rest(0.5);
  Press(guide, "OnBtnFind");
  guide.Wait("a player", [] { return PopupUtil::FindPopup<PopupPlayerInfo>(); });
  guide.Rest(1);
  guide.Save("player-info");
  PopupUtil::FindPopup<PopupPlayerInfo>()->Hide();
  PopupUtil::FindPopup<PopupFindFriend>()->Hide();

  Press(guide, "OnBtnInviteFacebookFriend");
  guide.Wait("the steps", [] { return PopupUtil::FindPopup<PopupInviteFacebookFriends>(); });
  for (int invited : {3, 6}) {
    Press(guide, "OnBtnInvite");
    const std::string count = Format(Translate("@Ui_InvitedToday"), invited);
    guide.Wait("the answer", [&] { return Guide::Find("inviteCountText").Get<Label>()->text == count; });
  }
  Press(guide, "OnBtnGetReward");
  Read(guide);
  guide.Save("invitations");
  PopupUtil::FindPopup<PopupInviteFacebookFriends>()->Hide();
  PopupUtil::FindPopup<PopupFriend>()->Hide();

  guide.Tap("settings");
  guide.Wait("the settings", [] { return PopupUtil::FindPopup<PopupOption>(); });
  guide.Tap("gameInviteToggleButton");
  guide.Rest(0.5);
  guide.Save("settings");
  PopupUtil::FindPopup<PopupOption>()->Hide();
});

}  // namespace
}  // namespace plazio
