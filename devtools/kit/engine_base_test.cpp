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

TEST_SCENE(AnInactiveComponentCanStillGetFrames) {
  FrameCounter& counter = stage.Create<FrameCounter>();
  counter.object.SetActive(false);
  EngineBase::BindEngineLifeCycleFunc(counter);
  stage.Advance(0.1s);
  EXPECT_GT(counter.frames, 0);

  counter.object.DestroyNow();
  stage.Advance(1s);  // time to clean up after the counter
  EXPECT_EQ(CountAllocations([&] { stage.Advance(0.5s); }), 0u) << "frames without a handler must not allocate memory";
}

}  // namespace
}  // namespace plazio
