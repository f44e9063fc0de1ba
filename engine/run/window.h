// The window: shows the screen, hands real time and input to the stage, and rests in between.
#pragma once
#include <SDL_events.h>
#include <SDL_render.h>

#include <memory>
#include <string>
#include <vector>

#include "engine/run/frame_pacer.h"

namespace engine {

// Made first, since the screen draws with its renderer. Then come a Stage, a Screen, an Input and a Gui:
//   Window window("Plazio");
//   Stage stage;
//   Screen screen(window.Renderer());
//   Input input(stage, screen);
//   Gui panels(stage, screen);
//   window.Run();
class Window {
 public:
  explicit Window(const std::string& title, int width = 1280, int height = 720);
  ~Window();
  SDL_Renderer* Renderer() const { return renderer_.get(); }

  // Until the stage quits. Hidden, the app goes on at few frames a second. Where the system puts it to sleep, as phones
  // do, everybody hears OnPause and nothing runs until it is back.
  void Run();
  // For those who step the stage themselves: shows the screen, and rests until the next frame is due, 60 times a
  // second.
  void Show();
  void FitScreen();            // the screen takes the size of the window; while that runs, by itself
  void MoveMouse(Vec2 place);  // with the mouse; real pixels
  void SetTitle(const std::string& title) { SDL_SetWindowTitle(window_.get(), title.c_str()); }

 private:
  void Draw();
  void WaitForNextFrame();
  void BeginFrame();
  void RunSteps();
  void HandleSystemEvent(const SDL_Event& event);
  void HandleWindowEvent(const SDL_WindowEvent& event);
  Vec2 PixelsPerMouseUnit() const;  // real ones in a unit that the mouse is measured in
  void SetPaused(bool paused);

  std::unique_ptr<SDL_Window, decltype(&SDL_DestroyWindow)> window_;
  std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer_;
  FramePacer framePacer_;
  std::vector<SDL_Event> pendingInput_;  // that nobody has heard yet
  uint32_t frameBeganTicks_ = 0;         // the frame, as SDL counts time
  bool isPaused_ = false;
};

}  // namespace engine
