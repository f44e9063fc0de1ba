#include "table/chips.h"

#include "core/testing.h"

namespace plazio {
namespace {

constexpr int leftSeat = 0, rightSeat = 1;                         // in chipPlayerPos
constexpr Vec2 potCentre{0, 100}, maxDistanceFromCentre{125, 44};  // where thrown chips land
constexpr int minFlyingDepth = 600;

struct ChipTable {
  explicit ChipTable(SceneTest& test)
      : stage(test.stage),
        chips(*test.Show(R"(
          <Panel.ChipManager> <objectPool pref="ChipUI" MinDepth="300"/>
            <Object name="centerPos" at="0 100"/>
            <Object name="chipPlayerPos"> <Object at="-500 -200"/> <Object at="400 50"/> </Object>
          </Panel.ChipManager>)")
                   .Get<ChipManager>()) {}
  std::string StacksToText() const {  // the visible stacks, from left to right
    std::map<float, std::string> found;
    stage.ForEach<StageChipSet>([&](StageChipSet& stack) {
      if (!stack.ShownCount()) return;
      found[stack.object.position.x] = std::to_string(stack.ShownCount()) + " x " + std::to_string(stack.Money());
    });
    std::string all;
    for (auto& [x, stack] : found) all += stack + ", ";
    return all;
  }
  // The parent of a chip in a stack is the stack.
  bool IsOutsideStacks(const ChipUI& chip) const { return chip.isUsed && chip.object.Parent() == &chips.object; }
  std::vector<ChipUI*> ThrownChips() const {
    std::vector<ChipUI*> thrown;
    stage.ForEach<ChipUI>([&](ChipUI& chip) {
      if (IsOutsideStacks(chip)) thrown.push_back(&chip);
    });
    return thrown;
  }
  Stage& stage;
  ChipManager& chips;
};

TEST(ChipTest, AnAmountBecomesAtMostFiveStacks) {
  using Count = ChipManager::ChipCount;
  const std::pair<int64_t, Count> cases[] = {
      {1'500, {{1'000, 1}, {100, 5}}},
      // The small rest is left out if it needs too many chips.
      {123'456, {{100'000, 1}, {10'000, 2}, {1'000, 3}}},
      {11'111, {{10'000, 1}, {1'000, 1}, {100, 1}, {10, 1}, {1, 1}}},
      {99'999, {{10'000, 9}, {1'000, 9}}},
      {7, {{1, 7}}},
      // A stack has at most 20 chips.
      {INT64_MAX, {{ChipManager::MaxChipMoney, 20}, {10'000'000'000'000, 7}, {1'000'000'000'000, 2}}},
      {0, {}},
      {-500, {}},
  };
  for (auto& [money, expected] : cases) EXPECT_EQ(ChipManager::GetChipCount(money), expected) << money;
}

TEST(ChipTest, EachUnitHasItsPicture) {
  EXPECT_EQ(XitoChipSpriteHolder::GetSprite(1), "img_chip_1");
  EXPECT_EQ(XitoChipSpriteHolder::GetSprite(100'000), "img_chip_100k");
  EXPECT_EQ(XitoChipSpriteHolder::GetSprite(ChipManager::MaxChipMoney), "img_chip_100t");
  EXPECT_EQ(XitoChipSpriteHolder::GetSprite(10 * ChipManager::MaxChipMoney), "img_chip_1");  // there is no such unit
}

TEST_SCENE(AnAmountIsShownAsStacks) {
  const ChipTable table(*this);
  table.chips.ShowChipSet(123'000, /*isShowAnimation=*/false);
  EXPECT_EQ(table.StacksToText(), "1 x 100000, 2 x 10000, 3 x 1000, ");
  table.chips.SetGameStart();
  EXPECT_EQ(table.StacksToText(), "");
  EXPECT_EQ(table.chips.TotalMoney(), 0);
  table.chips.ShowChipSet(2'300'000, /*isShowAnimation=*/true);
  stage.RunFor(1s);  // all chips have appeared
  EXPECT_EQ(table.StacksToText(), "2 x 1000000, 3 x 100000, ");
}

TEST_SCENE(ThrownChipsFlyInFrontOfAllOthers) {
  const ChipTable table(*this);
  table.chips.ShowChipSet(123'456, /*isShowAnimation=*/false);
  table.chips.ThrowBettingChip(1'500, rightSeat, /*showAnimation=*/true);
  stage.RunFor(0.1s);
  stage.ForEach<ChipUI>(
      [&](ChipUI& chip) { EXPECT_EQ(chip.object.Get<Widget>()->depth > minFlyingDepth, table.IsOutsideStacks(chip)); });
  stage.RunFor(0.6s);  // all chips are on the table
  for (ChipUI* chip : table.ThrownChips()) EXPECT_LT(chip->object.Get<Widget>()->depth, minFlyingDepth);
}

TEST_SCENE(ThrownChipsLandInThePot) {
  const ChipTable table(*this);
  table.chips.ThrowBettingChip(1'500, rightSeat, /*showAnimation=*/true);  // one chip of 1,000 and five of 100
  table.chips.ThrowBettingChip(0, leftSeat, /*showAnimation=*/true);       // no chips
  stage.RunFor(0.7s);                                                      // all chips are on the table
  EXPECT_EQ(table.ThrownChips().size(), 6u);
  for (const ChipUI* chip : table.ThrownChips()) {
    EXPECT_LE(std::abs(chip->object.position.x - potCentre.x), maxDistanceFromCentre.x);
    EXPECT_LE(std::abs(chip->object.position.y - potCentre.y), maxDistanceFromCentre.y);
  }
}

TEST_SCENE(StacksReplaceTheThrownChips) {
  const ChipTable table(*this);
  table.chips.ThrowBettingChip(1'500, rightSeat, /*showAnimation=*/true);
  stage.RunFor(0.7s);  // all chips are on the table
  table.chips.ThrowBettingChip(2'000, leftSeat, /*showAnimation=*/false);
  table.chips.RefreshChip(/*isShowAnimation=*/true);
  EXPECT_EQ(table.StacksToText(), "3 x 1000, 5 x 100, ");
  stage.RunFor(0.4s);  // the thrown chips have faded out
  EXPECT_TRUE(table.ThrownChips().empty());
}

TEST_SCENE(TheWinnerGetsAllStacks) {
  const ChipTable table(*this);
  table.chips.ShowChipSet(3'500, /*isShowAnimation=*/false);
  const StageChipSet* stack = nullptr;  // one of the two visible stacks
  stage.ForEach<StageChipSet>([&](StageChipSet& each) {
    if (each.ShownCount()) stack = &each;
  });
  ASSERT_TRUE(stack);
  table.chips.AllChipToPlayer(rightSeat);
  stage.RunFor(0.8s);  // the stacks have arrived
  EXPECT_EQ(stack->object.position.Flat(), table.chips.GetPlayerPos(rightSeat));
  EXPECT_EQ(table.StacksToText(), "");
}

struct FourChips {  // a stack
  explicit FourChips(SceneTest& test) : stack(test.stage.Create<StageChipSet>()) {
    stack.Set({.money = 1'000, .position = {0, -100}});
    stack.ShowChipSet(4, /*isShowAnimation=*/false);
  }
  // Child 0 is the shadow. The lowest chip has the index 0.
  float AlphaOf(int chip) const { return stack.object.Children()[chip + 1]->Get<Widget>()->alpha; }
  bool HasShadow() const { return stack.object.FindDescendant("shadow")->IsActive(); }
  StageChipSet& stack;
};

TEST_SCENE(AStackDisappearsFromTheTop) {
  const FourChips chips(*this);
  chips.stack.ShowChipSet(0, /*isShowAnimation=*/true);
  stage.RunFor(0.15s);  // each chip takes 0.1 s
  EXPECT_EQ(chips.AlphaOf(3), 0);
  EXPECT_LT(chips.AlphaOf(2), 1);
  EXPECT_EQ(chips.AlphaOf(1), 1);
  EXPECT_TRUE(chips.HasShadow());
  stage.RunFor(0.3s);
  EXPECT_FALSE(chips.HasShadow());
}

TEST_SCENE(AStackThatStopsDisappearingKeepsItsShadow) {
  const FourChips chips(*this);
  chips.stack.ShowChipSet(0, /*isShowAnimation=*/true);
  stage.RunFor(0.15s);
  chips.stack.ShowChipSet(2, /*isShowAnimation=*/false);
  stage.RunFor(1s);  // longer than all four chips take to disappear
  EXPECT_EQ(chips.AlphaOf(0), 1);
  EXPECT_EQ(chips.AlphaOf(1), 1);
  EXPECT_EQ(chips.AlphaOf(2), 0);
  EXPECT_TRUE(chips.HasShadow());
}

TEST_SCENE(StopEndsAllTweensOfAManagedTween) {
  Object& photo = Show(R"(<Sprite picture="avatar-man"/>)");
  ManagedTween tween;
  int ended = 0;
  const float duration = 1, noDelay = 0;
  tween.Position(photo, {100, 0}, duration, noDelay, [&] { ++ended; });
  tween.Alpha(photo, 0, duration, /*delay=*/0.5f);
  stage.RunFor(0.75s);
  tween.Stop();
  const float x = photo.position.x, alpha = photo.Get<Sprite>()->alpha;
  stage.RunFor(1s);
  EXPECT_GT(x, 50);
  EXPECT_EQ(photo.position.x, x) << "the photo moved after Stop";
  EXPECT_LT(alpha, 1);
  EXPECT_EQ(photo.Get<Sprite>()->alpha, alpha) << "the photo faded after Stop";
  EXPECT_EQ(ended, 0);
}

TEST_SCENE(AWidthTweenBeginsWithThePicturesWidth) {
  Sprite& photo = *Show(R"(<Sprite picture="avatar-man"/>)").Get<Sprite>();
  ManagedTween tween;
  int ended = 0;
  constexpr float targetWidth = 10;
  tween.Width(photo, targetWidth, /*time=*/0.1f, /*delay=*/0, [&] { ++ended; });
  EXPECT_GT(photo.size.x, targetWidth);
  stage.RunFor(0.2s);
  EXPECT_EQ(photo.size.x, targetWidth);
  EXPECT_EQ(ended, 1);
}

}  // namespace
}  // namespace plazio
