#include "widgets/recycle_mono.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

class Chip : public RecycleMono {
 public:
  FIELDS(Chip, RecycleMono)
};
COMPONENT(Chip)

class ChipPool : public Component {
 public:
  RecycleMono::Manager chips;
  FIELDS(ChipPool, Component, chips)
};
COMPONENT(ChipPool)

struct ObjectPoolTest : SceneTest {
  static constexpr int minDepth = 20;  // the MinDepth in the template below
  RecycleMono::Manager& chips = Show(R"(
    <ChipPool>
      <chips pref="chip" MinDepth="20"/>
      <Chip name="chip" at="10 20" active="false"/>
    </ChipPool>)")
                                    .Get<ChipPool>()
                                    ->chips;
  Object& table = NewObject(stage.SceneRoot());
  Chip& TakeChip() { return chips.GetFreeObject<Chip>(table); }
};

TEST_F(ObjectPoolTest, ReusesFreeObjectsBeforeItGrows) {
  Chip& first = TakeChip();
  Chip& second = TakeChip();
  EXPECT_NE(&first, &second);
  chips.AllEndUse();
  EXPECT_EQ(&TakeChip(), &first);
  EXPECT_EQ(&TakeChip(), &second);
  Chip& third = TakeChip();
  EXPECT_NE(&third, &first);
  EXPECT_NE(&third, &second);
}

TEST_F(ObjectPoolTest, AReusedObjectKeepsItsPositionOnTheScreen) {
  Chip& chip = TakeChip();
  EXPECT_EQ(chip.object.position, (Vec3{10, 20}));
  chips.AllEndUse();
  Object& seat = NewObject(stage.SceneRoot());
  seat.position = {100, 0};
  EXPECT_EQ(&chips.GetFreeObject<Chip>(seat), &chip);
  EXPECT_EQ(chip.object.Parent(), &seat);
  EXPECT_EQ(chip.object.position, (Vec3{-90, 20}));
}

TEST_F(ObjectPoolTest, KnowsTheHighestDepthInUse) {
  Chip& first = TakeChip();
  Chip& second = TakeChip();
  first.maxDepth = 10;  // lower than minDepth
  second.maxDepth = 30;
  EXPECT_EQ(chips.GetUpperDepth(), 30);
  EXPECT_EQ(chips.GetUpperDepth(/*ignoreObject=*/&second), 10)
      << "MinDepth was returned although the first chip is in use";
  chips.AllEndUse();
  EXPECT_EQ(chips.GetUpperDepth(), minDepth) << "MinDepth was not returned although no chip is in use";
}

TEST_F(ObjectPoolTest, IgnoresObjectsThatDoNotBelongToIt) {
  Chip& single = chips.CreateObject<Chip>(table);
  chips.AllEndUse();
  EXPECT_TRUE(single.isUsed);
}

TEST_F(ObjectPoolTest, ForgetsDestroyedObjects) {
  Chip& first = TakeChip();
  Chip& second = TakeChip();
  chips.AllEndUse();
  first.object.DestroyNow();
  EXPECT_EQ(&TakeChip(), &second);
}

TEST_F(ObjectPoolTest, ClearDestroysItsObjects) {
  Ref chip = TakeChip();
  chips.Clear();
  EXPECT_FALSE(chip);
}

}  // namespace
}  // namespace plazio
