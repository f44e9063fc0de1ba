#include "engine/run/testing.h"

#include <filesystem>

#include "engine/run/difference.h"
#include "engine/run/ui_driver.h"
#include "engine/services/background.h"

// From the sanitizers' allocator. Null in a build without them.
extern "C" [[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, size_t),
                                                                       void (*)(const volatile void*));

namespace engine {

StageTest::StageTest() {
  logSubscription_ = LogLinePrinted().Add([this](const LogLine& line) {
    if (line.type == LogType::Warning || line.type == LogType::Log) return;
    auto expected = std::ranges::find_if(pendingExpectedErrors_,
                                         [&](auto& part) { return line.text.find(part) != line.text.npos; });
    if (expected == pendingExpectedErrors_.end()) {
      unexpectedErrors_.push_back(line.text);
    } else {
      pendingExpectedErrors_.erase(expected);
    }
  });
}

void StageTest::TemporaryFolderCleanup::Remove() const { std::filesystem::remove_all(path); }

void StageTest::TearDown() {
  stage.SceneRoot().DestroyNow();  // errors while objects are destroyed also count
  stage.PersistentRoot().DestroyNow();
  for (auto& error : unexpectedErrors_) ADD_FAILURE() << error;
  for (auto& part : pendingExpectedErrors_) ADD_FAILURE() << "the expected error was not logged: \"" << part << "\"";
}

Object& StageTest::TestStage::Find(std::string_view name) {
  if (Object* found = Stage::Find(name)) return *found;
  throw std::runtime_error("nothing on the stage is called " + std::string(name));
}

void StageTest::TestStage::Step(Seconds time) {
  Stage::Step(time);
  if (afterFrame) afterFrame();
}

void StageTest::TestStage::RunFor(Seconds time) {
  const double end = RealTime() + time.count();
  while (RealTime() + clockTolerance < end) Step();
}

SceneTest::SceneTest()
    : dummySurface_(SDL_CreateRGBSurfaceWithFormat(0, 1, 1, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface),
      softwareRenderer_(SDL_CreateSoftwareRenderer(dummySurface_.get()), SDL_DestroyRenderer),
      screen(preview_ && preview_->Renderer() ? preview_->Renderer() : softwareRenderer_.get()) {
  packages.MountBundledPackages();
  ApplyRequestedSizeAndLanguage(screen);
  if (!preview_) return;
  preview_->SetScreenSize(screen);
  stage.afterFrame = [this] { preview_->ShowFrameAndHoldLast(); };
}

void SceneTest::KeepPreviewOpen() {
  if (preview_) preview_->OnSceneEnded();
}

void SceneTest::SaveScreenshotIfRequested(const std::string& name) {
  if (const char* folder = std::getenv("PLAZIO_PICTURES")) screen.SaveScreenshot(folder + ('/' + name + ".png"));
}

void PlainRectangle::Draw(Painter& painter, const Matrix& transform, Colour tint) {
  const float left = -size.x * pivot.x, bottom = -size.y * pivot.y;
  painter.AddQuad(transform, left, bottom, left + size.x, bottom + size.y, painter.atlas.WhiteRegion(), tint);
}

size_t CountAllocations(const std::function<void()>& action) {
  static size_t count = 0;
  static bool isCounting = __sanitizer_install_malloc_and_free_hooks &&
                           __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++count; },
                                                                     [](const volatile void*) {});
  if (!isCounting) throw std::runtime_error("only a build with sanitizers counts allocations");
  size_t before = count;
  action();
  return count - before;
}

Object& SceneTest::Show(std::string_view xml) { return CopyTree(templates.Add("Shown", xml), stage.SceneRoot()); }

void SceneTest::Step(const char* stepName, const std::function<void()>& action) {
  SCOPED_TRACE(stepName);
  if (preview_) preview_->ShowStepName(stepName);
  action();
  stage.Step();
}

Colour SceneTest::ColourAt(Vec2 designPoint) {
  // If TakeScreenshot drew a change, it would force the next redraw, and could hide a fault in Painter::DrawIfChanged.
  screen.DrawToBackBufferIfChanged();
  const Vec2 realPoint = screen.ToReal(designPoint);
  return screen.TakeScreenshot().At(static_cast<int>(realPoint.x), static_cast<int>(realPoint.y));
}

void StageTest::RunUntil(const std::function<bool()>& condition) {
  constexpr int maxFrames = 10'000;
  for (int frame = 0; frame < maxFrames && !condition(); ++frame) {
    Web::WaitUntilAnyRequestEnds(1ms);
    stage.Step(1ms);
  }
  EXPECT_TRUE(condition());
}

void SceneTest::RunUntil(const char* what, const std::function<bool()>& condition, Seconds timeout) {
  if (preview_) preview_->ShowStepName(what);
  const double end = RealTime() + timeout.count();
  while (!condition() && RealTime() < end) {
    Web::WaitUntilAnyRequestEnds(0.02s);  // a test's frames take no real time, but a server needs some to reply
    WaitForBackgroundWork();
    stage.Step();
  }
  EXPECT_TRUE(condition()) << what;
}

}  // namespace engine
