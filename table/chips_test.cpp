#include "table/chips.h"

#include "core/testing.h"

namespace plazio {
namespace {

constexpr const char* table = R"(
  <Panel.ChipManager> <objectPool pref="ChipUI" MinDepth="300"/>
    <Object name="centerPos" at="0 100"/> <Object name="chipPlayerPos"> <Object at="-500 -200"/> <Object at="400 50"/> </Object>
  </Panel.ChipManager>)";
constexpr int leftSeat = 0, rightSeat = 1;                         // in chipPlayerPos
constexpr Vec2 potCentre{0, 100}, maxDistanceFromCentre{125, 44};  // where thrown chips land
constexpr int minFlyingDepth = 600;

TEST(ChipTest, GoldIsSplitIntoFewKindsOfChips) {
  using Count = ChipManager::ChipCount;
  const std::pair<int64_t, Count> cases[] = {
      {1'500, {{1'000, 1}, {100, 5}}},
      {123'456, {{100'000, 1}, {10'000, 2}, {1'000, 3}}},
      {11'111, {{10'000, 1}, {1'000, 1}, {100, 1}, {10, 1}, {1, 1}}},
      {99'999, {{10'000, 9}, {1'000, 9}}},
      {7, {{1, 7}}},
      {INT64_MAX,
       {{ChipManager::MaxChipMoney, 20},
        {10'000'000'000'000, 7},
        {1'000'000'000'000, 2}}},  // limited by the height of a stack
      {0, {}},
      {-500, {}},
  };
  for (auto& [money, expected] : cases) EXPECT_EQ(ChipManager::GetChipCount(money), expected) << money;
  EXPECT_EQ(XitoChipSpriteHolder::GetSprite(1), "img_chip_1");
  EXPECT_EQ(XitoChipSpriteHolder::GetSprite(100'000), "img_chip_100k");
  EXPECT_EQ(XitoChipSpriteHolder::GetSprite(ChipManager::MaxChipMoney), "img_chip_100t");
  EXPECT_EQ(XitoChipSpriteHolder::GetSprite(10 * ChipManager::MaxChipMoney), "img_chip_1");
}

TEST_SCENE(ChipsGoIntoThePotAndToTheWinner) {
  Show(table);
  ChipManager& chips = *ChipManager::Instance();
  auto stacks = [&] {  // the visible stacks, from left to right
    std::map<float, std::string> found;
    stage.ForEach<StageChipSet>([&](StageChipSet& stack) {
      if (!stack.ShownCount()) return;
      found[stack.object.position.x] = std::to_string(stack.ShownCount()) + " x " + std::to_string(stack.Money());
    });
    std::string all;
    for (auto& [x, stack] : found) all += stack + ", ";
    return all;
  };
  // The other chips belong to stacks.
  auto isThrown = [&](const ChipUI& chip) { return chip.isUsed && chip.object.Parent() == &chips.object; };
  auto thrownCount = [&] {
    int count = 0;
    stage.ForEach<ChipUI>([&](ChipUI& chip) { count += isThrown(chip); });
    return count;
  };

  chips.ShowChipSet(123'456, /*isShowAnimation=*/false);
  EXPECT_EQ(stacks(), "1 x 100000, 2 x 10000, 3 x 1000, ");
  chips.Initialize();
  EXPECT_EQ(stacks(), "");

  chips.ThrowBettingChip(1'500, rightSeat, /*showAnimation=*/true);  // one chip of 1,000 and five of 100
  chips.ThrowBettingChip(0, leftSeat, /*showAnimation=*/true);       // no chips
  EXPECT_EQ(thrownCount(), 6);
  stage.Advance(0.1s);
  // Flying chips are in front of everything else.
  stage.ForEach<ChipUI>(
      [&](ChipUI& chip) { EXPECT_EQ(chip.object.Get<Widget>()->depth > minFlyingDepth, isThrown(chip)); });
  stage.Advance(0.6s);  // all chips are on the table
  stage.ForEach<ChipUI>([&](ChipUI& chip) {
    if (!isThrown(chip)) return;
    EXPECT_LT(chip.object.Get<Widget>()->depth, minFlyingDepth);
    EXPECT_LE(std::abs(chip.object.position.x - potCentre.x), maxDistanceFromCentre.x);
    EXPECT_LE(std::abs(chip.object.position.y - potCentre.y), maxDistanceFromCentre.y);
  });
  chips.ThrowBettingChip(2'000, leftSeat, /*showAnimation=*/false);
  chips.RefreshChip(/*isShowAnimation=*/true);
  EXPECT_EQ(stacks(), "3 x 1000, 5 x 100, ");
  stage.Advance(0.4s);
  EXPECT_EQ(thrownCount(), 0);

  chips.AllChipToPlayer(rightSeat);
  stage.Advance(0.8s);
  EXPECT_EQ(stacks(), "");
  chips.SetGameStart();
  EXPECT_EQ(chips.TotalMoney(), 0);
  chips.ShowChipSet(2'365'000, /*isShowAnimation=*/true);
  stage.Advance(1s);
  EXPECT_EQ(stacks(), "2 x 1000000, 3 x 100000, ");
}

TEST_SCENE(AStackLosesItsChipsFromTheTopAndItsShadowLast) {
  StageChipSet& stack = stage.Create<StageChipSet>();
  stack.Set({.money = 1'000, .position = {0, -100}});
  stack.ShowChipSet(4, /*isShowAnimation=*/false);
  stack.ShowChipSet(0, /*isShowAnimation=*/true);
  // Child 0 is the shadow.
  auto alpha = [&](int chip) { return stack.object.Children()[chip + 1]->Get<Widget>()->alpha; };
  stage.Advance(0.15s);  // each chip takes 0.1 s
  EXPECT_TRUE(alpha(3) == 0 && alpha(2) < 1 && alpha(1) == 1) << alpha(3) << alpha(2) << alpha(1);
  EXPECT_TRUE(stack.object.FindDescendant("shadow")->IsActive());
  stack.ShowChipSet(2, /*isShowAnimation=*/false);  // before all chips disappear
  stage.Advance(1s);
  EXPECT_TRUE(alpha(0) == 1 && alpha(1) == 1 && alpha(2) == 0);
  EXPECT_TRUE(stack.object.FindDescendant("shadow")->IsActive());
}

}  // namespace
}  // namespace plazio
