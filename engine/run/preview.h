// Shows a test scene to a developer: at real speed in a window that stays open, or as a picture in a file. Only
// ./dev scene uses it, not the tests.
#pragma once
#include <memory>

#include "engine/run/window.h"

namespace engine {

class Screen;

class ScenePreview {
 public:
  // Returns null if no preview was asked for. A scene that is shown in a window runs twice. The first run is invisible
  // and counts the frames. After the same number of frames, the second run stops, and the developer can use the window
  // while all objects of the scene still exist.
  static std::unique_ptr<ScenePreview> CreateIfRequested();

  SDL_Renderer* Renderer() const { return window_ ? window_->Renderer() : nullptr; }  // null without a window
  void SetScreenSize(Screen& screen);
  void ShowStepNameAndWait(const std::string& stepName);  // in the window's title; returns after half a second
  // Call it after every frame. Shows the frame in the window. After the scene's last frame, it does not return: the
  // developer can use the window, and the program ends when they close it.
  void ShowFrameAndStayOpenIfLast();
  // Call it after the scene. Saves the picture, if a file was asked for. With a window, it does not return: the program
  // ends when the developer closes the window.
  void SavePictureOrStayOpen();

 private:
  void RunUntilClosedThenExit();
  std::unique_ptr<Window> window_;
  std::string testName_, pictureFile_;
  int frameCount_ = 0;
};

}  // namespace engine
