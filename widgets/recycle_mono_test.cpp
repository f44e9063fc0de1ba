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

TEST_SCENE(APoolReusesFreeObjectsBeforeItGrows) {
  ChipPool& pool = *Show(R"(
    <ChipPool>
      <chips pref="chip" MinDepth="20"/>
      <Chip name="chip" at="10 20" active="false"/>
    </ChipPool>)")
                        .Get<ChipPool>();
  auto& chips = pool.chips;
  Object& table = NewObject(stage.SceneRoot());
  Object& seat = NewObject(stage.SceneRoot());
  seat.position = {100, 0};
  Chip& single = chips.CreateObject<Chip>(table);
  Chip& first = chips.GetFreeObject<Chip>(table);
  Chip& second = chips.GetFreeObject<Chip>(table);
  EXPECT_EQ(first.object.position, (Vec3{10, 20}));
  EXPECT_NE(&first, &second);
  EXPECT_EQ(chips.GetUpperDepth(&second), 0) << "MinDepth was returned although the first chip is in use";
  first.maxDepth = 25;
  second.maxDepth = 30;
  EXPECT_EQ(chips.GetUpperDepth(), 30);
  EXPECT_EQ(chips.GetUpperDepth(&second), 25);

  chips.AllEndUse();
  EXPECT_EQ(chips.GetUpperDepth(), 20) << "MinDepth was not returned although no chip is in use";
  EXPECT_TRUE(single.isUsed) << "a chip that does not belong to the pool was ended";
  EXPECT_EQ(&chips.GetFreeObject<Chip>(seat), &first);
  EXPECT_EQ(first.object.Parent(), &seat);
  EXPECT_EQ(first.object.position, (Vec3{-90, 20})) << "the object moved on the screen when its parent changed";

  first.object.DestroyNow();
  EXPECT_EQ(&chips.GetFreeObject<Chip>(seat), &second);
  Ref third = chips.GetFreeObject<Chip>(seat);
  EXPECT_NE(third, &second);
  chips.Clear();
  EXPECT_FALSE(third);
}

}  // namespace
}  // namespace plazio
