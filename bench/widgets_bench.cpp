// Measures a list of 10,000 rooms while it scrolls, is idle, or has its rows refilled. A frame of the scrolling list
// should take 0.1 ms without drawing, and allocate nothing.
#include "bench/allocations.h"
#include "bench/frames.h"
#include "widgets/infinite_list.h"

namespace plazio {

class BenchRow : public InfiniteItem<int> {
 public:
  void Set(const int& number) override {
    number_->text = std::to_string(number);
    stake_->text = std::to_string(1000 + number % 9 * 500);
    for (size_t i = 0; i < seats_.size(); ++i) {
      seats_[i]->picture = static_cast<int>(i) < number % 5 ? "avatar-woman" : "seat-empty";
    }
  }

 private:
  Ref<Label> number_, stake_;
  std::vector<Ref<Sprite>> seats_;
  FIELDS(BenchRow, InfiniteItem<int>, number_, stake_, seats_)
};
COMPONENT(BenchRow)

namespace {

struct RoomListScene : BenchScene {
  RoomListScene() {
    templates.Add("RoomRow", R"(
      <Sprite.BenchRow tag="listItem" picture="row" size="856 76">
        <Label name="number" at="-408 0" pivot="0 0.5" font="head"/>
        <Sprite picture="coin" at="-270 0" scale="0.6"/>
        <Label name="stake" at="-246 0" pivot="0 0.5" font="num"/>
        <Rows name="seats" flow="Right" spacing="12" at="20 0">
          <Sprite size="54 54"/> <Sprite size="54 54"/> <Sprite size="54 54"/> <Sprite size="54 54"/>
        </Rows>
        <Sprite.Button picture="btn-secondary" size="118 66" at="355 0"> <Label at="0 3" text="Vào"/> </Sprite.Button>
      </Sprite.BenchRow>)");
    Object& view = CopyTree(templates.Add("Rooms", R"(
      <Panel.Scroll.InfiniteListPopulator size="856 410" clip="true" itemPrefab="RoomRow" cellHeight="83"
                                          enableLog="false">
        <Widget name="content"/>
      </Panel.Scroll.InfiniteListPopulator>)"),
                            stage.SceneRoot());
    list = view.Get<InfiniteListPopulator>();
    scroll = view.Get<Scroll>();
    for (int i = 0; i < 10'000; ++i) numbers.push_back(i);
    list->InitTableView(numbers);
    for (int i = 0; i < 100; ++i) RunFrame();  // until the list is at rest
  }
  // Calls `makeChange` before each frame. Its time and allocations also count.
  void Measure(benchmark::State& state, const std::function<void()>& makeChange) {
    size_t totalAllocations = 0;
    for (auto _ : state) {
      const size_t allocationsBefore = allocations;
      makeChange();
      RunFrame();
      totalAllocations += allocations - allocationsBefore;
    }
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(totalAllocations), benchmark::Counter::kAvgIterations);
  }

  std::vector<int> numbers;
  Ref<InfiniteListPopulator> list;
  Ref<Scroll> scroll;
};

// The list keeps scrolling to its end and back.
void FlickedList(benchmark::State& state) {
  RoomListScene rooms;
  constexpr float flickSpeed = 6000;  // design pixels per second
  float speed = flickSpeed;
  rooms.Measure(state, [&] {
    if (rooms.scroll->NormalizedPosition() > 0.9f) speed = -flickSpeed;
    if (rooms.scroll->NormalizedPosition() < 0.1f) speed = flickSpeed;
    rooms.scroll->speedTowardsEnd = speed;
  });
}
BENCHMARK(FlickedList)->Unit(benchmark::kMicrosecond);

void IdleList(benchmark::State& state) {
  RoomListScene rooms;
  rooms.Measure(state, [] {});
}
BENCHMARK(IdleList)->Unit(benchmark::kMicrosecond);

// Refills all rows in each frame, as after choosing a filter.
void RefilledList(benchmark::State& state) {
  RoomListScene rooms;
  rooms.Measure(state, [&] { rooms.list->InitTableView(rooms.numbers); });
}
BENCHMARK(RefilledList)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace plazio
