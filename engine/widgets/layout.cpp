#include "engine/widgets/layout.h"

#include <bit>

#include "engine/content/fields.h"
#include "engine/screen/screen.h"
#include "engine/widgets/label.h"

namespace engine {

COMPONENT(Rows)
COMPONENT(Grid)
COMPONENT(Beside)
COMPONENT(Stretch)
COMPONENT(AtEdge)

void Read(std::string_view text, Edges& value, const ReadContext&) {
  auto words = SplitWords(text);
  if (words.size() != 1 && words.size() != 4) {
    throw BadValue("\"" + std::string(text) + "\" is neither one number nor left, right, top and bottom");
  }
  float* parts[] = {&value.left, &value.right, &value.top, &value.bottom};
  for (size_t i = 0; i < 4; ++i) *parts[i] = ReadNumber(words[words.size() == 4 ? i : 0]);
}

namespace {

class NumberHash {
 public:
  void Add(uint32_t number) {
    value = (value ^ number) * 0x9e3779b97f4a7c15;
    value ^= value >> 32;
  }
  void Add(std::initializer_list<float> numbers) {
    for (float number : numbers) Add(std::bit_cast<uint32_t>(number));
  }
  uint64_t value = 1;
};

struct Bounds {
  Vec2 low, high;
  Vec2 Size() const { return high - low; }
};

// Returns a widget's rectangle in the coordinates of its object, or of an ancestor of that. The scale of `object`
// itself is left out. Otherwise a button that grows under the finger would push its neighbours away.
Bounds BoundsIn(const Object& object, Widget& widget) {
  Vec2 extent = widget.Extent(), low{-extent.x * widget.pivot.x, -extent.y * widget.pivot.y};
  Bounds box{low, low + extent};
  for (const Object* part = &widget.object; part != &object; part = part->Parent()) {
    Matrix at = Matrix::Of(part->position, {}, part->scale);
    box = {at * box.low, at * box.high};
  }
  return box;
}

float FreeSpaceBefore(Side side) { return side == Side::Left ? 0 : side == Side::Right ? 1 : 0.5f; }

}  // namespace

// ---- rows and grids -----------------------------------------------------------------------------
void Layout::OnActive() { CallEveryFrameEnd(*this, &Layout::Arrange); }

Vec2 Layout::Extent() {
  Arrange();
  return {size.x ? size.x : neededSize_.x, size.y ? size.y : neededSize_.y};
}

void Layout::Measure(const LineOptions& plan) {
  items_.clear();
  for (auto& child : object.Children()) {
    if (!child->IsAlive() || !child->IsActiveSelf()) continue;
    if (plan.cell != Vec2{}) {
      items_.push_back({child.get(), plan.cell * -0.5f, plan.cell * 0.5f});
    } else if (Widget* face = MainWidgetOf(*child)) {
      Bounds box = BoundsIn(*child, *face);
      items_.push_back({child.get(), box.low, box.high});
    }
  }
}

void Layout::Arrange() {
  LineOptions plan = GetLineOptions();
  Measure(plan);
  NumberHash digest;
  digest.Add({padding.left, padding.right, padding.top, padding.bottom, FreeSpaceBefore(align), size.x, size.y, pivot.x,
              pivot.y});
  digest.Add({plan.gap.x, plan.gap.y, plan.upwards ? 1.f : 0.f});
  digest.Add(static_cast<uint32_t>(plan.perLine));
  for (Item& item : items_) {
    digest.Add(item.object->Id());
    digest.Add({item.low.x, item.low.y, item.high.x, item.high.y});
  }
  if (std::exchange(layoutHash_, digest.value) == digest.value) return;

  size_t perLine = plan.perLine ? plan.perLine : std::max<size_t>(1, items_.size());
  auto eachLine = [&](auto&& f) {
    for (size_t first = 0; first < items_.size(); first += perLine) {
      std::span<Item> line(&items_[first], std::min(perLine, items_.size() - first));
      Vec2 length{plan.gap.x * static_cast<float>(line.size() - 1), 0};
      for (Item& item : line) {
        length.x += item.high.x - item.low.x;
        length.y = std::max(length.y, item.high.y - item.low.y);
      }
      f(line, length);
    }
  };
  Vec2 all{0, items_.empty() ? 0 : -plan.gap.y};
  eachLine([&](auto, Vec2 length) { all = {std::max(all.x, length.x), all.y + length.y + plan.gap.y}; });
  neededSize_ = all + Vec2{padding.left + padding.right, padding.top + padding.bottom};

  Vec2 extent{size.x ? size.x : neededSize_.x, size.y ? size.y : neededSize_.y};
  float left = -extent.x * pivot.x + padding.left, room = extent.x - padding.left - padding.right;
  float y = plan.upwards ? -extent.y * pivot.y + padding.bottom : extent.y * (1 - pivot.y) - padding.top;
  float down = plan.upwards ? -1.f : 1.f;
  eachLine([&](std::span<Item> line, Vec2 length) {
    float x = left + (room - length.x) * FreeSpaceBefore(align), middle = y - down * length.y / 2;
    for (Item& item : line) {
      item.object->position.x = x - item.low.x;
      item.object->position.y = middle - (item.low.y + item.high.y) / 2;
      x += item.high.x - item.low.x + plan.gap.x;
    }
    y -= down * (length.y + plan.gap.y);
  });
}

// ---- single objects -----------------------------------------------------------------------------
void Beside::OnActive() { CallEveryFrameEnd(*this, &Beside::Arrange); }

void Beside::Arrange() {
  if (!label) return;
  PlaceBeside(object, *label, side, gap);
  auto* words = dynamic_cast<Label*>(label.Get());
  const float unused = words ? words->Extent().x - words->Measure().x : 0;  // the label can be wider than its text
  if (side == Side::Right) object.position.x -= unused * (1 - label->pivot.x);
  if (side == Side::Left) object.position.x += unused * label->pivot.x;
}

void PlaceBeside(Object& object, Widget& label, Side side, float gap) {
  Widget* own = MainWidgetOf(object);
  if (!own || side == Side::Middle) return;
  Bounds text = BoundsIn(label.object, label), box = BoundsIn(object, *own);
  float place = label.object.position.x;
  object.position.x =
      side == Side::Right ? place + text.high.x + gap - box.low.x : place + text.low.x - gap - box.high.x;
}

void Stretch::OnActive() { CallEveryFrameEnd(*this, &Stretch::Arrange); }

void Stretch::Arrange() {
  const Object& parent = *object.Parent();
  Widget *own = object.Get<Widget>(), *above = screen ? nullptr : MainWidgetOf(parent);
  if (!own || own == above || (!screen && !above)) return;
  Bounds box;
  if (screen) {
    Matrix back = parent.ToWorld().Inverse();
    Vec2 corner = Screen::current->VisibleSize() * (Stage::current->SceneRoot().scale.x / 2);
    box = {back * (corner * -1), back * corner};
  } else {
    box = BoundsIn(parent, *above);
  }
  box = {box.low + Vec2{margin.left, margin.bottom}, box.high - Vec2{margin.right, margin.top}};
  if (width) {
    own->size.x = box.Size().x;
    object.position.x = box.low.x + own->size.x * own->pivot.x;
  }
  if (height) {
    own->size.y = box.Size().y;
    object.position.y = box.low.y + own->size.y * own->pivot.y;
  }
}

void AtEdge::OnActive() { CallEveryFrameEnd(*this, &AtEdge::Arrange); }

void AtEdge::Arrange() {
  Vec2 more = (Screen::current->VisibleSize() - Screen::designSize) * 0.5f, wanted;
  for (Edge side : edge) {
    if (side == Edge::Left) wanted.x = -more.x;
    if (side == Edge::Right) wanted.x = more.x;
    if (side == Edge::Top) wanted.y = more.y;
    if (side == Edge::Bottom) wanted.y = -more.y;
  }
  object.position = object.position + (wanted - std::exchange(moved_, wanted));
}

}  // namespace engine
