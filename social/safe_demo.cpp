// The safe: its first password, and some gold into it.
#include "core/guide.h"
#include "social/safe.h"
#include "social/safe_password.h"

namespace plazio {
namespace {

const Act safe("safe", [](Guide& guide) {
  guide.Tap("safe");
  guide.Wait("its password", [] { return PopupUtil::FindPopup<PopupSafePassword>(); });
  auto& password = *PopupUtil::FindPopup<PopupSafePassword>();
  guide.Rest(1);
  for (int key = 0; key < 12; ++key) password.object.Get<PinPad>()->Press(key % 6 + 1);  // and once more
  guide.Save("safe-password");
  password.OnBtnOK();
  Agree(guide, "safe-made");
  guide.Wait("the safe", [] { return PopupUtil::FindPopup<PopupSafe>(); });
  guide.Rest(1);
  guide.finger.Tap(*PopupUtil::FindPopup<PopupSafe>()->object.FindBelow("items")->Children().front());
  guide.Tap("btnMoney");
  guide.Wait("a question", [] { return PopupUtil::FindPopup<PopupSafeConfirm>(); });
  guide.Rest(1);
  guide.Save("safe-question");
  guide.finger.Tap(*PopupUtil::FindPopup<PopupSafeConfirm>()->object.FindBelow("btnOK"));
  Agree(guide, "safe-moved");
  guide.Save("safe");
  PopupUtil::FindPopup<PopupSafe>()->Hide();
});

}  // namespace
}  // namespace plazio
