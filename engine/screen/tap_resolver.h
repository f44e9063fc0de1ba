// What the player has seen. His finger sets out some 0.25 s before it comes down, so a tap means what lay there in the
// picture that he saw then, wherever that lies now. What has come up since gets no tap, but for what he has brought
// about himself: that he knows by heart, and taps as soon as it is drawn; only not where he has just tapped, for a
// hasty finger taps twice.
#pragma once
#include "engine/screen/screen.h"
#include "engine/screen/touch.h"

namespace engine {

class TapResolver {  // places are design pixels; `came`: when the finger came down
 public:
  explicit TapResolver(Screen& screen);
  void RecordFrame();  // a frame begins: what the last one has left was on the screen
  Object* FindTouchable(Vec2 place, const Object* without = nullptr);  // the topmost one, now
  TouchTarget FindTarget(Vec2 place, double came);                     // none: for nothing that is there
  TouchTarget BeginTouch(Vec2 place, double came);                     // the same, as a finger comes down
  bool IsStillAt(const TouchTarget& aim, Vec2 place) {
    return IsStillAt(TakeSnapshot(), aim, place);
  }  // still, for whoever saw it so

  void ApplyTap(Vec2 place, double came, const std::function<void()>& act);  // what comes up by that is his doing,
  void AcceptTapsAtOnce() { acceptsTapsAtOnce_ = true; }                     // and what does in this step
  void MarkAsSeen(double on = 0) {
    seenUntil_ = std::max(seenUntil_, lastFrameAt_ + on);
  }                                           // the player watches what moves
  void Answer();                              // the same, if he may be tapping on meanwhile
  void RejectStaleTaps(const Object& where);  // all below it has to be read anew

 private:
  struct TargetSnapshot {
    double shownAt = 0;
    uint32_t actionVersion = 0;
    std::vector<TouchTarget> targets;  // the topmost one first
    const TouchTarget* TopmostAt(Vec2 real) const;
    const TouchTarget* FindSame(const TouchTarget& like) const;
    bool IsUncovered(const TouchTarget& like) const;  // and nothing lies above it
  };
  struct ExpectedTarget {  // that he has brought up
    TouchTarget target;
    double shownAt;
  };
  const TargetSnapshot& TakeSnapshot(Screen::WidgetSet moment = Screen::Present);
  const TargetSnapshot& SnapshotAt(double time) const;
  bool IsStillAt(const TargetSnapshot& now, const TouchTarget& aim, Vec2 place) const;
  void AddExpectedTargets(const TargetSnapshot& before);
  bool IsNearLastTap(Vec2 place) const;  // where he has tapped last

  Screen& screen_;
  std::vector<TargetSnapshot> snapshots_;               // those of the last moment, the newest one last
  TargetSnapshot currentSnapshot_, snapshotBeforeTap_;  // present, and as he tapped last
  std::vector<ExpectedTarget> expectedTargets_;
  Vec2 lastTapPlace_;
  double lastTapAt_ = -1, tapEffectShownAt_ = -1;  // when that finger came down, and its effect was drawn
  double lastTouchAt_ = -1;                        // when the last one did there
  double seenUntil_ = -1, lastFrameAt_ = 0;
  uint32_t actionVersion_ = 0;
  bool acceptsTapsAtOnce_ = false;
};

}  // namespace engine
