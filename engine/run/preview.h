// Shows a test scene to a developer: at real speed in a window that stays open, or as a picture in a file. Only
// ./dev scene uses it, not the tests.
#pragma once
#include <memory>

#include "engine/run/window.h"

namespace engine {

class Screen;

class TestScenePreview {
 public:
  // Returns null if no preview was requested. For a window, ./dev scene runs the scene twice. The first run is
  // invisible and counts the frames. After the same number of frames, the second run stops, and the developer can use
  // the window while all objects of the scene still exist.
  static std::unique_ptr<TestScenePreview> CreateIfRequested();

  SDL_Renderer* Renderer() const { return window_ ? window_->Renderer() : nullptr; }  // null without a window
  void SetScreenSize(Screen& screen);              // to the size of the preview's window or picture
  void ShowStepName(const std::string& stepName);  // in the window's title; then pauses for half a second
  // Call after every frame. Does not return after the scene's last frame: the developer can use the window, and the
  // program ends when they close it.
  void ShowFrameAndHoldLast();
  // Saves the picture if a file was requested. If there is a window and the second run had fewer frames than the first,
  // waits until the developer closes the window, and then ends the program.
  void OnSceneEnded();

 private:
  [[noreturn]] void RunUntilClosed();  // then ends the program
  std::unique_ptr<Window> window_;     // null in the invisible first run, or if the preview is a picture in a file
  std::string testName_, pictureFile_;
  int framesRun_ = 0;
};

}  // namespace engine
