// Frames allocate no memory while nothing changes or objects only move, which keeps a phone cool.
#include "engine/content/fields.h"
#include "engine/run/testing.h"

namespace engine {
namespace {

class AllocationFreeComponent : public Component {
 public:
  void OnActive() override { Start(KeepWaiting()); }
  void OnFrame() override { ++frames; }
  void OnTimer() { ++timerCalls; }
  Routine KeepWaiting() {  // alternately waits for a time and for a condition
    while (true) {
      co_await 0.05s;
      co_await Until([this] { return frames % 2 == 0; });
    }
  }
  int frames = 0, timerCalls = 0;
};

TEST_SCENE(FramesAllocateNoMemory) {
  std::vector<AllocationFreeComponent*> components;
  for (int i = 0; i < 50; ++i) {
    Object& object = NewObject(NewObject(stage.SceneRoot()).Add<Panel>().object);
    object.position = {i * 20.f - 500, 0};
    object.Add<PlainRectangle>().size = {40, 40};
    object.Add<Button>();
    components.push_back(&object.Add<AllocationFreeComponent>());
    components.back()->CallEvery(0.03s, &AllocationFreeComponent::OnTimer);
  }
  auto runFrames = [&] {
    for (int i = 0; i < 20; ++i) {
      stage.Step();
      screen.DrawToBackBufferIfChanged();
    }
  };
  runFrames();                                                       // lists grow to their final size
  EXPECT_EQ(CountAllocations([] { std::make_unique<int>(); }), 1u);  // allocations are really counted
  EXPECT_EQ(CountAllocations(runFrames), 0u);
  EXPECT_GT(components[0]->timerCalls, 10);          // the components were running
  EXPECT_FALSE(screen.DrawToBackBufferIfChanged());  // nothing on the screen changed

  for (AllocationFreeComponent* component : components) component->MoveTo({0, 300}, 1s).Loop();
  runFrames();
  runFrames();  // allocates the snapshots of recent frames, which taps are checked against
  EXPECT_EQ(CountAllocations(runFrames), 0u);
}

}  // namespace
}  // namespace engine
