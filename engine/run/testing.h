// Test scenes: steps and checks on a running stage. Without a window they are tests, with one they are previews.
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

class StageTest : public testing::Test {  // a stage without a screen
 public:
  StageTest();
  ~StageTest() override { logSubscription_.end(); }
  void TearDown() override;  // every error that was logged and not expected fails the test
  void ExpectError(std::string part) { expectedErrors_.push_back(std::move(part)); }

 private:
  struct TemporaryFolder {  // that nothing outlives
    const std::string path = testing::TempDir() + "plazio-" + std::to_string(getpid());
    TemporaryFolder() { Remove(); }
    ~TemporaryFolder() { Remove(); }
    void Remove() const;
  } folder_;

 public:
  Storage storage{folder_.path};
  Sound sound{false};
  Web web;
  Texts texts;
  Templates templates;
  struct TestStage : Stage {
    template <class T> T& Add() {  // from its template, if it has one
      if (Templates::current->FindOrLoad(NameOf(T::Class()))) return Create<T>(SceneRoot());
      return NewObject(SceneRoot()).Add<T>();
    }
    Object& Find(std::string_view name);
    void Step(Seconds time = 1s / 60.0);
    void Advance(Seconds time);
    std::function<void()> afterFrame;  // after every frame
  } stage;

  struct Clock {
    TestStage& stage;
    void Advance(Seconds time) { stage.Advance(time); }
  } clock{stage};

 private:
  std::vector<std::string> errors_, expectedErrors_;
  Subscription logSubscription_;
};

class SceneTest : public StageTest {
 public:
  SceneTest();

  void EndScene();                     // the scene has come to its end
  Object& Show(std::string_view xml);  // a copy of what is written there, on the stage
  void Step(const char* what, const std::function<void()>& act);
  // The screen looks like this picture, which lies beside the test file, but for a part of it from 0 to 1. If it does
  // not, what it looks like and where it differs is written to pictures/ in the build folder.
  void ExpectScreenshot(const std::string& file, double maxDifference = 0.005);
  void Check(const char* what, const std::function<bool()>& holds, Seconds patience = 5s);
  // To be looked at: saved to the folder that PLAZIO_PICTURES names, if somebody asks. PLAZIO_SCENE_SIZE=2340x1080
  // shows other screens.
  void SavePicture(const std::string& name);

 private:
  std::unique_ptr<Preview> preview_ = Preview::CreateIfRequested();
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface_;
  std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer_;

 public:
  Screen screen;
  Packages packages;  // all of them
  Input input{stage, screen};
  DebugGui gui{stage, screen};
  TestFinger finger{1, [this] { stage.Step(); }}, secondFinger{2, [this] { stage.Step(); }};
};

class PlainRectangle : public Widget {  // a plain rectangle, for scenes without art
 public:
  void Draw(Painter& painter, const Matrix& at, Colour tint) override;
};

size_t CountAllocations(const std::function<void()>& act);  // how often it asks for memory; counted by the sanitizers

#define TEST_SCENE(Name)                     \
  struct Name##Scene : ::engine::SceneTest { \
    void Play();                             \
  };                                         \
  TEST_F(Name##Scene, Plays) {               \
    Play();                                  \
    EndScene();                              \
  }                                          \
  void Name##Scene::Play()

}  // namespace engine
