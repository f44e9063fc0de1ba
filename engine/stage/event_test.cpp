#include "engine/stage/event.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

struct Ear : Entity {
  std::string heard;
  Event<int>* event = nullptr;
  void Hear(int n) { heard += std::to_string(n); }
  void HearOnce(int n) {
    heard += std::to_string(n);
    event->Remove(this, &Ear::HearOnce);
  }
  virtual void First(int n) { heard += "first" + std::to_string(n); }
};
struct Gadget {
  virtual ~Gadget() = default;
  virtual void Turn(int) {}
};
struct Both : Ear, Gadget {
  void Turn(int n) override { heard += "turn" + std::to_string(n); }
};

TEST(Event, AHandlerIsRemovedByItsObjectAndMethod) {
  Event<int> event;
  Both both;
  event.Add(&both, &Ear::First);
  event.Add(&both, &Gadget::Turn);
  Ear* sameOne = &both;
  EXPECT_FALSE(event.Remove(sameOne, &Ear::Hear));
  EXPECT_TRUE(event.Remove(sameOne, &Ear::First));
  event(1);
  EXPECT_EQ(both.heard, "turn1");
  Gadget* part = &both;
  EXPECT_TRUE(event.Remove(part, &Gadget::Turn));
  EXPECT_EQ(event.Count(), 0u);
}

TEST(Event, HandlersAddedDuringACallRunFromTheNextCall) {
  Event<int> event;
  Ear once, late;
  auto dead = std::make_unique<Ear>();
  once.event = &event;
  event.Add(&once, &Ear::HearOnce);
  bool added = false;
  event.Add([&](int n) {
    dead.reset();
    if (std::exchange(added, true)) return;
    event.Add(&late, &Ear::Hear);
    event(n + 1);  // called from its own handler
  });
  event.Add(dead.get(), &Ear::Hear);
  Ear first;
  event.AddFirst(&first, &Ear::Hear);
  event(1);
  EXPECT_EQ(once.heard, "1");
  EXPECT_EQ(late.heard, "2");
  EXPECT_EQ(first.heard, "12");
}

TEST(Event, AnEventCanBeDestroyedDuringItsOwnCall) {
  auto event = std::make_unique<Event<>>();
  int calls = 0;
  Subscription going = event->Add([&] { event.reset(); });
  event->Add([&] { ++calls; });
  (*event)();
  EXPECT_EQ(calls, 1);
  going.end();
}

}  // namespace
}  // namespace engine
