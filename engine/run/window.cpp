#include "engine/run/window.h"

#include <SDL.h>

#include <cmath>

#include "engine/run/input_dispatch.h"
#include "engine/screen/input.h"
#include "engine/screen/screen.h"

namespace engine {

namespace {

double MonotonicSeconds() { return static_cast<double>(SDL_GetPerformanceCounter()) / SDL_GetPerformanceFrequency(); }

template <class T> T* ThrowIfNull(T* thing) {
  if (!thing) throw std::runtime_error(std::string("no window: ") + SDL_GetError());
  return thing;
}

SDL_Window* OpenWindow(const std::string& title, int width, int height) {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");         // fingers cause no mouse events
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");         // the mouse causes no touches
  SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // long words are not cut while they are composed
  SDL_InitSubSystem(SDL_INIT_VIDEO);
  // Without a display, SDL would choose its offscreen driver, and the app would run invisibly. That is allowed only if
  // the driver was asked for by name.
  const char* driver = SDL_GetCurrentVideoDriver();
  if (driver && std::string_view(driver) == "offscreen" && !SDL_GetHint(SDL_HINT_VIDEODRIVER)) {
    throw std::runtime_error("no window: there is no display, or it cannot be reached");
  }
  return ThrowIfNull(SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                      SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI));
}

}  // namespace

Window::Window(const std::string& title, int width, int height)
    : window_(OpenWindow(title, width, height), SDL_DestroyWindow),
      renderer_(ThrowIfNull(SDL_CreateRenderer(window_.get(), /*index=*/-1, /*flags=*/0)), SDL_DestroyRenderer) {}

Window::~Window() {
  renderer_.reset();
  window_.reset();
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::RunUntilQuit() {
  FitScreenToWindow();
  framePacer_.SkipTimeSinceLastFrame(MonotonicSeconds());
  while (!Stage::current->hasQuit) {
    DrawIfChanged();
    CollectInputUntilNextFrame();
    SendInputAndRunSteps();
  }
}

void Window::FinishFrame() {
  DrawIfChanged();
  framePacer_.NoteActivity(MonotonicSeconds());
  CollectInputUntilNextFrame();
  DispatchNextInputGroup(pendingInput_, PixelsPerMouseUnit(), frameBeganTicks_);
}

void Window::DrawIfChanged() {
  if (!framePacer_.isWindowHidden && Screen::current->DrawToBackBufferIfChanged()) {
    SDL_RenderPresent(renderer_.get());
    framePacer_.NoteActivity(MonotonicSeconds());
  }
}

void Window::CollectInputUntilNextFrame() {
  const uint32_t pumpBeganTicks = SDL_GetTicks();
  SDL_PumpEvents();
  const uint32_t pumpEndedTicks = SDL_GetTicks();
  auto waitForEvent = [this](SDL_Event& event) {
    if (isPaused_) return SDL_WaitEvent(&event);
    const double remaining = framePacer_.NextFrameTime() - MonotonicSeconds();
    return remaining > 0 ? SDL_WaitEventTimeout(&event, static_cast<int>(std::ceil(remaining * 1000)))
                         : SDL_PollEvent(&event);
  };
  for (SDL_Event event; !Stage::current->hasQuit && waitForEvent(event);) {
    if (IsTouchOrKeyEvent(event)) {
      // On most systems, SDL_PumpEvents gives its own time to input that arrived while the last frame was computed. The
      // start of that frame replaces it, because the player had not seen the frame's picture yet.
      uint32_t& timestamp = event.common.timestamp;
      if (timestamp >= pumpBeganTicks && timestamp <= pumpEndedTicks) timestamp = frameBeganTicks_;
      pendingInput_.push_back(event);
      framePacer_.NoteActivity(MonotonicSeconds());
    } else {
      HandleSystemEvent(event);
    }
  }
  BeginNextFrame();
}

void Window::BeginNextFrame() {
  frameBeganTicks_ = SDL_GetTicks();
  framePacer_.BeginFrame(MonotonicSeconds());
}

void Window::SendInputAndRunSteps() {
  const uint32_t sceneId = Stage::current->SceneRoot().Id();
  framePacer_.RunSteps(CountStepsForInput(pendingInput_),
                       [this] { DispatchNextInputGroup(pendingInput_, PixelsPerMouseUnit(), frameBeganTicks_); });
  const bool isNewScene = Stage::current->SceneRoot().Id() != sceneId;
  // The loading time does not count for the new scene's animations.
  if (isNewScene) framePacer_.SkipTimeSinceLastFrame(MonotonicSeconds());
}

void Window::HandleSystemEvent(const SDL_Event& event) {
  switch (event.type) {
    case SDL_QUIT:
    case SDL_APP_TERMINATING: return Stage::current->Quit();
    case SDL_APP_WILLENTERBACKGROUND: return SetPaused(true);
    case SDL_APP_DIDENTERFOREGROUND: return SetPaused(false);
    case SDL_RENDER_TARGETS_RESET:
    case SDL_RENDER_DEVICE_RESET: return Screen::current->painter.DiscardLostTextures();
    case SDL_WINDOWEVENT: return HandleWindowEvent(event.window);
    case SDL_MOUSEMOTION: {  // only without a pressed button, see IsTouchOrKeyEvent
      const Vec2 pixels = PixelsPerMouseUnit();
      return Input::current->Hover({event.motion.x * pixels.x, event.motion.y * pixels.y});
    }
  }
}

void Window::HandleWindowEvent(const SDL_WindowEvent& event) {
  switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: return FitScreenToWindow();
    case SDL_WINDOWEVENT_EXPOSED: return Screen::current->painter.ForceRedraw();  // the window lost its content
    case SDL_WINDOWEVENT_MINIMIZED:
    case SDL_WINDOWEVENT_HIDDEN: framePacer_.isWindowHidden = true; return;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_SHOWN: framePacer_.isWindowHidden = false; return;
    case SDL_WINDOWEVENT_FOCUS_GAINED: return Stage::current->windowFocusGained();
  }
}

Vec2 Window::PixelsPerMouseUnit() const {
  int width = 0, height = 0;
  SDL_GetWindowSize(window_.get(), &width, &height);
  const Vec2 realPixels = Screen::current->VisibleSize() * Screen::current->painter.pixelScale;
  return {realPixels.x / width, realPixels.y / height};
}

void Window::MoveSystemPointer(Vec2 realPoint) {
  Vec2 pixels = PixelsPerMouseUnit();
  SDL_WarpMouseInWindow(window_.get(), static_cast<int>(realPoint.x / pixels.x),
                        static_cast<int>(realPoint.y / pixels.y));
}

void Window::FitScreenToWindow() {
  int width = 0, height = 0;
  SDL_GetRendererOutputSize(renderer_.get(), &width, &height);
  if (width <= 0 || height <= 0) return;
  Screen::current->SetSize(width, height);
  Screen::current->painter.ForceRedraw();
}

void Window::SetPaused(bool paused) {
  isPaused_ = paused;
  if (paused) {
    while (!pendingInput_.empty() && !Stage::current->hasQuit) {  // input from just before the pause still counts
      BeginNextFrame();
      SendInputAndRunSteps();
    }
    Input::current->CancelAll();
  }
  Stage::current->SetAppInBackground(paused);
  if (paused) Stage::current->Step(0s);  // sends what OnPause started, before the phone stops the app
  framePacer_.SkipTimeSinceLastFrame(MonotonicSeconds());
}

}  // namespace engine
