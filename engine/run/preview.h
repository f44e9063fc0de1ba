// Shows a test scene to a person: played at real speed in a window that stays open, or as a picture in a file.
// ./dev scene asks for it; in a test run there is none.
#pragma once
#include <memory>

#include "engine/run/window.h"

namespace engine {

class Screen;

class Preview {
 public:
  // A scene that shall end in a window is played twice. The first time nobody sees it, and its frames are counted:
  // after the last one the window is yours, while everything that the scene has made still exists.
  static std::unique_ptr<Preview> CreateIfRequested();

  SDL_Renderer* Renderer() const { return window_ ? window_->Renderer() : nullptr; }  // nothing: without a window
  void Begin(Screen& screen);
  void ShowStepName(const std::string& what);  // what happens now, and a moment to read it
  void AfterFrame();                           // after every frame
  void End();                                  // the scene has come to its end

 private:
  void RunUntilClosed();
  std::unique_ptr<Window> window_;
  std::string name_, pictureFile_;
  int frameCount_ = 0;
};

}  // namespace engine
