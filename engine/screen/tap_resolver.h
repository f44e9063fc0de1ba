// Finds the object that a tap was meant for. Players decide to tap about 0.25 s before the finger comes down, so a tap
// goes to the object that they saw there at that time, even if it has moved since. An object that has appeared since
// then gets no tap, unless the player's own tap or key made it appear: players expect such an object, and may tap it as
// soon as it is drawn. Even such an object gets no tap at the place of the last tap, because hasty players tap twice.
#pragma once
#include "engine/screen/screen.h"
#include "engine/screen/touch.h"

namespace engine {

class TapResolver {  // places are design pixels; `downAt` is the real time at which the finger came down
 public:
  explicit TapResolver(Screen& screen);

  void RecordLastDrawnFrame();  // call when the next frame begins
  // Skips `ignoredTree` and its descendants.
  Object* FindTopmostTouchable(Vec2 place, const Object* ignoredTree = nullptr);
  // Returns the target that a tap was meant for. Its object is null if there was none, or if it is no longer there.
  TouchTarget FindIntendedTarget(Vec2 place, double downAt);
  // Call when a finger comes down. Returns the same as FindIntendedTarget. If the touch is one of several quick
  // taps in the same place, it also prolongs their series.
  TouchTarget RecordTouchAndFindTarget(Vec2 place, double downAt);
  // Whether a finger at this place hits the target, or would have hit it at its old position if it has moved since.
  bool IsHitNowOrBeforeMove(const TouchTarget& target, Vec2 place) {
    return IsHitNowOrBeforeMove(UpdateCurrentSnapshot(), target, place);
  }

  // Runs what a tap does, and remembers it as the last tap. The player can tap at once on targets that appear because
  // of it.
  void RunTapAndExpectNewTargets(Vec2 place, double downAt, const std::function<void()>& action);

  // Input has functions with the same names, and explains when to call them. Its AcceptTapsOnNewTargets usually calls
  // AcceptTapsIfReplyWasQuick.
  void RejectStaleTaps(const Object& changed);
  void AcceptTapsOnNewTargets() { acceptsNewTargetsThisFrame_ = true; }
  void AcceptTapsAtNewPositions(double seconds = 0) {
    newPositionsAcceptedUntil_ = std::max(newPositionsAcceptedUntil_, lastFrameShownAt_ + seconds);
  }
  // As AcceptTapsOnNewTargets, for a reply to the player's last tap. Does nothing if that tap was more than a second
  // ago: players who have waited that long look before they tap.
  void AcceptTapsIfReplyWasQuick();

 private:
  struct TargetSnapshot {  // everything that could be touched in one frame
    double shownAt = 0;
    uint32_t actionVersion = 0;
    std::vector<TouchTarget> targetsFromTop;
    const TouchTarget* TopmostAt(Vec2 realPlace) const;
    // Returns the same object in this snapshot. Null if it is not there, or if a tap on it does something else.
    const TouchTarget* FindSame(const TouchTarget& target) const;
    bool IsTouchableAtMiddle(const TouchTarget& target) const;
  };
  struct PlayerCausedTarget {  // a target that the player's own tap or key has made appear
    TouchTarget target;
    double shownAt;  // real time; infinite until the target is drawn
  };
  // Fills and returns `currentSnapshot_`. The next call overwrites it.
  const TargetSnapshot& UpdateCurrentSnapshot(Screen::WidgetSet widgets = Screen::Current);
  const TargetSnapshot& SnapshotShownAt(double time) const;
  bool IsHitNowOrBeforeMove(const TargetSnapshot& now, const TouchTarget& target, Vec2 place) const;
  // Remembers the targets that can be touched now, but could not be in `before`.
  void AddPlayerCausedTargets(const TargetSnapshot& before);
  bool IsNearLastTap(Vec2 place) const;

  Screen& screen_;
  std::vector<TargetSnapshot> recentSnapshots_;  // of about the last half second, the newest one last
  TargetSnapshot currentSnapshot_, snapshotBeforeTap_;
  std::vector<PlayerCausedTarget> playerCausedTargets_;
  Vec2 lastTapPlace_;
  double lastTapDownAt_ = -1;
  double lastTapEffectShownAt_ = -1;       // when the effect of the last tap was drawn; infinite until then
  double lastTapInSeriesAt_ = -1;          // when the last of several quick taps in one place began
  double newPositionsAcceptedUntil_ = -1;  // real time; until then, taps hit what is there at that moment
  double lastFrameShownAt_ = 0;            // real time
  uint32_t actionVersion_ = 0;             // grows with each call of RejectStaleTaps
  bool acceptsNewTargetsThisFrame_ = false;
};

}  // namespace engine
