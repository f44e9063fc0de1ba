// Finds the object that a tap was meant for. Players decide to tap about 0.25 s before the finger comes down, so a tap
// goes to the object that they saw there at that time, even if it has moved since. An object that has appeared since
// then gets no tap, unless the player's own tap or key made it appear: players expect such an object, and may tap it as
// soon as it is drawn. Even such an object gets no tap at the place of the last tap, because hasty players tap twice.
#pragma once
#include "engine/screen/screen.h"
#include "engine/screen/touch.h"

namespace engine {

class TapResolver {  // places are design pixels; `came` is the real time at which the finger came down
 public:
  explicit TapResolver(Screen& screen);

  void RecordFrame();  // call when a frame begins: saves what the last one has shown
  // Returns the topmost object that can be touched now, ignoring `without` and its descendants.
  Object* FindTouchable(Vec2 place, const Object* without = nullptr);
  // Returns the target that a tap was meant for. Its object is null if there was none, or if it is no longer there.
  TouchTarget FindIntendedTarget(Vec2 place, double came);
  // The same when a finger comes down. Also remembers the touch, to recognise a series of quick taps.
  TouchTarget BeginTouch(Vec2 place, double came);
  // Whether a finger at this place still hits the target, also after the target has moved.
  bool IsStillHit(const TouchTarget& aim, Vec2 place) { return IsStillHit(TakeSnapshot(), aim, place); }

  // Runs what a tap does. The player can tap at once on objects that appear because of it.
  void ApplyTap(Vec2 place, double came, const std::function<void()>& act);
  // Lets the player tap at once on objects that appear in this step.
  void AcceptTapsOnNewTargets() { acceptsNewTargets_ = true; }
  // Treats what is on the screen as seen by the player, now and for `on` seconds more, because they watch it moving.
  void AcceptTapsAtNewPositions(double on = 0) {
    newPositionsAcceptedUntil_ = std::max(newPositionsAcceptedUntil_, lastFrameAt_ + on);
  }
  // As AcceptTapsAtOnce, for a reply to the player's last tap. Does nothing if that tap was more than a second ago:
  // players who have waited that long look before they tap.
  void AcceptTapsAfterQuickReply();
  // Ignores taps that were aimed at this object or its descendants before now.
  void RejectStaleTaps(const Object& where);

 private:
  struct TargetSnapshot {  // everything that could be touched in one frame
    double shownAt = 0;
    uint32_t actionVersion = 0;
    std::vector<TouchTarget> targets;  // the topmost one first
    const TouchTarget* TopmostAt(Vec2 real) const;
    const TouchTarget* FindSame(const TouchTarget& like) const;  // the same object, if a tap on it still does the same
    bool IsUncovered(const TouchTarget& like) const;             // it is there, and nothing covers its middle
  };
  struct ExpectedTarget {  // has appeared by the player's own tap or key
    TouchTarget target;
    double shownAt;  // infinite until it is drawn
  };
  const TargetSnapshot& TakeSnapshot(Screen::WidgetSet moment = Screen::Current);
  const TargetSnapshot& SnapshotAt(double time) const;
  bool IsStillHit(const TargetSnapshot& now, const TouchTarget& aim, Vec2 place) const;
  void AddExpectedTargets(const TargetSnapshot& before);
  bool IsNearLastTap(Vec2 place) const;

  Screen& screen_;
  std::vector<TargetSnapshot> snapshots_;               // of about the last half second, the newest one last
  TargetSnapshot currentSnapshot_, snapshotBeforeTap_;  // of the present, and just before the last tap
  std::vector<ExpectedTarget> expectedTargets_;
  Vec2 lastTapPlace_;
  double lastTapAt_ = -1, tapEffectShownAt_ = -1;  // when its finger came down, and when its effect was drawn
  double lastTapInSeriesAt_ = -1;                  // when a finger last came down near the last tap
  double newPositionsAcceptedUntil_ = -1, lastFrameAt_ = 0;
  uint32_t actionVersion_ = 0;
  bool acceptsNewTargets_ = false;
};

}  // namespace engine
