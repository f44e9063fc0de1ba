// Base classes of tests that need a stage or a screen. Test scenes can also be shown in a window; see Preview.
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
  ~StageTest() override { logSubscription_.end(); }
  void TearDown() override;  // fails the test if unexpected errors were logged, or expected ones were not
  void ExpectError(std::string part) { pendingExpectedErrors_.push_back(std::move(part)); }  // part of the error's text

 private:
  struct TemporaryFolder {  // empty at the start of each test, removed after it
    const std::string path = testing::TempDir() + "plazio-" + std::to_string(getpid());
    TemporaryFolder() { Remove(); }
    ~TemporaryFolder() { Remove(); }
    void Remove() const;
  } folder_;

 public:
  Storage storage{folder_.path};
  Sound sound{false};  // without an audio device
  Web web;
  Texts texts;
  Templates templates;
  struct TestStage : Stage {
    template <class T> T& Add() {  // Creates the component from its template, if there is one.
      if (Templates::current->FindOrLoad(NameOf(T::Class()))) return CreateFromTemplate<T>(SceneRoot());
      return NewObject(SceneRoot()).Add<T>();
    }
    Object& Find(std::string_view name);
    void Step(Seconds time = 1s / 60.0);  // runs one frame
    void Advance(Seconds time);           // runs frames of 1/60 s until this time has passed
    std::function<void()> afterFrame;
  } stage;

 private:
  std::vector<std::string> unexpectedErrors_, pendingExpectedErrors_;
  Subscription logSubscription_;
};

class SceneTest : public StageTest {
 public:
  SceneTest();

  void EndPreview();                   // TEST_SCENE calls this after Play. Does nothing without a preview.
  Object& Show(std::string_view xml);  // Adds the objects that this XML describes to the stage.
  // Runs the action and one frame. Failures and the preview show `what`, a description of the step.
  void Step(const char* what, const std::function<void()>& action);
  // Compares the screen with a picture, which is in the folder of the test file. Fails if more than `maxDifference` of
  // the screen differs; 0.005 is half a percent. After a failure, the screen and the differences are in pictures/ in
  // the build folder.
  void ExpectScreenshot(const std::string& file, double maxDifference = 0.005);
  // Runs frames until the condition holds. Fails if it does not hold within this time.
  void ExpectSoon(const char* what, const std::function<bool()>& condition, Seconds timeout = 5s);
  // Saves the screen to the folder that PLAZIO_PICTURES names, if it is set. PLAZIO_SCENE_SIZE=2340x1080 sets another
  // screen size.
  void SaveScreenshot(const std::string& name);

 private:
  std::unique_ptr<Preview> preview_ = Preview::CreateIfRequested();
  // A surface of one pixel, which a renderer without a window needs. Screenshots do not use it.
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> dummySurface_;
  std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer_;

 public:
  Screen screen;
  Packages packages;  // all packages are mounted
  Input input{stage, screen};
  DebugGui gui{stage, screen};
  TestFinger finger{1, [this] { stage.Step(); }}, secondFinger{2, [this] { stage.Step(); }};
};

class PlainRectangle : public Widget {  // for scenes without art
 public:
  void Draw(Painter& painter, const Matrix& transform, Colour tint) override;
};

// Returns how often the action allocates memory. Needs a build with sanitizers.
size_t CountAllocations(const std::function<void()>& action);

#define TEST_SCENE(Name)                     \
  struct Name##Scene : ::engine::SceneTest { \
    void Play();                             \
  };                                         \
  TEST_F(Name##Scene, Plays) {               \
    Play();                                  \
    EndPreview();                            \
  }                                          \
  void Name##Scene::Play()

}  // namespace engine
