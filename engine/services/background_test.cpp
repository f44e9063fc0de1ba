#include "engine/services/background.h"

#include <thread>

#include "engine/run/testing.h"

namespace engine {
namespace {

struct BackgroundUser : Component {
  std::vector<std::string> results;
  Routine Work(std::string what) {
    auto work = [what, frameThread = std::this_thread::get_id()] {
      if (what.empty()) throw std::runtime_error("no text");
      return frameThread == std::this_thread::get_id() ? "on the thread of the frames" : what + what;
    };
    results.push_back(co_await Background(work));
  }
};

TEST_F(StageTest, BackgroundResultsArriveInTheOrderOfTheirStart) {
  auto& component = NewObject(stage.SceneRoot()).Add<BackgroundUser>();
  for (auto what : {"a", "", "b"}) component.Start(component.Work(what));
  ExpectError("no text");
  EXPECT_TRUE(component.results.empty());
  WaitForBackgroundWork();
  stage.Step();
  EXPECT_EQ(component.results, (std::vector<std::string>{"aa", "bb"}));

  component.Start(component.Work("c"));
  component.object.DestroyNow();  // the result is discarded
  WaitForBackgroundWork();
  stage.Step();
}

}  // namespace
}  // namespace engine
