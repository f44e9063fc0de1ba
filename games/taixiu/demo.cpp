// Demonstrates one bet in the dice game and its result.
#include "core/popup_util.h"
#include "engine/run/ui_driver.h"
#include "games/taixiu/popup.h"

namespace plazio {

static const Demo taiXiuDemo("taixiu", [](UIDriver& guide) {
  // In the app for all games, the dice game is in the lobby of Tien len. This button opens that lobby.
  const char* tile = "tienlen";
  if (UIDriver::IsShown(tile)) guide.finger.Tap(*UIDriver::Find(tile).GetInChildren<Button>());
  guide.Tap("btnTaiXiuVer01");
  guide.RunUntil("time to bet", [] {
    auto* popup = PopupUtil::FindPopup<PopupTaiXiu>();
    const Object* seconds = popup ? popup->object.FindDescendant("countDownTaiXiuLabel") : nullptr;
    return seconds && seconds->IsActive() && std::atoi(seconds->Get<Label>()->text.c_str()) > 8;
  });
  guide.finger.Tap(*UIDriver::Find("bettingListButton").Children()[0]);
  guide.finger.Tap(UIDriver::Find("tai"));
  guide.RunUntil("the bet", [] { return UIDriver::Find("tai").FindDescendant("mine")->IsActive(); });
  guide.RunFor(2);
  guide.SaveScreenshot("taixiu-bet");
  guide.RunUntil("the dice", [] { return UIDriver::IsShown("rootAnimator"); });
  guide.RunFor(0.6);
  guide.SaveScreenshot("taixiu-dice");
  guide.RunUntil("the result", [] { return UIDriver::IsShown("resultBetting"); });
  guide.RunFor(0.5);
  guide.SaveScreenshot("taixiu-result");
  guide.finger.Tap(*PopupUtil::FindPopup<PopupTaiXiu>()->object.FindDescendant("close"));
});

}  // namespace plazio
