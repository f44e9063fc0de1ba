// From nothing to the first picture, and to the login scene: what a player waits for. The aims are 0.3 and 0.6 seconds
// from the start of the process, which takes a few milliseconds itself.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "app/app.h"
#include "core/game_ids.h"
#include "engine/screen/screen.h"
#include "engine/stage/stage.h"

namespace plazio {
namespace {

void StartTo(benchmark::State& state, const char* scene) {
  const std::string folder = std::filesystem::temp_directory_path() / "plazio-start-bench";
  for (auto _ : state) {
    std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface{
        SDL_CreateRGBSurfaceWithFormat(0, 1, 1, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface};
    std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer{SDL_CreateSoftwareRenderer(surface.get()),
                                                                           SDL_DestroyRenderer};
    App app({.folder = folder}, renderer.get());
    do {
      app.GetStage().Step();
      app.GetScreen().Draw();
    } while (app.GetStage().SceneName() != scene);
    app.GetStage().Step();
    app.GetScreen().Draw();
    state.PauseTiming();  // the end of an app is nothing that anybody waits for
    std::filesystem::remove_all(folder);
    state.ResumeTiming();
  }
}
BENCHMARK_CAPTURE(StartTo, FirstPicture, SceneNameLoading)->Unit(benchmark::kMillisecond)->Iterations(3);
BENCHMARK_CAPTURE(StartTo, LoginScene, SceneNameLogin)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace plazio
