#include "engine/screen/sight.h"

#include <limits>

#include "engine/run/pace.h"

namespace engine {

namespace {
constexpr double onItsWay = 0.25;  // seconds from the thought to the touch
constexpr float sameSpot = 40;     // design pixels between the taps of a hasty finger
constexpr double lookTime = 0.35;  // seconds without one: then he has seen what lies there now
constexpr double longest = 0.6;    // seconds in which he taps on, and what he has brought up comes to its place
constexpr double byHeart = 1;      // seconds; whoever has waited for longer taps when he sees what has come
constexpr double never = std::numeric_limits<double>::infinity();
}  // namespace

bool Spot::Covers(Vec2 real) const {
  if (clip.w && (real.x < clip.x || real.x >= clip.x + clip.w || real.y < clip.y || real.y >= clip.y + clip.h)) {
    return false;
  }
  if (std::abs(at.xx * at.yy - at.xy * at.yx) < 1e-5f) return false;  // turned so that nothing is seen of it
  const Vec2 away = at.Inverse() * real - middle;
  return std::abs(away.x) < size.x / 2 && std::abs(away.y) < size.y / 2;
}

Sight::Sight(Screen& screen) : screen_(screen) { pictures_.resize(1); }

// ---- pictures -----------------------------------------------------------------------------------
const Spot* Sight::Picture::At(Vec2 real) const {
  const auto spot = std::ranges::find_if(spots, [&](const Spot& one) { return one.Covers(real); });
  return spot == spots.end() ? nullptr : &*spot;
}

const Spot* Sight::Picture::Find(const Spot& like) const {
  const auto spot = std::ranges::find_if(spots, [&](const Spot& one) { return one.Is(like); });
  return spot == spots.end() ? nullptr : &*spot;
}

bool Sight::Picture::Offers(const Spot& like) const {
  const Spot* spot = Find(like);
  const Spot* top = spot ? At(spot->at * spot->middle) : nullptr;
  return top && top->Is(like);
}

const Sight::Picture& Sight::Now(Screen::Moment moment) {
  now_.changes = changes_;
  now_.spots.clear();
  screen_.EachFromTop(
      [&](const Screen::Shown& shown) {
        Widget& face = *shown.widget;
        for (Object* object = &face.object; object && FaceOf(*object) == &face; object = object->Parent()) {
          for (auto& component : object->Components()) {
            const TouchArea* area = component->touchArea;
            if (!area || !area->IsUsable()) continue;
            const Vec2 extent = face.Extent(),
                       middle{extent.x * (0.5f - face.pivot.x), extent.y * (0.5f - face.pivot.y)};
            const Vec2 size{area->area.x ? area->area.x : extent.x, area->area.y ? area->area.y : extent.y};
            now_.spots.push_back({object, area->meaning, area->repeats, shown.at, middle, size, shown.clip});
          }
        }
        return false;
      },
      moment);
  return now_;
}

void Sight::Look() {
  if (std::exchange(isExpecting_, false)) Learn(pictures_.back());
  if (*Pace::isUnseen) return;
  const double drawn = RealTime() + *Pace::behind;
  tapShown_ = std::min(tapShown_, drawn);
  for (Own& one : own_) one.drawn = std::min(one.drawn, drawn);
  std::erase_if(own_, [&](const Own& one) { return one.drawn + longest < looked_; });
  if (Now(Screen::AsDrawn).spots != pictures_.back().spots) {
    now_.drawn = drawn;
    if (pictures_.size() > 1 && pictures_[1].drawn + 2 * onItsWay < looked_) {  // nobody asks for the oldest any more
      std::ranges::rotate(pictures_, pictures_.begin() + 1);
    } else if (looked_) {  // what he saw first, he has always seen
      pictures_.emplace_back();
    }
    std::swap(pictures_.back(), now_);
  }
  pictures_.back().changes = changes_;
  looked_ = drawn;
}

const Sight::Picture& Sight::SeenAt(double time) const {
  size_t i = pictures_.size() - 1;
  while (i > 0 && pictures_[i].drawn > time + 1e-6) --i;
  return pictures_[i];
}

// ---- what he has done himself -------------------------------------------------------------------
void Sight::Tap(Vec2 place, double came, const std::function<void()>& act) {
  before_ = Now();
  tap_ = place;
  tapped_ = touched_ = came;
  tapShown_ = never;
  act();
  Learn(before_);
}

void Sight::Answer() {
  if (looked_ < tapped_ + byHeart) Expect();
}

void Sight::Learn(const Picture& before) {
  for (const Spot& spot : Now().spots) {
    if (spot.meaning > before.changes || before.Offers(spot)) continue;
    // What has just been made may lie in a heap until the frame ends: then each comes to its place.
    if (!before.Find(spot) || now_.Offers(spot)) own_.push_back({spot, never});
  }
}

void Sight::Change(const Object& where) {
  ++changes_;
  const auto change = [this](auto& self, const Object& object) -> void {
    for (auto& component : object.Components()) {
      if (component->touchArea) component->touchArea->meaning = changes_;
    }
    for (auto& child : object.Children()) self(self, *child);
  };
  change(change, where);
}

// ---- taps ---------------------------------------------------------------------------------------
Object* Sight::Find(Vec2 place, const Object* without) {
  const Vec2 real = screen_.ToReal(place);
  for (const Spot& spot : Now().spots) {
    if (!(without && spot.object->IsBelow(*without)) && spot.Covers(real)) return spot.object.Get();
  }
  return nullptr;
}

bool Sight::Reaches(const Picture& now, const Spot& aim, Vec2 place) const {
  const Vec2 real = screen_.ToReal(place);
  const Spot* lies = now.At(real);
  if (lies && lies->Is(aim)) return true;
  const Spot* spot = now.Find(aim);
  if (!spot || spot->at == aim.at) return false;
  const Vec2 there = spot->at * (aim.at.Inverse() * real);  // it has moved, perhaps below its neighbour in the row
  const Spot* top = spot->Covers(there) ? now.At(there) : nullptr;
  return top && top->object->Parent() == spot->object->Parent();
}

bool Sight::IsThere(Vec2 place) const {
  const Vec2 away = place - tap_;
  return std::max(std::abs(away.x), std::abs(away.y)) < sameSpot;
}

Spot Sight::Touch(Vec2 place, double came) {
  const Spot meant = Meant(place, came);
  if (IsThere(place) && came < touched_ + lookTime) touched_ = std::min(came, tapped_ + longest);
  return meant;
}

Spot Sight::Meant(Vec2 place, double came) {
  const Vec2 real = screen_.ToReal(place);
  const Picture& now = Now();
  const bool isThere = IsThere(place);
  const bool isSecond = isThere && came < std::max(tapShown_, tapped_ + onItsWay);  // of a hasty finger's two
  const bool tapsOn = isSecond || (isThere && came < touched_ + lookTime);          // and has seen nothing meanwhile
  const Spot* lay = (tapsOn ? before_ : SeenAt(std::max(came - onItsWay, std::min(came, followed_)))).At(real);
  const Spot* tapped = before_.At(screen_.ToReal(tap_));
  const bool isAgain = isSecond && lay && tapped && lay->Is(*tapped);  // its neighbour he means as well
  if (lay && (lay->repeats || !isAgain) && Reaches(now, *lay, place)) return *lay;
  const Spot* lies = now.At(real);
  const auto isHis = [&](const Own& one) { return one.drawn <= came && one.spot.Is(*lies); };
  const bool isBack = !isSecond && lies && tapped && lies->Is(*tapped);  // what he tapped lies there again
  const bool mayBeHis = lies && (!isThere || isBack);
  return mayBeHis && std::ranges::any_of(own_, isHis) ? *lies : Spot{};
}

}  // namespace engine
