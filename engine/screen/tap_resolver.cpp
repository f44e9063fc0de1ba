#include "engine/screen/tap_resolver.h"

#include <limits>

#include "engine/run/frame_pacer.h"

namespace engine {

namespace {
constexpr double reactionSeconds = 0.25;    // from the decision to tap until the finger comes down
constexpr float maxDoubleTapDistance = 40;  // design pixels
constexpr double noticeSeconds = 0.35;      // after so long without a tap, the player has seen what lies there now
// Quick taps in one place count as a series for this long. By then, new objects have also reached their places.
constexpr double maxTapSeriesSeconds = 0.6;
constexpr double maxQuickReplySeconds = 1;  // seconds; players who have waited longer for a reply look before they tap
constexpr double never = std::numeric_limits<double>::infinity();
}  // namespace

bool TouchTarget::Covers(Vec2 real) const {
  if (clip.w && (real.x < clip.x || real.x >= clip.x + clip.w || real.y < clip.y || real.y >= clip.y + clip.h)) {
    return false;
  }
  if (std::abs(transform.xx * transform.yy - transform.xy * transform.yx) < 1e-5f)
    return false;  // turned or scaled so that nothing of it is visible
  const Vec2 away = transform.Inverse() * real - middle;
  return std::abs(away.x) < size.x / 2 && std::abs(away.y) < size.y / 2;
}

TapResolver::TapResolver(Screen& screen) : screen_(screen) { snapshots_.resize(1); }

// ---- snapshots ----------------------------------------------------------------------------------
const TouchTarget* TapResolver::TargetSnapshot::TopmostAt(Vec2 real) const {
  const auto target = std::ranges::find_if(targets, [&](const TouchTarget& one) { return one.Covers(real); });
  return target == targets.end() ? nullptr : &*target;
}

const TouchTarget* TapResolver::TargetSnapshot::FindSame(const TouchTarget& like) const {
  const auto target = std::ranges::find_if(targets, [&](const TouchTarget& one) { return one.IsSameAs(like); });
  return target == targets.end() ? nullptr : &*target;
}

bool TapResolver::TargetSnapshot::IsUncovered(const TouchTarget& like) const {
  const TouchTarget* target = FindSame(like);
  const TouchTarget* top = target ? TopmostAt(target->transform * target->middle) : nullptr;
  return top && top->IsSameAs(like);
}

const TapResolver::TargetSnapshot& TapResolver::TakeSnapshot(Screen::WidgetSet moment) {
  currentSnapshot_.actionVersion = actionVersion_;
  currentSnapshot_.targets.clear();
  screen_.ForEachWidgetFromTop(
      [&](const Screen::VisibleWidget& shown) {
        Widget& face = *shown.widget;
        for (Object* object = &face.object; object && MainWidgetOf(*object) == &face; object = object->Parent()) {
          for (auto& component : object->Components()) {
            const TouchArea* area = component->asTouchArea;
            if (!area || !area->IsUsable()) continue;
            const Vec2 extent = face.Extent(),
                       middle{extent.x * (0.5f - face.pivot.x), extent.y * (0.5f - face.pivot.y)};
            const Vec2 size{area->area.x ? area->area.x : extent.x, area->area.y ? area->area.y : extent.y};
            currentSnapshot_.targets.push_back(
                {object, area->actionVersion, area->repeats, shown.transform, middle, size, shown.clip});
          }
        }
        return false;
      },
      moment);
  return currentSnapshot_;
}

void TapResolver::RecordFrame() {
  if (std::exchange(acceptsNewTargets_, false)) AddExpectedTargets(snapshots_.back());
  if (*FramePacer::isCatchUpStep) return;
  const double shownAt = RealTime() + *FramePacer::secondsBehind;
  tapEffectShownAt_ = std::min(tapEffectShownAt_, shownAt);
  for (ExpectedTarget& one : expectedTargets_) one.shownAt = std::min(one.shownAt, shownAt);
  std::erase_if(expectedTargets_,
                [&](const ExpectedTarget& one) { return one.shownAt + maxTapSeriesSeconds < lastFrameAt_; });
  if (TakeSnapshot(Screen::LastDrawn).targets != snapshots_.back().targets) {
    currentSnapshot_.shownAt = shownAt;
    if (snapshots_.size() > 1 &&
        snapshots_[1].shownAt + 2 * reactionSeconds < lastFrameAt_) {  // the oldest one is no longer needed
      std::ranges::rotate(snapshots_, snapshots_.begin() + 1);
    } else if (lastFrameAt_) {  // the first frame counts as always seen: it replaces the empty snapshot
      snapshots_.emplace_back();
    }
    std::swap(snapshots_.back(), currentSnapshot_);
  }
  snapshots_.back().actionVersion = actionVersion_;
  lastFrameAt_ = shownAt;
}

const TapResolver::TargetSnapshot& TapResolver::SnapshotAt(double time) const {
  size_t i = snapshots_.size() - 1;
  while (i > 0 && snapshots_[i].shownAt > time + 1e-6) --i;
  return snapshots_[i];
}

// ---- what the player's own taps change ----------------------------------------------------------
void TapResolver::ApplyTap(Vec2 place, double came, const std::function<void()>& act) {
  snapshotBeforeTap_ = TakeSnapshot();
  lastTapPlace_ = place;
  lastTapAt_ = lastTapInSeriesAt_ = came;
  tapEffectShownAt_ = never;
  act();
  AddExpectedTargets(snapshotBeforeTap_);
}

void TapResolver::AcceptTapsAfterQuickReply() {
  if (lastFrameAt_ < lastTapAt_ + maxQuickReplySeconds) AcceptTapsOnNewTargets();
}

void TapResolver::AddExpectedTargets(const TargetSnapshot& before) {
  for (const TouchTarget& target : TakeSnapshot().targets) {
    if (target.actionVersion > before.actionVersion || before.IsUncovered(target)) continue;
    // New objects count even if they are covered: they may lie on top of each other until the frame's end, when layouts
    // put them in their places.
    if (!before.FindSame(target) || currentSnapshot_.IsUncovered(target)) expectedTargets_.push_back({target, never});
  }
}

void TapResolver::RejectStaleTaps(const Object& where) {
  ++actionVersion_;
  const auto change = [this](auto& self, const Object& object) -> void {
    for (auto& component : object.Components()) {
      if (component->asTouchArea) component->asTouchArea->actionVersion = actionVersion_;
    }
    for (auto& child : object.Children()) self(self, *child);
  };
  change(change, where);
}

// ---- taps ---------------------------------------------------------------------------------------
Object* TapResolver::FindTouchable(Vec2 place, const Object* without) {
  const Vec2 real = screen_.ToReal(place);
  for (const TouchTarget& target : TakeSnapshot().targets) {
    if (!(without && target.object->IsInTreeOf(*without)) && target.Covers(real)) return target.object.Get();
  }
  return nullptr;
}

bool TapResolver::IsStillHit(const TargetSnapshot& now, const TouchTarget& aim, Vec2 place) const {
  const Vec2 real = screen_.ToReal(place);
  const TouchTarget* lies = now.TopmostAt(real);
  if (lies && lies->IsSameAs(aim)) return true;
  const TouchTarget* target = now.FindSame(aim);
  if (!target || target->transform == aim.transform) return false;
  // The target has moved. Its neighbour in the same row may cover it now.
  const Vec2 there = target->transform * (aim.transform.Inverse() * real);
  const TouchTarget* top = target->Covers(there) ? now.TopmostAt(there) : nullptr;
  return top && top->object->Parent() == target->object->Parent();
}

bool TapResolver::IsNearLastTap(Vec2 place) const {
  const Vec2 away = place - lastTapPlace_;
  return std::max(std::abs(away.x), std::abs(away.y)) < maxDoubleTapDistance;
}

TouchTarget TapResolver::BeginTouch(Vec2 place, double came) {
  const TouchTarget meant = FindIntendedTarget(place, came);
  if (IsNearLastTap(place) && came < lastTapInSeriesAt_ + noticeSeconds)
    lastTapInSeriesAt_ = std::min(came, lastTapAt_ + maxTapSeriesSeconds);
  return meant;
}

TouchTarget TapResolver::FindIntendedTarget(Vec2 place, double came) {
  const Vec2 real = screen_.ToReal(place);
  const TargetSnapshot& now = TakeSnapshot();
  const bool isThere = IsNearLastTap(place);
  // The second tap of a double tap: the player has not seen yet what the first one did.
  const bool isSecond = isThere && came < std::max(tapEffectShownAt_, lastTapAt_ + reactionSeconds);
  // One of several quick taps: the player has not looked at the screen since the first one.
  const bool tapsOn = isSecond || (isThere && came < lastTapInSeriesAt_ + noticeSeconds);
  const TouchTarget* lay =
      (tapsOn ? snapshotBeforeTap_
              : SnapshotAt(std::max(came - reactionSeconds, std::min(came, newPositionsAcceptedUntil_))))
          .TopmostAt(real);
  const TouchTarget* tapped = snapshotBeforeTap_.TopmostAt(screen_.ToReal(lastTapPlace_));
  const bool isAgain =
      isSecond && lay && tapped && lay->IsSameAs(*tapped);  // a double tap on two neighbours counts twice
  if (lay && (lay->repeats || !isAgain) && IsStillHit(now, *lay, place)) return *lay;
  const TouchTarget* lies = now.TopmostAt(real);
  const auto isHis = [&](const ExpectedTarget& one) { return one.shownAt <= came && one.target.IsSameAs(*lies); };
  const bool isBack =
      !isSecond && lies && tapped && lies->IsSameAs(*tapped);  // the target of the last tap lies there again
  const bool mayBeHis = lies && (!isThere || isBack);
  return mayBeHis && std::ranges::any_of(expectedTargets_, isHis) ? *lies : TouchTarget{};
}

}  // namespace engine
