// Demonstration of the safe: creates its password and deposits some gold.
#include "core/ui_driver.h"
#include "social/safe.h"
#include "social/safe_password.h"

namespace plazio {
namespace {

const Demo safe("safe", [](UIDriver& guide) {
  guide.Tap("safe");
  guide.RunUntil("its password", [] { return PopupUtil::FindPopup<PopupSafePassword>(); });
  auto& password = *PopupUtil::FindPopup<PopupSafePassword>();
  guide.RunFor(1);
  for (int key = 0; key < 12; ++key) password.object.Get<PinPad>()->Press(key % 6 + 1);  // the password twice
  guide.SaveScreenshot("safe-password");
  password.OnBtnOK();
  CloseMessage(guide, "safe-made");
  guide.RunUntil("the safe", [] { return PopupUtil::FindPopup<PopupSafe>(); });
  guide.RunFor(1);
  guide.finger.Tap(*PopupUtil::FindPopup<PopupSafe>()->object.FindDescendant("items")->Children().front());
  guide.Tap("btnMoney");
  guide.RunUntil("a question", [] { return PopupUtil::FindPopup<PopupSafeConfirm>(); });
  guide.RunFor(1);
  guide.SaveScreenshot("safe-question");
  guide.finger.Tap(*PopupUtil::FindPopup<PopupSafeConfirm>()->object.FindDescendant("btnOK"));
  CloseMessage(guide, "safe-moved");
  guide.SaveScreenshot("safe");
  PopupUtil::FindPopup<PopupSafe>()->Hide();
});

}  // namespace
}  // namespace plazio
