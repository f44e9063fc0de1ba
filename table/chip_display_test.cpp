#include "core/testing.h"
#include "table/pot_money.h"

namespace plazio {
namespace {

constexpr const char* fourStacks = R"(
  <XitoChipController timeShowChip="1" timeMaxDelayBetweenChip="0.1">
    <Object name="chipAnkers"> <Object at="-80 0"/> <Object/> <Object at="80 0"/> <Object at="160 0"/> </Object>
  </XitoChipController>)";

// Returns the stacks from the first position to the last, such as "2x100 5x10 ".
std::string StacksToText(const XitoChipController& chips) {
  std::string all;
  for (auto& anchor : chips.object.FindDescendant("chipAnkers")->Children()) {
    int count = 0;
    int64_t unit = 0;
    anchor->ForEachInTree<XitoChipItem>(
        [&](XitoChipItem& chip) {
          ++count;
          unit = chip.moneyOfChip;
        },
        /*includeInactive=*/false);
    if (count) all += std::to_string(count) + "x" + std::to_string(unit) + " ";
  }
  return all;
}

TEST_SCENE(AnAmountIsShownInStacksOfChips) {
  auto& chips = *Show(fourStacks).Get<XitoChipController>();
  const std::pair<int64_t, const char*> cases[] = {{1, "1x1 "},
                                                   {19, "1x10 9x1 "},
                                                   {3'250, "2x100 3x1000 5x10 "},
                                                   {3'310, "1x10 3x100 3x1000 "},
                                                   {0, ""},
                                                   {-70, ""},
                                                   // There are positions for only four stacks.
                                                   {123'456, "1x100000 2x10000 3x1000 4x100 "}};
  for (auto& [money, expected] : cases) {
    chips.UpdateChipInPot(money, /*doAnimation=*/false);
    EXPECT_EQ(StacksToText(chips), expected) << money;
  }
}

TEST_SCENE(ChipsAppearOneAfterTheOther) {
  auto& chips = *Show(fourStacks).Get<XitoChipController>();
  chips.UpdateChipInPot(3'250, /*doAnimation=*/true);  // ten chips appear one by one, every 0.1 s
  EXPECT_EQ(StacksToText(chips), "1x100 ");
  stage.RunFor(0.25s);
  EXPECT_EQ(StacksToText(chips), "2x100 1x1000 ");
  chips.UpdateChipInPot(99, /*doAnimation=*/true);  // 18 chips appear faster, to finish within a second
  stage.RunFor(0.5s);
  EXPECT_EQ(StacksToText(chips), "9x10 ");
  stage.RunFor(0.6s);
  EXPECT_EQ(StacksToText(chips), "9x10 9x1 ");
  chips.Dismiss();
  EXPECT_EQ(StacksToText(chips), "");
}

TEST_SCENE(ThePotCountsUpToItsNewAmount) {
  auto& pot = *Show(R"(<XitoPotViewController> <Label name="potMoneyText" font="num"/> </XitoPotViewController>)")
                   .Get<XitoPotViewController>();
  const std::string& text = pot.object.GetInTree<Label>()->text;
  pot.Show(5'000'000);
  stage.RunFor(0.5s);
  const int64_t amountHalfway = std::atoll(text.c_str());
  EXPECT_GT(amountHalfway, 0);
  EXPECT_LT(amountHalfway, 5'000'000);
  pot.Show(2'000'000);
  pot.Show(5'000'000);  // stops the count towards 2,000,000
  stage.RunFor(1.2s);
  EXPECT_EQ(text, "5,000K");
}

}  // namespace
}  // namespace plazio
