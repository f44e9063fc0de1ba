#include "engine/stage/event.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

struct Listener : Entity {
  std::string calls;
  Event<int>* event = nullptr;
  void Record(int n) { calls += std::to_string(n) + ' '; }
  void RecordOnce(int n) {
    calls += std::to_string(n) + ' ';
    event->Remove(this, &Listener::RecordOnce);
  }
  virtual void RecordInFirstBase(int n) { calls += "first" + std::to_string(n) + ' '; }
};
// RecordInFirstBase and RecordInSecondBase have the same index in the virtual tables of their classes, so their method
// pointers consist of the same bytes. Only the class tells them apart.
struct SecondBase {
  virtual ~SecondBase() = default;
  virtual void RecordInSecondBase(int) {}
};
struct TwoBases : Listener, SecondBase {
  void RecordInSecondBase(int n) override { calls += "second" + std::to_string(n) + ' '; }
};

TEST(Event, AHandlerIsRemovedByItsObjectAndMethod) {
  Event<int> event;
  TwoBases both;
  event.Add(&both, &Listener::RecordInFirstBase);
  event.Add(&both, &SecondBase::RecordInSecondBase);
  Listener* asListener = &both;
  EXPECT_FALSE(event.Remove(asListener, &Listener::Record));
  EXPECT_TRUE(event.Remove(asListener, &Listener::RecordInFirstBase));
  event(1);
  EXPECT_EQ(both.calls, "second1 ");
  SecondBase* asSecondBase = &both;
  EXPECT_TRUE(event.Remove(asSecondBase, &SecondBase::RecordInSecondBase));
  EXPECT_EQ(event.Count(), 0u);
}

TEST(Event, ChangesDuringACallApplyToTheNextOne) {
  Event<int> event;
  Listener once, late;
  once.event = &event;
  event.Add(&once, &Listener::RecordOnce);
  event.Add([&](int n) {
    if (n != 1) return;
    event.Add(&late, &Listener::Record);
    event(2);  // called from its own handler
  });
  event(1);
  EXPECT_EQ(once.calls, "1 ");
  EXPECT_EQ(late.calls, "2 ");
}

TEST(Event, ADestroyedListenerIsSkipped) {
  Event<int> event;
  auto destroyedDuringCall = std::make_unique<Listener>();
  event.Add([&](int) { destroyedDuringCall.reset(); });
  event.Add(destroyedDuringCall.get(), &Listener::Record);  // the sanitizers notice if it is called
  Listener last;
  event.Add(&last, &Listener::Record);
  event(1);
  EXPECT_EQ(last.calls, "1 ");
}

TEST(Event, AddFirstPutsAHandlerBeforeTheOthers) {
  Event<int> event;
  Listener listener;
  event.Add(&listener, &Listener::Record);
  event.AddFirst(&listener, &Listener::RecordInFirstBase);
  event(1);
  EXPECT_EQ(listener.calls, "first1 1 ");
}

TEST(Event, AnEventCanBeDestroyedDuringItsOwnCall) {
  auto event = std::make_unique<Event<>>();
  int calls = 0;
  Subscription subscription = event->Add([&] { event.reset(); });
  event->Add([&] { ++calls; });
  (*event)();
  EXPECT_EQ(calls, 1);
  subscription.end();  // does nothing, because the event no longer exists
}

}  // namespace
}  // namespace engine
