// Demonstrates one bet in the dice game and its result.
#include "core/popup_util.h"
#include "engine/run/ui_driver.h"
#include "games/taixiu/popup.h"

namespace plazio {

static const Demo taiXiuDemo("taixiu", [](UIDriver& driver) {
  // In the all-in-one app, the dice game is in the lobby of Tien len.
  const char* tienlenButton = "tienlen";
  if (UIDriver::IsObjectActive(tienlenButton)) driver.finger.Tap(*UIDriver::Find(tienlenButton).GetInTree<Button>());
  driver.Tap("btnTaiXiuVer01");
  constexpr int minSecondsToBet = 9;
  driver.RunUntil("time to bet", [] {
    auto* popup = PopupUtil::FindPopup<PopupTaiXiu>();
    const Object* seconds = popup ? popup->object.FindDescendant("countDownTaiXiuLabel") : nullptr;
    return seconds && seconds->IsActive() && std::atoi(seconds->Get<Label>()->text.c_str()) >= minSecondsToBet;
  });
  driver.finger.Tap(*UIDriver::Find("bettingListButton").Children()[0]);  // the smallest chip
  driver.finger.Tap(UIDriver::Find("tai"));
  driver.RunUntil("the bet", [] { return UIDriver::Find("tai").FindDescendant("mine")->IsActive(); });
  driver.RunFor(2s);
  driver.SaveScreenshotIfRequested("taixiu-bet");
  driver.RunUntil("the dice", [] { return UIDriver::IsObjectActive("rootAnimator"); });
  driver.RunFor(0.6s);
  driver.SaveScreenshotIfRequested("taixiu-dice");
  driver.RunUntil("the result", [] { return UIDriver::IsObjectActive("resultBetting"); });
  driver.RunFor(0.5s);
  driver.SaveScreenshotIfRequested("taixiu-result");
  driver.finger.Tap(*PopupUtil::FindPopup<PopupTaiXiu>()->object.FindDescendant("close"));
});

}  // namespace plazio
