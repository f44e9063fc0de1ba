#include "engine/services/background.h"

#include <thread>

#include "engine/run/testing.h"

namespace engine {
namespace {

struct TextDoubler : Component {
  std::vector<std::string> results;
  Routine DoubleInBackground(std::string text) {  // "a" becomes "aa"; an empty string is an error
    auto work = [text, mainThread = std::this_thread::get_id()] {
      if (text.empty()) throw std::runtime_error("no text");
      const bool isInBackground = std::this_thread::get_id() != mainThread;
      return isInBackground ? text + text : "on the main thread";
    };
    results.push_back(co_await Background(work));
  }
};

TEST_F(StageTest, BackgroundWorkReturnsItsResultOrThrowsItsError) {
  auto& doubler = NewObject(stage.SceneRoot()).Add<TextDoubler>();
  for (auto text : {"a", "", "b"}) doubler.Start(doubler.DoubleInBackground(text));
  ExpectError("no text");  // does not stop the other routines
  EXPECT_TRUE(doubler.results.empty());
  WaitForBackgroundWork();
  stage.Step();
  EXPECT_EQ(doubler.results, (std::vector<std::string>{"aa", "bb"}));
}

TEST_F(StageTest, BackgroundWorkCanOutliveItsComponent) {
  auto& doubler = NewObject(stage.SceneRoot()).Add<TextDoubler>();
  doubler.Start(doubler.DoubleInBackground("c"));
  // The work ends later and its result is discarded. The sanitizers notice if the destroyed component still gets it.
  doubler.object.DestroyNow();
  WaitForBackgroundWork();
  stage.Step();
}

}  // namespace
}  // namespace engine
