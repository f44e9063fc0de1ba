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

void Read(std::string_view text, EdgeInsets& value, const ReadContext&) {
  auto words = SplitAtSpacesAndCommas(text);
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
  Vec2 lowerLeft, upperRight;
  Vec2 Size() const { return upperRight - lowerLeft; }
};

// Returns a widget's rectangle in the coordinates of `object`, which is the widget's own object or an ancestor. Ignores
// the scale of `object` itself. Otherwise, a button that grows under the finger would push its neighbours away.
Bounds BoundsIn(const Object& object, Widget& widget) {
  const Vec2 extent = widget.Extent();
  const Vec2 lowerLeft{-extent.x * widget.pivot.x, -extent.y * widget.pivot.y};
  Bounds bounds{lowerLeft, lowerLeft + extent};
  for (const Object* part = &widget.object; part != &object; part = part->Parent()) {
    Matrix transform = Matrix::Of(part->position, {}, part->scale);
    bounds = {transform * bounds.lowerLeft, transform * bounds.upperRight};
  }
  return bounds;
}

// Returns which part of the free space is on the left.
float AlignmentFactor(Side side) {
  if (side == Side::Left) return 0;
  if (side == Side::Right) return 1;
  return 0.5f;
}

}  // namespace

// ---- rows and grids -----------------------------------------------------------------------------
void Layout::OnActive() { CallEachFrameEndUntilInactive(*this, &Layout::ArrangeChildren); }

Vec2 Layout::Extent() {
  ArrangeChildren();
  return {size.x ? size.x : neededSize_.x, size.y ? size.y : neededSize_.y};
}

void Layout::MeasureChildren(const LineOptions& options) {
  items_.clear();
  for (auto& child : object.Children()) {
    if (!child->IsAlive() || !child->IsActiveSelf()) continue;
    if (options.cell != Vec2{}) {
      items_.push_back({child.get(), options.cell * -0.5f, options.cell * 0.5f});
    } else if (Widget* widget = MainWidgetInTree(*child)) {
      Bounds bounds = BoundsIn(*child, *widget);
      items_.push_back({child.get(), bounds.lowerLeft, bounds.upperRight});
    }
  }
}

uint64_t Layout::HashInputs(const LineOptions& options) const {
  NumberHash hash;
  hash.Add({padding.left, padding.right, padding.top, padding.bottom, AlignmentFactor(align), size.x, size.y, pivot.x,
            pivot.y});
  hash.Add({options.gap.x, options.gap.y, options.upwards ? 1.f : 0.f});
  hash.Add(static_cast<uint32_t>(options.maxChildrenPerLine));
  for (const Item& item : items_) {
    hash.Add(item.object->Id());
    hash.Add({item.lowerLeft.x, item.lowerLeft.y, item.upperRight.x, item.upperRight.y});
  }
  return hash.value;
}

void Layout::ArrangeChildren() {
  const LineOptions options = GetLineOptions();
  MeasureChildren(options);
  const uint64_t inputsHash = HashInputs(options);
  if (lastInputsHash_ == inputsHash) return;
  lastInputsHash_ = inputsHash;

  const size_t maxPerLine = options.maxChildrenPerLine > 0 ? options.maxChildrenPerLine : items_.size();
  auto forEachLine = [&](auto&& handleLine) {
    for (size_t first = 0; first < items_.size(); first += maxPerLine) {
      std::span<Item> line(&items_[first], std::min(maxPerLine, items_.size() - first));
      Vec2 lineSize{options.gap.x * static_cast<float>(line.size() - 1), 0};
      for (Item& item : line) {
        lineSize.x += item.upperRight.x - item.lowerLeft.x;
        lineSize.y = std::max(lineSize.y, item.upperRight.y - item.lowerLeft.y);
      }
      handleLine(line, lineSize);
    }
  };
  Vec2 contentSize{0, items_.empty() ? 0 : -options.gap.y};  // there is one fewer gap than lines
  forEachLine([&](auto, Vec2 lineSize) {
    contentSize = {std::max(contentSize.x, lineSize.x), contentSize.y + lineSize.y + options.gap.y};
  });
  neededSize_ = contentSize + Vec2{padding.left + padding.right, padding.top + padding.bottom};

  Vec2 extent{size.x ? size.x : neededSize_.x, size.y ? size.y : neededSize_.y};
  const float left = -extent.x * pivot.x + padding.left;
  const float availableWidth = extent.x - padding.left - padding.right;
  float y = options.upwards ? -extent.y * pivot.y + padding.bottom : extent.y * (1 - pivot.y) - padding.top;
  const float direction = options.upwards ? 1.f : -1.f;
  forEachLine([&](std::span<Item> line, Vec2 lineSize) {
    float x = left + (availableWidth - lineSize.x) * AlignmentFactor(align);
    const float centre = y + direction * lineSize.y / 2;
    for (Item& item : line) {
      item.object->position.x = x - item.lowerLeft.x;
      item.object->position.y = centre - (item.lowerLeft.y + item.upperRight.y) / 2;
      x += item.upperRight.x - item.lowerLeft.x + options.gap.x;
    }
    y += direction * (lineSize.y + options.gap.y);
  });
}

// ---- single objects -----------------------------------------------------------------------------
void Beside::OnActive() { CallEachFrameEndUntilInactive(*this, &Beside::MoveBesideLabel); }

void Beside::MoveBesideLabel() {
  if (!label) return;
  PlaceBeside(object, *label, side, gap);
  auto* textLabel = dynamic_cast<Label*>(label.Get());
  // A label can be wider than its text. This code assumes TextAlign::Pivot, so `pivot.x` says which part of the empty
  // width is on the left.
  const float emptyWidth = textLabel ? textLabel->Extent().x - textLabel->MeasureText().x : 0;
  if (side == Side::Right) object.position.x -= emptyWidth * (1 - label->pivot.x);
  if (side == Side::Left) object.position.x += emptyWidth * label->pivot.x;
}

void PlaceBeside(Object& object, Widget& sibling, Side side, float gap) {
  Widget* widget = MainWidgetInTree(object);
  if (!widget || side == Side::Middle) return;
  const Bounds bounds = BoundsIn(object, *widget);
  const Bounds siblingBounds = BoundsIn(sibling.object, sibling);
  const float siblingX = sibling.object.position.x;
  if (side == Side::Right) {
    object.position.x = siblingX + siblingBounds.upperRight.x + gap - bounds.lowerLeft.x;
  } else {
    object.position.x = siblingX + siblingBounds.lowerLeft.x - gap - bounds.upperRight.x;
  }
}

void Stretch::OnActive() { CallEachFrameEndUntilInactive(*this, &Stretch::StretchWidget); }

void Stretch::StretchWidget() {
  const Object& parent = *object.Parent();
  Widget* widget = object.Get<Widget>();
  if (!widget) return;
  Bounds bounds;
  if (screen) {
    Matrix toParent = parent.ToWorld().Inverse();
    Vec2 corner = Screen::current->VisibleSize() * (Stage::current->WorldUnitsPerDesignPixel() / 2);
    bounds = {toParent * (corner * -1), toParent * corner};
  } else {
    Widget* parentWidget = MainWidgetInTree(parent);
    // If the parent has no widget of its own, `parentWidget` can be this widget.
    if (!parentWidget || parentWidget == widget) return;
    bounds = BoundsIn(parent, *parentWidget);
  }
  bounds = {bounds.lowerLeft + Vec2{margin.left, margin.bottom}, bounds.upperRight - Vec2{margin.right, margin.top}};
  if (width) {
    widget->size.x = bounds.Size().x;
    object.position.x = bounds.lowerLeft.x + widget->size.x * widget->pivot.x;
  }
  if (height) {
    widget->size.y = bounds.Size().y;
    object.position.y = bounds.lowerLeft.y + widget->size.y * widget->pivot.y;
  }
}

void AtEdge::OnActive() { CallEachFrameEndUntilInactive(*this, &AtEdge::MoveWithScreenEdges); }

void AtEdge::MoveWithScreenEdges() {
  const Vec2 extraSpace = (Screen::current->VisibleSize() - Screen::minVisibleSize) * 0.5f;  // on each side
  Vec2 offset;
  for (Edge side : edge) {
    if (side == Edge::Left) offset.x = -extraSpace.x;
    if (side == Edge::Right) offset.x = extraSpace.x;
    if (side == Edge::Top) offset.y = extraSpace.y;
    if (side == Edge::Bottom) offset.y = -extraSpace.y;
  }
  object.position = object.position + (offset - appliedOffset_);
  appliedOffset_ = offset;
}

}  // namespace engine
