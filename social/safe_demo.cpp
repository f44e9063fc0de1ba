// Demo of the safe: creates its password and deposits some gold.
#include "core/ui_driver.h"
#include "social/safe.h"
#include "social/safe_password.h"

namespace plazio {
namespace {

const Demo safe("safe", [](UIDriver& demo) {
  demo.Tap("safe");
  demo.RunUntil("the password popup", [] { return PopupUtil::FindPopup<PopupSafePassword>(); });
  auto& password = *PopupUtil::FindPopup<PopupSafePassword>();
  demo.RunFor(1);
  for (int key = 0; key < 12; ++key) password.object.Get<PinPad>()->Press(key % 6 + 1);  // the password twice
  demo.SaveScreenshot("safe-password");
  password.OnBtnOK();
  CloseMessage(demo, "safe-created");
  demo.RunUntil("the safe", [] { return PopupUtil::FindPopup<PopupSafe>(); });
  demo.RunFor(1);
  demo.finger.Tap(*PopupUtil::FindPopup<PopupSafe>()->object.FindDescendant("items")->Children().front());
  demo.Tap("btnMoney");
  demo.RunUntil("the confirmation", [] { return PopupUtil::FindPopup<PopupSafeConfirm>(); });
  demo.RunFor(1);
  demo.SaveScreenshot("safe-confirmation");
  demo.finger.Tap(*PopupUtil::FindPopup<PopupSafeConfirm>()->object.FindDescendant("btnOK"));
  CloseMessage(demo, "safe-deposited");
  demo.SaveScreenshot("safe");
  PopupUtil::FindPopup<PopupSafe>()->Hide();
});

}  // namespace
}  // namespace plazio
