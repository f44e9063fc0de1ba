// Base classes of tests that need a stage or a screen. Test scenes can also be shown in a window; see TestScenePreview.
#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include "engine/content/packages.h"
#include "engine/content/templates.h"
#include "engine/content/texts.h"
#include "engine/run/debug_gui.h"
#include "engine/run/preview.h"
#include "engine/run/test_finger.h"
#include "engine/screen/screen.h"
#include "engine/services/sound.h"
#include "engine/services/storage.h"
#include "engine/services/web.h"
#include "engine/stage/stage.h"
#include "engine/widgets/button.h"

namespace engine {

class StageTest : public testing::Test {  // A test with a stage, but without a screen.
 public:
  StageTest();
  // Destroys all objects. Fails the test if unexpected errors were logged, or expected ones were not.
  void TearDown() override;
  // Call before the error is logged, once for each error.
  void ExpectError(std::string partOfText) { pendingExpectedErrors_.push_back(std::move(partOfText)); }
  // Runs frames of 1 ms until the condition holds, and gives web servers time to respond. Fails after 10,000 frames.
  void RunUntil(const std::function<bool()>& condition);

 private:
  struct TemporaryFolderCleanup {  // removes the folder before and after each test
    const std::string path = testing::TempDir() + "plazio-" + std::to_string(getpid());
    TemporaryFolderCleanup() { Remove(); }
    ~TemporaryFolderCleanup() { Remove(); }
    void Remove() const;
  } folder_;

 public:
  Storage storage{folder_.path};
  Sound sound{false};  // without an audio device
  Web web;
  Texts texts;
  Templates templates;
  struct TestStage : Stage {
    // Adds a new object with this component. Uses the template with the component's name, if there is one.
    template <class T> T& Create() {
      if (Templates::current->FindOrLoad(NameOf(T::Class()))) return CreateFromTemplate<T>(SceneRoot());
      return NewObject(SceneRoot()).Add<T>();
    }
    Object& Find(std::string_view name);  // throws if there is none
    void Step(Seconds time = 1s / 60.0);  // as in Stage, but also calls `afterFrame`
    void RunFor(Seconds time);            // runs frames of 1/60 s for this time
    std::function<void()> afterFrame;
  } stage;

 private:
  std::vector<std::string> unexpectedErrors_, pendingExpectedErrors_;
  ScopedSubscription logSubscription_;
};

class SceneTest : public StageTest {  // A test with a stage and a screen.
 public:
  SceneTest();

  // TEST_SCENE calls this at the end of the test. Saves the preview's picture, or waits until the developer closes the
  // preview's window and ends the program. Does nothing without a preview.
  void KeepPreviewOpen();
  Object& Show(std::string_view xml);  // adds the objects that this XML describes
  // Runs the action and one frame. Failures and the preview show the name.
  void Step(const char* stepName, const std::function<void()>& action);
  Colour ColourAt(Vec2 designPoint);
  using StageTest::RunUntil;
  // Runs frames of 1/60 s until the condition holds, and gives servers and background threads time to reply. Fails
  // after the timeout, in which each frame counts as 1/60 s, however long it really takes. Failures and the preview
  // show `what`.
  void RunUntil(const char* what, const std::function<bool()>& condition, Seconds timeout = 5s);
  // The environment variable PLAZIO_PICTURES requests screenshots, and names the folder for them.
  void SaveScreenshotIfRequested(const std::string& name);

 private:
  std::unique_ptr<TestScenePreview> preview_ = TestScenePreview::CreateIfRequested();
  // A surface of one pixel, which a renderer without a window needs. Screenshots do not use it.
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> dummySurface_;
  std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> softwareRenderer_;

 public:
  Screen screen;      // drawn in the preview's window; without a window, only screenshots show it
  Packages packages;  // all packages are mounted
  Input input{stage, screen};
  DebugGui gui{stage, screen};
  TestFinger finger{1, [this] { stage.Step(); }}, secondFinger{2, [this] { stage.Step(); }};
};

class PlainRectangle : public Widget {  // for scenes without art
 public:
  void Draw(Painter& painter, const Matrix& transform, Colour tint) override;
};

// Returns how often the action allocates memory. Throws in a build without sanitizers.
size_t CountAllocations(const std::function<void()>& action);

// Defines a test with a SceneTest. Its body follows the macro: TEST_SCENE(AButtonCanBeClicked) { … }
#define TEST_SCENE(Name)                     \
  struct Name##Scene : ::engine::SceneTest { \
    void Play();                             \
  };                                         \
  TEST_F(Name##Scene, Plays) {               \
    Play();                                  \
    KeepPreviewOpen();                       \
  }                                          \
  void Name##Scene::Play()

}  // namespace engine
