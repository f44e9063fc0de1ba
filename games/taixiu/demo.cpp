// One bet in the dice game, and what became of it.
#include "core/popup_util.h"
#include "engine/run/guide.h"
#include "games/taixiu/popup.h"

namespace plazio {

static const Act taiXiu("taixiu", [](Guide& guide) {
  const char* way = "tienlen";  // to play Tien len, where there are two
  if (Guide::IsShown(way)) guide.finger.Tap(*Guide::Find(way).GetBelow<Button>());
  guide.Tap("btnTaiXiuVer01");
  guide.Wait("time to bet", [] {
    auto* popup = PopupUtil::FindPopup<PopupTaiXiu>();
    const Object* left = popup ? popup->object.FindBelow("countDownTaiXiuLabel") : nullptr;
    return left && left->IsActive() && std::atoi(left->Get<Label>()->text.c_str()) > 8;
  });
  guide.finger.Tap(*Guide::Find("bettingListButton").Children()[0]);
  guide.finger.Tap(Guide::Find("tai"));
  guide.Wait("the bet", [] { return Guide::Find("tai").FindBelow("mine")->IsActive(); });
  guide.Rest(2);
  guide.Save("taixiu-bet");
  guide.Wait("the dice", [] { return Guide::IsShown("rootAnimator"); });
  guide.Rest(0.6);
  guide.Save("taixiu-dice");
  guide.Wait("the result", [] { return Guide::IsShown("resultBetting"); });
  guide.Rest(0.5);
  guide.Save("taixiu-result");
  guide.finger.Tap(*PopupUtil::FindPopup<PopupTaiXiu>()->object.FindBelow("close"));
});

}  // namespace plazio
