#include "devtools/kit/engine_base.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

class FrameCounter : public Component {
 public:
  void OnFrame() override { ++frames; }
  int frames = 0;
  FIELDS(FrameCounter, Component)
};
COMPONENT(FrameCounter)

TEST_SCENE(ABoundComponentGetsFramesUntilItIsDestroyed) {
  FrameCounter& counter = stage.Create<FrameCounter>();
  counter.object.SetActive(false);
  EngineBase::BindEngineLifeCycleFunc(counter);
  stage.Advance(0.1s);
  EXPECT_GT(counter.frames, 0) << "an inactive component got no frames";

  counter.object.DestroyNow();
  stage.Advance(1s);  // The first frames after the destruction may allocate memory.
  EXPECT_EQ(CountAllocations([&] { stage.Advance(0.5s); }), 0u)
      << "the handler of the destroyed counter allocated memory in each frame";
}

}  // namespace
}  // namespace plazio
