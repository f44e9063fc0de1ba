// Measures how long the app takes to reach the loading scene and the login scene. The targets are 350 and 460 ms of the
// main thread's processor time, including loading the libraries and opening the window. Without a display, no window
// opens.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "app/app.h"
#include "bench/frames.h"
#include "core/game_ids.h"
#include "engine/run/window.h"
#include "engine/screen/screen.h"
#include "engine/stage/stage.h"

namespace plazio {
namespace {

// The results are the counters. They measure from the start of the program, not of this function.
void AppStart(benchmark::State& state) {
  const std::string folder = std::filesystem::temp_directory_path() / "plazio-start-bench";
  std::filesystem::remove_all(folder);  // left by an aborted run
  std::optional<Window> window;
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface(nullptr, SDL_FreeSurface);
  std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer(nullptr, SDL_DestroyRenderer);
  if (std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY")) {
    window.emplace("Plazio");
  } else {
    surface.reset(SDL_CreateRGBSurfaceWithFormat(0, 1, 1, 32, SDL_PIXELFORMAT_RGBA32));
    renderer.reset(SDL_CreateSoftwareRenderer(surface.get()));
  }
  for (auto _ : state) {
    App app({.dataFolder = folder}, window ? window->Renderer() : renderer.get());
    auto runUntilScene = [&](const char* scene) {
      do {
        app.GetStage().Step();
        app.GetScreen().DrawToBackBufferIfChanged();
        SDL_RenderPresent(app.GetScreen().painter.renderer);
      } while (app.GetStage().SceneName() != scene);
    };
    runUntilScene(SceneNameLoading);
    state.counters["loading_ms"] = ThreadSeconds() * 1000;
    runUntilScene(SceneNameLogin);
    state.counters["login_ms"] = ThreadSeconds() * 1000;
  }
  std::filesystem::remove_all(folder);
}
BENCHMARK(AppStart)->Unit(benchmark::kMillisecond)->Iterations(1);  // later starts would be faster

}  // namespace
}  // namespace plazio
