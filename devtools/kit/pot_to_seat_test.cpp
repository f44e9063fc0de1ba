#include "devtools/kit/pot_to_seat.h"

#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(MoneyMovesFromThePotToASeat) {
  Object& shown = Show(R"(
    <XitoPotMoneyAnimController chipInPotController="pot" potViewTextController="text">
      <Object name="seats"> <Object/> <Object at="300 200"/> </Object>
      <XitoPotViewController name="text" at="0 -80"> <Label name="potMoneyText" font="num"/> </XitoPotViewController>
      <XitoChipController name="pot"> <Object name="chipAnkers"> <Object at="-80 0"/> <Object/> <Object at="80 0"/> </Object> </XitoChipController>
    </XitoPotMoneyAnimController>)");
  auto& money = *shown.Get<XitoPotMoneyAnimController>();
  shown.FindDescendant("pot")->Get<XitoChipController>()->UpdateChipInPot(3'250, false);
  money.MoveMoneyFromPotToSeat(250, 1);
  stage.Advance(0.6s);
  money.MoveMoneyFromPotToSeat(250, 1);  // stops the running animation
  stage.Advance(1.4s);
  auto* item = shown.GetInTree<XitoPotMoneyAnimItem>();
  ASSERT_TRUE(item);
  EXPECT_EQ(item->chipController->currentMoney, 250);
  stage.Advance(2s);
  EXPECT_FALSE(shown.GetInTree<XitoPotMoneyAnimItem>());
}

}  // namespace
}  // namespace plazio
