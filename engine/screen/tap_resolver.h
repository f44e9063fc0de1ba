// Finds the object that a tap was meant for. Players decide to tap about 0.25 s before the finger comes down, so a tap
// goes to the object that they saw there at that time, even if it moved afterwards. An object that appeared afterwards
// gets no tap, unless the player's own tap or key made it appear. Players expect such an object and may tap it as soon
// as it is drawn, but not at the position of the last tap, because hasty players tap twice.
#pragma once
#include "engine/screen/screen.h"
#include "engine/screen/touch.h"

namespace engine {

class TapResolver {  // in its functions, `downAt` is the real time at which the finger came down
 public:
  explicit TapResolver(Screen& screen);

  void RecordLastDrawnFrame();  // call when the next frame begins
  // Skips `ignoredTree` and its descendants.
  Object* FindTopmostTouchable(Vec2 designPoint, const Object* ignoredTree = nullptr);
  // Returns the target that a tap was meant for. Its object is null if the tap hits nothing or must be ignored.
  TouchTarget FindIntendedTarget(Vec2 designPoint, double downAt);
  // Call when a finger comes down. Returns the same as FindIntendedTarget, and remembers the touch if it is one of
  // several quick taps at the same position.
  TouchTarget HandleTouchDown(Vec2 designPoint, double downAt);
  // Whether a finger at this point hits the target, or would have hit it before the target moved.
  bool IsHitEvenIfMoved(const TouchTarget& target, Vec2 designPoint) {
    return IsHitEvenIfMoved(TakeSnapshot(), target, designPoint);
  }

  // Runs the action of a tap, or of the end of a drag, and remembers it as the last tap. The player can immediately tap
  // targets that the action makes appear.
  void RunTap(Vec2 designPoint, double downAt, const std::function<void()>& action);

  // See the functions of the same names in Input.
  void RejectStaleTaps(const Object& changed);
  void AcceptTapsAtNewPositions(double forSeconds = 0) {
    acceptsTapsAtNewPositionsUntil_ = std::max(acceptsTapsAtNewPositionsUntil_, lastFrameShownAt_ + forSeconds);
  }
  // Call when the player's own tap or key makes targets appear in this frame.
  void AcceptTapsOnNewTargets() { acceptsTapsOnNewTargets_ = true; }
  bool HasRecentTap() const;  // whether the player's last tap was less than a second ago

 private:
  struct FrameTargets {                // a snapshot of what could be touched in one frame
    double frameShownAt = 0;           // real time
    uint32_t newestActionVersion = 0;  // `lastActionVersion_` at that time
    std::vector<TouchTarget> targetsFromTop;
    const TouchTarget* TopmostAt(Vec2 realPoint) const;
    // Returns the same object in this snapshot, or null if it is missing or a tap on it does something else.
    const TouchTarget* FindSameObjectAndAction(const TouchTarget& target) const;
    bool IsTouchableAtCentre(const TouchTarget& target) const;
  };
  struct ImmediatelyTappableTarget {  // a target that appeared because of the player's own tap or key
    TouchTarget target;
    double shownAt;  // real time; infinite until the target is drawn
  };
  // Fills and returns `snapshotBuffer_`. The next call overwrites it.
  const FrameTargets& TakeSnapshot();
  void BeginSnapshot();
  // Adds the touchable objects that have this as their main widget.
  void AddToSnapshotBuffer(const Screen::VisibleWidget& visible);
  const FrameTargets& SnapshotShownAt(double time) const;
  bool IsHitEvenIfMoved(const FrameTargets& now, const TouchTarget& target, Vec2 designPoint) const;
  // Remembers the targets that can be touched now, but could not be in `before`.
  void AddImmediatelyTappableTargets(const FrameTargets& before);
  bool IsNearLastTap(Vec2 designPoint) const;

  Screen& screen_;
  std::vector<FrameTargets> recentSnapshots_;  // cover about the last half second, the newest one last
  FrameTargets snapshotBuffer_, snapshotBeforeTap_;
  std::vector<ImmediatelyTappableTarget> immediatelyTappableTargets_;
  Vec2 lastTapPosition_;
  // Real times. -1 is before the first frame, so it means that there was no tap yet.
  double lastTapDownAt_ = -1;
  double lastTapEffectShownAt_ = -1;            // when the effect of the last tap was drawn; infinite until then
  double lastTapInSeriesAt_ = -1;               // when the last of several quick taps at one position began
  double acceptsTapsAtNewPositionsUntil_ = -1;  // until then, a tap hits what is there when the finger comes down
  double lastFrameShownAt_ = 0;                 // 0 before the first frame
  uint32_t lastActionVersion_ = 0;              // grows with each call of RejectStaleTaps
  bool acceptsTapsOnNewTargets_ = false;        // set until the next frame begins
};

}  // namespace engine
