#include "devtools/kit/pot_to_seat.h"

#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(MoneyMovesFromThePotToASeat) {
  Object& shown = Show(R"(
    <XitoPotMoneyAnimController chipInPotController="pot" potViewTextController="text">
      <Object name="seats"> <Object/> <Object at="300 200"/> </Object>
      <XitoPotViewController name="text" at="0 -80"> <Label name="potMoneyText" font="num"/> </XitoPotViewController>
      <XitoChipController name="pot">
        <Object name="chipAnkers"> <Object at="-80 0"/> <Object/> <Object at="80 0"/> </Object>
      </XitoChipController>
    </XitoPotMoneyAnimController>)");
  auto& animation = *shown.Get<XitoPotMoneyAnimController>();
  const int64_t potMoney = 3'250, wonMoney = 250;
  const int winnerSeat = 1;
  shown.FindDescendant("pot")->Get<XitoChipController>()->UpdateChipInPot(potMoney, /*doAnimation=*/false);
  animation.MoveMoneyFromPotToSeat(wonMoney, winnerSeat);
  stage.RunFor(0.6s);
  animation.MoveMoneyFromPotToSeat(wonMoney, winnerSeat);  // replaces the running animation
  stage.RunFor(1.4s);  // The chips leave the pot within a second, then lie still for a second.
  auto* item = shown.GetInTree<XitoPotMoneyAnimItem>();
  ASSERT_TRUE(item);
  EXPECT_EQ(item->chipController->currentMoney, wonMoney);
  stage.RunFor(2s);  // enough to arrive at the seat
  EXPECT_FALSE(shown.GetInTree<XitoPotMoneyAnimItem>());
}

}  // namespace
}  // namespace plazio
