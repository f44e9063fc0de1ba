#include "engine/services/background.h"

#include <thread>

#include "engine/run/testing.h"

namespace engine {
namespace {

struct Thinker : Component {
  std::vector<std::string> thoughts;
  Routine Think(std::string what) {
    auto think = [what, frames = std::this_thread::get_id()] {
      if (what.empty()) throw std::runtime_error("nothing to think of");
      return frames == std::this_thread::get_id() ? "in the frame" : what + what;
    };
    thoughts.push_back(co_await Background(think));
  }
};

TEST_F(StageTest, BackgroundResultsArriveInTheOrderOfTheirStart) {
  auto& thinker = NewObject(stage.SceneRoot()).Add<Thinker>();
  for (auto what : {"a", "", "b"}) thinker.Start(thinker.Think(what));
  ExpectError("nothing to think of");
  EXPECT_TRUE(thinker.thoughts.empty());
  WaitForBackgroundWork();
  stage.Step();
  EXPECT_EQ(thinker.thoughts, (std::vector<std::string>{"aa", "bb"}));

  thinker.Start(thinker.Think("c"));
  thinker.object.DestroyNow();  // the result is discarded
  WaitForBackgroundWork();
  stage.Step();
}

}  // namespace
}  // namespace engine
