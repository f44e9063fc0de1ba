#include "engine/run/testing.h"
#include "engine/widgets/label.h"

namespace plazio {

using namespace engine;

TEST_SCENE(LoginSceneIsLaidOut) {
  stage.LoadScene("LoginScene");
  stage.Step();
  stage.Each<Label>([&](Label& label) {
    if (auto* text = texts.Find(label.text, Language::Vietnamese)) label.text = *text;
  });
  for (auto* name : {"account", "guest", "facebook", "language"}) {
    int taps = 0;
    auto tapped = stage.Find(name).Get<Button>()->clicked.Add([&] { ++taps; });
    Step(name, [&] { finger.Tap(stage.Find(name)); });
    EXPECT_EQ(taps, 1) << name;
    tapped.end();
  }
  screen.Draw();
  if (auto* file = std::getenv("PICTURE")) screen.Save(file);
}

}  // namespace plazio
