// Demo of the safe: creates its password and deposits some gold. After RunUntil, RunFor waits until the new popup has
// opened completely.
#include "core/ui_driver.h"
#include "social/safe.h"
#include "social/safe_password.h"

namespace plazio {
namespace {

const Demo safe("safe", [](UIDriver& driver) {
  driver.Tap("safe");
  driver.RunUntil("the password popup", [] { return PopupUtil::FindPopup<PopupSafePassword>(); });
  auto& password = *PopupUtil::FindPopup<PopupSafePassword>();
  driver.RunFor(1s);
  for (int key : {1, 2, 3, 4, 5, 6, 1, 2, 3, 4, 5, 6}) password.object.Get<PinPad>()->Press(key);  // the password twice
  driver.SaveScreenshotIfRequested("safe-password");
  password.OnBtnOK();
  CloseNextAlert(driver, "safe-created");
  driver.RunUntil("the safe", [] { return PopupUtil::FindPopup<PopupSafe>(); });
  driver.RunFor(1s);
  const Object& amounts = *PopupUtil::FindPopup<PopupSafe>()->object.FindDescendant("items");
  driver.finger.Tap(*amounts.Children().front());
  driver.Tap("btnMoney");  // deposits this amount
  driver.RunUntil("the confirmation", [] { return PopupUtil::FindPopup<PopupSafeConfirm>(); });
  driver.RunFor(1s);
  driver.SaveScreenshotIfRequested("safe-confirmation");
  driver.finger.Tap(*PopupUtil::FindPopup<PopupSafeConfirm>()->object.FindDescendant("btnOK"));
  CloseNextAlert(driver, "safe-deposited");
  driver.SaveScreenshotIfRequested("safe");
  PopupUtil::FindPopup<PopupSafe>()->Hide();
});

}  // namespace
}  // namespace plazio
