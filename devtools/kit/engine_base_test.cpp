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

TEST_SCENE(AnInactiveBoundComponentGetsFrames) {
  FrameCounter& counter = stage.Create<FrameCounter>();
  counter.object.SetActive(false);
  EngineBase::BindEngineLifeCycleFunc(counter);
  stage.RunFor(0.1s);
  EXPECT_GT(counter.frames, 0);
}

TEST_SCENE(FramesAllocateNoMemoryForADestroyedBoundComponent) {
  FrameCounter& counter = stage.Create<FrameCounter>();
  EngineBase::BindEngineLifeCycleFunc(counter);
  stage.RunFor(0.1s);
  counter.object.DestroyNow();
  stage.RunFor(1s);  // The first frames after the destruction may allocate memory.
  EXPECT_EQ(CountAllocations([&] { stage.RunFor(0.5s); }), 0u);
}

}  // namespace
}  // namespace plazio
