#include "engine/run/preview.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

#include "engine/screen/input.h"
#include "engine/screen/screen.h"

namespace engine {

namespace {

// Number of frames of the whole scene, counted by the invisible first run. -1 until that run is over.
int firstRunFrameCount = -1;

struct PreviewSize {               // the size of the preview's window or picture
  int width = 1280, height = 720;  // pixels; PLAZIO_SCENE_SIZE can set other values
  PreviewSize() {
    if (const char* size = std::getenv("PLAZIO_SCENE_SIZE")) std::sscanf(size, "%dx%d", &width, &height);
  }
};

}  // namespace

std::unique_ptr<TestScenePreview> TestScenePreview::CreateIfRequested() {
  const char* requested = std::getenv("PLAZIO_SCENE");  // "window", or the file that gets the picture
  if (!requested) return nullptr;
  auto preview = std::make_unique<TestScenePreview>();
  preview->testName_ = testing::UnitTest::GetInstance()->current_test_info()->test_suite_name();
  if (std::string(requested) != "window") {
    preview->pictureFile_ = requested;
  } else if (firstRunFrameCount >= 0) {  // this is the second run, which the developer sees
    preview->window_ = std::make_unique<Window>(preview->testName_, PreviewSize().width, PreviewSize().height);
  }
  return preview;
}

void TestScenePreview::SetScreenSize(Screen& screen) {
  if (window_) return window_->FitScreenToWindow();
  screen.SetSize(PreviewSize().width, PreviewSize().height);
}

void TestScenePreview::ShowStepName(const std::string& stepName) {
  if (!window_) return;
  window_->SetTitle(testName_ + ": " + stepName);
  constexpr int framesInHalfASecond = 30;
  for (int frame = 0; frame < framesInHalfASecond; ++frame) window_->FinishFrame();
}

void TestScenePreview::ShowFrameAndHoldLast() {
  ++framesRun_;
  if (!window_) return;
  if (!FingersThisFrame().empty()) window_->MoveSystemPointer(Screen::current->ToReal(FingersThisFrame()[0].position));
  window_->FinishFrame();
  if (framesRun_ == firstRunFrameCount) RunUntilClosed();
}

void TestScenePreview::OnSceneEnded() {
  if (window_) RunUntilClosed();
  firstRunFrameCount = framesRun_;
  if (pictureFile_.empty()) return;
  constexpr int framesUntilPopupIsOpen = 20;  // the scene's last step may have opened a popup
  for (int frame = 0; frame < framesUntilPopupIsOpen; ++frame) Stage::current->Step(1s / 60.);
  Screen::current->SaveScreenshot(pictureFile_);
}

void TestScenePreview::RunUntilClosed() {
  window_->SetTitle(testName_);
  window_->RunUntilQuit();
  std::_Exit(0);  // skips the scene's last checks: the developer may have changed its objects
}

}  // namespace engine
