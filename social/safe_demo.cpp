// The safe: its first password, and some gold into it.
#include "core/popup_message.h"
#include "core/popup_util.h"
#include "engine/run/guide.h"
#include "social/safe_password.h"

namespace plazio {
namespace {

void Agree(Guide& guide, const char* picture) {  // to a message
  guide.Wait(picture, [] { return PopupUtil::FindPopup<PopupMessage>(); });
  guide.Rest(1);
  guide.Save(picture);
  guide.finger.Tap(*PopupUtil::FindPopup<PopupMessage>()->object.FindBelow("btnOK"));
  guide.Rest(1);
}

const Act safe("safe", [](Guide& guide) {
  guide.Tap("safe");
  guide.Wait("its password", [] { return PopupUtil::FindPopup<PopupSafePassword>(); });
  auto& password = *PopupUtil::FindPopup<PopupSafePassword>();
  for (int key = 0; key < 12; ++key) password.object.Get<PinPad>()->Press(key % 6 + 1);  // and once more
  guide.Save("safe-password");
  password.OnBtnOK();
  Agree(guide, "safe-made");
  guide.Wait("the safe", [&] { return guide.IsShown("PopupSafe"); });
  guide.Rest(1);
  guide.finger.Tap(*guide.Find("PopupSafe").FindBelow("items")->Children().front());
  guide.Tap("btnMoney");
  guide.Wait("a question", [&] { return guide.IsShown("PopupSafeConfirm"); });
  guide.Rest(1);
  guide.Save("safe-question");
  guide.finger.Tap(*guide.Find("PopupSafeConfirm").FindBelow("btnOK"));
  Agree(guide, "safe-moved");
  guide.Save("safe");
  guide.Find("PopupSafe").Get<PopupBase>()->Hide();
});

}  // namespace
}  // namespace plazio
