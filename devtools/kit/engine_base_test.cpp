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
  FrameCounter& sleeper = stage.Add<FrameCounter>();
  sleeper.object.SetActive(false);
  EngineBase::BindEngineLifeCycleFunc(sleeper);
  stage.Step();
  stage.Step();
  EXPECT_GT(sleeper.frames, 0);
  sleeper.object.DestroyNow();
  stage.Advance(1s);
  EXPECT_EQ(CountAllocations([&] { stage.Advance(0.5s); }), 0u);
}

}  // namespace
}  // namespace plazio
