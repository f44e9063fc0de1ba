// Components that place objects relative to each other or to the screen. They do so at the end of every frame.
#pragma once
#include "engine/screen/widget.h"
#include "engine/stage/stage.h"

namespace engine {

// Calls the method after all other changes of the frame.
template <class C> void CallEachFrameEndUntilInactive(C& component, void (C::*method)()) {
  component.ListenUntilInactive(Stage::current->updatesEnded.Add([self = Ref<C>(component), method] {
    if (C* alive = self.Get()) TryOrLog(*alive, "layout", [&] { (alive->*method)(); });
  }));
}

BOOST_DEFINE_ENUM_CLASS(Side, Left, Middle, Right)

struct EdgeInsets {  // design pixels; templates write "8" for all four, or "left right top bottom"
  float left = 0, right = 0, top = 0, bottom = 0;
  bool operator==(const EdgeInsets&) const = default;
};
void Read(std::string_view text, EdgeInsets& value, const struct ReadContext& context);

// Places its active children in lines. Its size follows from the children and the padding, unless `size` is set.
class Layout : public Widget {
 public:
  EdgeInsets padding;
  Side align = Side::Middle;  // aligns lines that are narrower than the layout

  void ArrangeChildren();  // does nothing if all sizes and settings are unchanged
  Vec2 Extent() override;

 protected:
  struct LineOptions {
    size_t maxChildrenPerLine;  // 0 for no limit
    Vec2 gap;                   // horizontal between neighbours, vertical between lines
    Vec2 cell;                  // size of all cells; 0 if each child takes the space that it needs
    bool upwards;               // the first line is the lowest
  };
  virtual LineOptions GetLineOptions() const = 0;
  void OnActive() override;

 private:
  struct Item {
    Object* object;
    Vec2 lowerLeft, upperRight;  // corners of the child's rectangle, relative to its position
  };
  void MeasureChildren(const LineOptions& options);       // fills `items_`
  uint64_t HashInputs(const LineOptions& options) const;  // covers everything that the arrangement depends on
  uint64_t lastInputsHash_ = 0;
  std::vector<Item> items_;
  Vec2 neededSize_;  // includes the padding
  BOOST_DESCRIBE_CLASS(Layout, (Widget), (padding, align), (), ())
};

BOOST_DEFINE_ENUM_CLASS(Flow, Down, Right)

// Places children of any size below or beside each other. The size of a child is that of its main widget; see
// MainWidgetInTree. A child without a main widget is not placed.
class Rows : public Layout {
 public:
  Flow flow = Flow::Down;
  float spacing = 0;  // between neighbours, in design pixels

 private:
  LineOptions GetLineOptions() const override {
    const size_t maxChildrenPerLine = flow == Flow::Down ? 1 : 0;
    return {.maxChildrenPerLine = maxChildrenPerLine, .gap = {spacing, spacing}, .cell = {}, .upwards = false};
  }
  FIELDS(Rows, Layout, flow, spacing)
};

class Grid : public Layout {  // each child's position is the centre of a cell; all cells have the same size
 public:
  Grid() { align = Side::Left; }
  Vec2 cell;             // size of a cell, in design pixels
  Vec2 spacing;          // between cells, in design pixels
  int columns = 0;       // 0 for a single line
  bool upwards = false;  // the first line is the lowest

 private:
  LineOptions GetLineOptions() const override {
    return {.maxChildrenPerLine = static_cast<size_t>(std::max(columns, 0)),
            .gap = spacing,
            .cell = cell,
            .upwards = upwards};
  }
  FIELDS(Grid, Layout, cell, spacing, columns, upwards)
};

// Moves `object` horizontally to this side of `sibling`, at a distance of `gap` design pixels. Does nothing for
// Side::Middle.
void PlaceBeside(Object& object, Widget& sibling, Side side, float gap);

// Keeps its object beside the text of a sibling label, also when the text changes:
//   <Sprite.Beside label="stake" side="Left" gap="8"/>
class Beside : public Component {
 public:
  Ref<Widget> label;        // can be any widget; for a Label, `gap` begins at the text, even if the label is wider
  Side side = Side::Right;  // Middle does not move the object
  float gap = 0;            // design pixels
  void MoveBesideLabel();
  void OnActive() override;
  FIELDS(Beside, Component, label, side, gap)
};

// Gives the widget on this object the size and position of its parent's main widget, or of the whole screen.
class Stretch : public Component {
 public:
  bool screen = false;               // whether the widget fills the screen instead of its parent
  EdgeInsets margin;                 // between the widget and the edges of its parent or the screen
  bool width = true, height = true;  // directions in which the widget is stretched and moved
  void StretchWidget();
  void OnActive() override;
  FIELDS(Stretch, Component, screen, margin, width, height)
};

BOOST_DEFINE_ENUM_CLASS(Edge, Left, Right, Top, Bottom)

// Keeps the distance between the object and one or two edges of the screen, also on screens with other proportions:
//   <Sprite.AtEdge picture="i-back" at="-592 316" edge="Left Top"/>
// Positions that code sets after the first frame are not adjusted.
class AtEdge : public Component {
 public:
  std::vector<Edge> edge;
  void MoveWithScreenEdges();
  void OnActive() override;

 private:
  // How far this component moved the object. A copy also needs this, because the copy begins at the moved position.
  Vec2 appliedOffset_;
  FIELDS(AtEdge, Component, edge, appliedOffset_)
};

}  // namespace engine
