// Measures a frame up to the list of quads, without drawing them. A phone's core can be ten times slower than a
// developer's machine. Times are only reported. A benchmark prints an error instead of its time if there are too many
// allocations or batches, or if the engine draws although nothing changed. The program still exits with 0.
#include <benchmark/benchmark.h>

#include "bench/allocations.h"
#include "engine/content/packages.h"
#include "engine/engine.h"

namespace plazio {
namespace {

constexpr std::string_view cardTemplate = R"(
<Sprite picture="card-front">
  <Sprite name="rank" at="-36 53" picture="num-7" colour="c22e1f"/>
  <Sprite name="suit" at="-36 13" picture="suit-heart-s"/>
  <Sprite name="big" at="19 -40" picture="suit-heart-l"/>
</Sprite>)";

struct Table {  // 52 cards of four sprites each and 80 labels
  Table() {
    packages.MountBundledPackages();
    templates.Add("BenchCard", cardTemplate);
    for (int i = 0; i < 52; ++i) {
      cards.push_back(&CopyTree(templates.Get("BenchCard"), stage.SceneRoot()));
      cards.back()->position = {i * 20.f - 520, 0};
    }
    for (int i = 0; i < 80; ++i) {
      Object& object = NewObject(stage.SceneRoot());
      object.position = {i % 8 * 150.f - 560, i / 8 * 60.f - 300};
      labels.push_back(&object.Add<Label>());
    }
    ChangeLabels();
  }
  void StartCardTweens() {  // The tweens last longer than the benchmark.
    for (Object* card : cards) {
      Sprite& face = *card->Get<Sprite>();
      face.MoveTo({card->position.x, 300}, 1e9s).With(Linear);
      face.RotateTo({0, 0, 3e9f}, 1e9s).With(Linear);  // 3 degrees per second
    }
  }
  void ChangeLabels() {
    char text[24];
    for (Label* label : labels) {
      ++lastNumber;
      std::snprintf(text, sizeof text, "Gold %d", 1000000 + lastNumber);
      label->text = text;
    }
  }
  bool RunFrameAndCheckForRedraw() {
    stage.Step();
    return screen.DrawToBackBufferIfChanged();
  }

  // The renderer has no window, so the painter draws nothing.
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface{
      SDL_CreateRGBSurfaceWithFormat(0, 64, 64, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface};
  std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer{SDL_CreateSoftwareRenderer(surface.get()),
                                                                         SDL_DestroyRenderer};
  Templates templates;
  Stage stage;
  Screen screen{renderer.get()};
  Packages packages;
  std::vector<Object*> cards;
  std::vector<Label*> labels;
  int lastNumber = 0;
};

void FailUnless(benchmark::State& state, bool condition, const char* error) {
  if (!condition) state.SkipWithError(error);
}

// All cards move and all labels change in each frame. The target is 100 µs per frame.
void MovingTable(benchmark::State& state) {
  Table table;
  table.StartCardTweens();
  for (int i = 0; i < 200; ++i) {  // The first frames allocate buffers.
    table.ChangeLabels();
    table.RunFrameAndCheckForRedraw();
  }
  size_t maxAllocations = 0;
  for (auto _ : state) {
    const size_t allocationsBefore = allocations;
    table.ChangeLabels();
    table.RunFrameAndCheckForRedraw();
    maxAllocations = std::max(maxAllocations, allocations - allocationsBefore);
  }
  state.counters["allocations"] = double(maxAllocations);
  state.counters["quads"] = double(table.screen.painter.QuadCount());
  state.counters["batches"] = double(table.screen.painter.batches.size());
  state.counters["pages"] = double(table.screen.painter.atlas.PageCount());
  FailUnless(state, maxAllocations == 0, "a moving table allocates");
  FailUnless(state, table.screen.painter.batches.size() <= 2, "a table is more than two batches");
}
BENCHMARK(MovingTable)->Unit(benchmark::kMicrosecond);

// The target is 50 µs per frame.
void IdleTable(benchmark::State& state) {
  Table table;
  for (int i = 0; i < 9; ++i) table.RunFrameAndCheckForRedraw();  // until nothing changes any more
  size_t maxAllocations = 0;
  bool mustRedraw = false;
  for (auto _ : state) {
    const size_t allocationsBefore = allocations;
    mustRedraw |= table.RunFrameAndCheckForRedraw();
    maxAllocations = std::max(maxAllocations, allocations - allocationsBefore);
  }
  FailUnless(state, maxAllocations == 0, "an idle table allocates");
  FailUnless(state, !mustRedraw, "an idle table is drawn");
}
BENCHMARK(IdleTable)->Unit(benchmark::kMicrosecond);

// Copies 52 cards from their template and destroys them. The target is 300 µs.
void CardCopies(benchmark::State& state) {
  Table table;
  for (auto _ : state) {
    Object& holder = NewObject(table.stage.SceneRoot());
    for (int i = 0; i < 52; ++i) CopyTree(table.templates.Get("BenchCard"), holder);
    holder.DestroyNow();
    table.stage.Step();
  }
}
BENCHMARK(CardCopies)->Unit(benchmark::kMicrosecond);

// Creates the table and runs its first frame. The target is 200 ms.
void TableStart(benchmark::State& state) {
  for (auto _ : state) Table().RunFrameAndCheckForRedraw();
}
BENCHMARK(TableStart)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace plazio
