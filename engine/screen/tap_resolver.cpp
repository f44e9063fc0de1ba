#include "engine/screen/tap_resolver.h"

#include <limits>

#include "engine/run/frame_pacer.h"

namespace engine {

namespace {
constexpr double secondsFromDecisionToTap = 0.25;
constexpr float maxDoubleTapDistance = 40;  // design pixels
// Quick taps at one position are a series. After a gap this long, the player had time to look at the screen again.
constexpr double maxTapSeriesGapSeconds = 0.35;
// Ignored taps lengthen a series only up to this time after the last tap that counted, so that each series ends.
constexpr double maxTapSeriesSeconds = 0.6;
constexpr double maxNewTargetAgeSeconds = 0.6;  // by then, new objects have reached their positions
constexpr double maxRecentTapAgeSeconds = 1;    // players who wait longer for a reply look before they tap
constexpr double never = std::numeric_limits<double>::infinity();

void SetActionVersionInTree(const Object& object, uint32_t version) {
  for (auto& component : object.Components()) {
    if (component->asTouchArea) component->asTouchArea->actionVersion = version;
  }
  for (auto& child : object.Children()) SetActionVersionInTree(*child, version);
}
}  // namespace

TapResolver::TapResolver(Screen& screen) : screen_(screen) { recentSnapshots_.resize(1); }

// ---- snapshots ----------------------------------------------------------------------------------
const TouchTarget* TapResolver::FrameTargets::TopmostAt(Vec2 realPoint) const {
  const auto found =
      std::ranges::find_if(targetsFromTop, [&](const TouchTarget& each) { return each.Covers(realPoint); });
  return found == targetsFromTop.end() ? nullptr : &*found;
}

const TouchTarget* TapResolver::FrameTargets::FindSameObjectAndAction(const TouchTarget& target) const {
  const auto found = std::ranges::find_if(targetsFromTop,
                                          [&](const TouchTarget& each) { return each.HasSameObjectAndAction(target); });
  return found == targetsFromTop.end() ? nullptr : &*found;
}

bool TapResolver::FrameTargets::IsTouchableAtCentre(const TouchTarget& target) const {
  const TouchTarget* same = FindSameObjectAndAction(target);
  const TouchTarget* top = same ? TopmostAt(same->transform * same->centreInWidget) : nullptr;
  return top && top->HasSameObjectAndAction(target);
}

void TapResolver::BeginSnapshot() {
  snapshotBuffer_.newestActionVersion = lastActionVersion_;
  snapshotBuffer_.targetsFromTop.clear();
}

void TapResolver::AddToSnapshotBuffer(const Screen::VisibleWidget& visible) {
  Widget& widget = *visible.widget;
  // An object is touched where its main widget is, which can belong to a descendant.
  for (Object* object = &widget.object; object && MainWidgetInTree(*object) == &widget; object = object->Parent()) {
    for (auto& component : object->Components()) {
      const TouchArea* area = component->asTouchArea;
      if (!area || !area->IsTouchable()) continue;
      const Vec2 extent = widget.Extent();
      const Vec2 centre{extent.x * (0.5f - widget.pivot.x), extent.y * (0.5f - widget.pivot.y)};
      const Vec2 size{area->area.x ? area->area.x : extent.x, area->area.y ? area->area.y : extent.y};
      snapshotBuffer_.targetsFromTop.push_back({.object = object,
                                                .actionVersion = area->actionVersion,
                                                .acceptsDoubleTaps = area->repeats,
                                                .transform = visible.transform,
                                                .centreInWidget = centre,
                                                .sizeInWidget = size,
                                                .clip = visible.clip});
    }
  }
}

const TapResolver::FrameTargets& TapResolver::TakeSnapshot() {
  BeginSnapshot();
  screen_.VisitWidgetsFromTop([&](const Screen::VisibleWidget& visible) {
    AddToSnapshotBuffer(visible);
    return false;
  });
  return snapshotBuffer_;
}

void TapResolver::RecordLastDrawnFrame() {
  if (acceptsTapsOnNewTargets_) {
    acceptsTapsOnNewTargets_ = false;
    AddImmediatelyTappableTargets(recentSnapshots_.back());
  }
  if (FramePacer::isExtraStep) return;  // nothing was drawn since the previous call
  const double shownAt = RealTime() + FramePacer::stageLagSeconds;
  // std::min replaces `never`. It also corrects the last frame's `shownAt`, which was too late if a new scene cut that
  // frame short.
  lastTapEffectShownAt_ = std::min(lastTapEffectShownAt_, shownAt);
  for (ImmediatelyTappableTarget& tappable : immediatelyTappableTargets_)
    tappable.shownAt = std::min(tappable.shownAt, shownAt);
  // Targets that appeared longer ago are also in the snapshots, so taps find them there.
  std::erase_if(immediatelyTappableTargets_, [&](const ImmediatelyTappableTarget& tappable) {
    return tappable.shownAt + maxNewTargetAgeSeconds < lastFrameShownAt_;
  });
  BeginSnapshot();
  screen_.VisitLastDrawnFromTop([&](const Screen::VisibleWidget& visible) {
    AddToSnapshotBuffer(visible);
    return false;
  });
  if (snapshotBuffer_.targetsFromTop != recentSnapshots_.back().targetsFromTop) {
    snapshotBuffer_.frameShownAt = shownAt;
    // The first frame's snapshot replaces the constructor's empty one. So the player can tap its targets at once.
    const bool isFirstFrame = lastFrameShownAt_ == 0;
    // Twice the time, because a slow frame handles taps late.
    const bool isOldestUnneeded = recentSnapshots_.size() > 1 &&
                                  recentSnapshots_[1].frameShownAt + 2 * secondsFromDecisionToTap < lastFrameShownAt_;
    if (isOldestUnneeded) {  // the oldest snapshot moves to the end, and is replaced below
      std::ranges::rotate(recentSnapshots_, recentSnapshots_.begin() + 1);
    } else if (!isFirstFrame) {
      recentSnapshots_.emplace_back();
    }
    std::swap(recentSnapshots_.back(), snapshotBuffer_);  // a swap reuses the memory
  }
  recentSnapshots_.back().newestActionVersion = lastActionVersion_;
  lastFrameShownAt_ = shownAt;
}

const TapResolver::FrameTargets& TapResolver::SnapshotShownAt(double time) const {
  size_t i = recentSnapshots_.size() - 1;
  while (i > 0 && recentSnapshots_[i].frameShownAt > time + clockTolerance) --i;
  return recentSnapshots_[i];
}

// ---- what the player's own taps change ----------------------------------------------------------
void TapResolver::RunTap(Vec2 designPoint, double downAt, const std::function<void()>& action) {
  snapshotBeforeTap_ = TakeSnapshot();
  lastTapPosition_ = designPoint;
  lastTapDownAt_ = lastTapInSeriesAt_ = downAt;
  lastTapEffectShownAt_ = never;
  action();
  AddImmediatelyTappableTargets(snapshotBeforeTap_);
}

bool TapResolver::HasRecentTap() const { return lastFrameShownAt_ < lastTapDownAt_ + maxRecentTapAgeSeconds; }

void TapResolver::AddImmediatelyTappableTargets(const FrameTargets& before) {
  const FrameTargets& now = TakeSnapshot();
  for (const TouchTarget& target : now.targetsFromTop) {
    // A tap that was meant for the old action must not run the new one.
    const bool hasNewAction = target.actionVersion > before.newestActionVersion;
    if (hasNewAction || before.IsTouchableAtCentre(target)) continue;
    // New objects count even if they are covered: they may lie on top of each other until the frame's end, when layouts
    // put them in their places.
    if (!before.FindSameObjectAndAction(target) || now.IsTouchableAtCentre(target))
      immediatelyTappableTargets_.push_back({target, never});
  }
}

void TapResolver::RejectStaleTaps(const Object& changed) {
  ++lastActionVersion_;
  SetActionVersionInTree(changed, lastActionVersion_);
}

// ---- taps ---------------------------------------------------------------------------------------
Object* TapResolver::FindTopmostTouchable(Vec2 designPoint, const Object* ignoredTree) {
  const Vec2 realPoint = screen_.ToReal(designPoint);
  for (const TouchTarget& target : TakeSnapshot().targetsFromTop) {
    const bool isIgnored = ignoredTree && target.object->IsSameOrDescendantOf(*ignoredTree);
    if (!isIgnored && target.Covers(realPoint)) return target.object.Get();
  }
  return nullptr;
}

bool TapResolver::IsHitEvenIfMoved(const FrameTargets& now, const TouchTarget& target, Vec2 designPoint) const {
  const Vec2 realPoint = screen_.ToReal(designPoint);
  const TouchTarget* topmost = now.TopmostAt(realPoint);
  if (topmost && topmost->HasSameObjectAndAction(target)) return true;
  const TouchTarget* moved = now.FindSameObjectAndAction(target);
  if (!moved || moved->transform == target.transform) return false;
  // The target moved. The tap also counts if a sibling covers the target now, as in a row of cards.
  const Vec2 movedPoint = moved->transform * (target.transform.Inverse() * realPoint);
  const TouchTarget* covering = moved->Covers(movedPoint) ? now.TopmostAt(movedPoint) : nullptr;
  return covering && covering->object->Parent() == moved->object->Parent();
}

bool TapResolver::IsNearLastTap(Vec2 designPoint) const {
  const Vec2 distance = designPoint - lastTapPosition_;
  return std::max(std::abs(distance.x), std::abs(distance.y)) < maxDoubleTapDistance;
}

TouchTarget TapResolver::HandleTouchDown(Vec2 designPoint, double downAt) {
  const TouchTarget intended = FindIntendedTarget(designPoint, downAt);
  const bool continuesSeries = IsNearLastTap(designPoint) && downAt < lastTapInSeriesAt_ + maxTapSeriesGapSeconds;
  if (continuesSeries) lastTapInSeriesAt_ = std::min(downAt, lastTapDownAt_ + maxTapSeriesSeconds);
  return intended;
}

TouchTarget TapResolver::FindIntendedTarget(Vec2 designPoint, double downAt) {
  const Vec2 realPoint = screen_.ToReal(designPoint);
  const FrameTargets& now = TakeSnapshot();
  const TouchTarget* lastTapped = snapshotBeforeTap_.TopmostAt(screen_.ToReal(lastTapPosition_));
  const bool isNearLastTap = IsNearLastTap(designPoint);
  // The player tapped again before they could see what the first tap did.
  const bool isSecondTap =
      isNearLastTap && downAt < std::max(lastTapEffectShownAt_, lastTapDownAt_ + secondsFromDecisionToTap);
  // The player tapped several times without looking at the screen in between.
  const bool isInTapSeries = isSecondTap || (isNearLastTap && downAt < lastTapInSeriesAt_ + maxTapSeriesGapSeconds);

  // First choice: the target that the player saw there when they decided to tap.
  // While new positions are accepted, the player watches the objects move and decides without delay.
  const double decidedAt = std::clamp(acceptsTapsAtNewPositionsUntil_, downAt - secondsFromDecisionToTap, downAt);
  const FrameTargets& seen = isInTapSeries ? snapshotBeforeTap_ : SnapshotShownAt(decidedAt);
  if (const TouchTarget* seenTarget = seen.TopmostAt(realPoint)) {
    // The second tap on the same target is ignored unless its TouchArea has `repeats` set. Quick taps on two neighbours
    // both count.
    const bool isDoubleTap = isSecondTap && lastTapped && seenTarget->HasSameObjectAndAction(*lastTapped);
    const bool counts = seenTarget->acceptsDoubleTaps || !isDoubleTap;
    if (counts && IsHitEvenIfMoved(now, *seenTarget, designPoint)) return *seenTarget;
  }

  // Second choice: a target that is there now, because the player's own tap or key made it appear.
  const TouchTarget* currentTarget = now.TopmostAt(realPoint);
  if (!currentTarget) return {};
  // Near the last tap, only the target of that tap is accepted, and only after the player could see the effect.
  const bool isLastTargetAgain = !isSecondTap && lastTapped && currentTarget->HasSameObjectAndAction(*lastTapped);
  if (isNearLastTap && !isLastTargetAgain) return {};
  const bool isImmediatelyTappable =
      std::ranges::any_of(immediatelyTappableTargets_, [&](const ImmediatelyTappableTarget& tappable) {
        return tappable.shownAt <= downAt && tappable.target.HasSameObjectAndAction(*currentTarget);
      });
  return isImmediatelyTappable ? *currentTarget : TouchTarget{};
}

}  // namespace engine
