// The window. Shows the screen, gives real time and input to the stage, and waits for the next frame.
#pragma once
#include <SDL_events.h>
#include <SDL_render.h>

#include <memory>
#include <string>
#include <vector>

#include "engine/run/frame_pacer.h"

namespace engine {

// Create the window first, because the screen needs its renderer. Then create the other objects in this order:
//   Window window("Plazio");
//   Stage stage;
//   Screen screen(window.Renderer());
//   Input input(stage, screen);
//   DebugGui gui(stage, screen);
//   window.RunUntilQuit();
class Window {
 public:
  explicit Window(const std::string& title, int width = 1280, int height = 720);
  ~Window();
  SDL_Renderer* Renderer() const { return renderer_.get(); }

  // Runs only a few frames per second while the window is hidden. When a phone puts the app into the background, all
  // components get OnPause, and nothing runs until the app is back.
  void RunUntilQuit();
  // For code that calls Stage::Step itself instead of RunUntilQuit. Draws the screen, waits until the next frame is due
  // (60 per second) and sends the input received in the meantime to the game.
  void FinishFrame();
  void FitScreenToWindow();  // also called by RunUntilQuit
  void MoveSystemPointer(Vec2 realPoint);
  void SetTitle(const std::string& title) { SDL_SetWindowTitle(window_.get(), title.c_str()); }

 private:
  void DrawIfChanged();               // does nothing if the window is hidden
  void CollectInputUntilNextFrame();  // in `pendingInput_`; also handles system events
  void BeginNextFrame();
  void SendInputAndRunSteps();  // sends the pending input to the game; a late frame has several steps
  void HandleSystemEvent(const SDL_Event& event);  // quitting, pausing, hovering, and changes of the window
  void HandleWindowEvent(const SDL_WindowEvent& event);
  Vec2 PixelsPerMouseUnit() const;  // real pixels per unit of SDL's mouse coordinates
  // Pausing first sends the pending input to the game.
  void SetPaused(bool paused);

  std::unique_ptr<SDL_Window, decltype(&SDL_DestroyWindow)> window_;
  std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer_;
  FramePacer framePacer_;
  std::vector<SDL_Event> pendingInput_;
  uint32_t frameBeganTicks_ = 0;  // milliseconds
  bool isPaused_ = false;
};

}  // namespace engine
