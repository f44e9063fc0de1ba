// Layouts place objects at the end of every frame in which something has changed.
#pragma once
#include "engine/screen/widget.h"
#include "engine/stage/stage.h"

namespace engine {

// Calls the method after all other changes of a frame.
template <class C> void CallEachFrameEndWhileActive(C& component, void (C::*method)()) {
  component.ListenUntilInactive(Stage::current->frameEnds.Add([self = Ref<C>(component), method] {
    if (C* alive = self.Get()) TryOrLog(*alive, "layout", [&] { (alive->*method)(); });
  }));
}

BOOST_DEFINE_ENUM_CLASS(Side, Left, Middle, Right)

struct EdgeInsets {  // design pixels; templates write "8" for all four, or "left right top bottom"
  float left = 0, right = 0, top = 0, bottom = 0;
  bool operator==(const EdgeInsets&) const = default;
};
void Read(std::string_view text, EdgeInsets& value, const struct ReadContext& context);

// Places its active children in lines. Its size follows from the children and the padding, unless `size` is set. The
// size of a child is that of its main widget; see MainWidgetInTree. A child without a main widget is not placed.
class Layout : public Widget {
 public:
  EdgeInsets padding;
  Side align = Side::Middle;  // horizontal place of lines that are narrower than the layout

  void ArrangeChildrenIfChanged();  // does nothing if all sizes and settings are the same as the last time
  Vec2 Extent() override;

 protected:
  struct LineOptions {
    size_t maxChildrenPerLine;  // 0: all children in one line
    Vec2 gap;                   // x: between neighbours; y: between lines
    Vec2 cell;                  // 0: each child takes the space that it needs
    bool upwards;               // the first line is the lowest
  };
  virtual LineOptions GetLineOptions() const = 0;
  void OnActive() override;  // from now on, ArrangeChildrenIfChanged is called at the end of every frame

 private:
  struct Item {
    Object* object;
    Vec2 lowerLeft, upperRight;  // of the child's rectangle, from its position
  };
  void MeasureChildren(const LineOptions& options);
  uint64_t lastLayoutInputsHash_ = 0;
  std::vector<Item> items_;
  Vec2 neededSizeWithPadding_;
  BOOST_DESCRIBE_CLASS(Layout, (Widget), (padding, align), (), ())
};

BOOST_DEFINE_ENUM_CLASS(Flow, Down, Right)

class Rows : public Layout {  // places children of any size below or beside each other
 public:
  Flow flow = Flow::Down;
  float spacing = 0;  // between neighbours, in design pixels

 private:
  LineOptions GetLineOptions() const override { return {flow == Flow::Down ? 1u : 0u, {spacing, spacing}, {}, false}; }
  FIELDS(Rows, Layout, flow, spacing)
};

class Grid : public Layout {  // places each child in the middle of a cell; all cells have the same size
 public:
  Grid() { align = Side::Left; }
  Vec2 cell, spacing;    // size of a cell; distance between cells
  int columns = 0;       // 0: one line
  bool upwards = false;  // the first line is the lowest

 private:
  LineOptions GetLineOptions() const override {
    return {static_cast<size_t>(std::max(columns, 0)), spacing, cell, upwards};
  }
  FIELDS(Grid, Layout, cell, spacing, columns, upwards)
};

// Moves `object` only horizontally. Does nothing for Side::Middle.
void PlaceLeftOrRightOf(Object& object, Widget& sibling, Side side, float gap);

// Keeps its object beside a label's text, also when the text changes:
//   <Sprite.Beside label="stake" side="Left" gap="8"/>
class Beside : public Component {
 public:
  Ref<Widget> label;        // the object stays beside its text, even if the label is wider
  Side side = Side::Right;  // Middle: the object is not moved
  float gap = 0;
  void MoveBesideLabel();
  void OnActive() override;  // from now on, MoveBesideLabel is called at the end of every frame
  FIELDS(Beside, Component, label, side, gap)
};

// Gives the widget on this object the size and place of its parent's main widget, or of the whole screen.
class Stretch : public Component {
 public:
  bool screen = false;               // the whole screen, not the parent
  EdgeInsets margin;                 // free space between the widget and the edges of its parent or the screen
  bool width = true, height = true;  // false: keeps its own size and place in this direction
  void StretchToParentOrScreen();
  void OnActive() override;  // from now on, StretchToParentOrScreen is called at the end of every frame
  FIELDS(Stretch, Component, screen, margin, width, height)
};

BOOST_DEFINE_ENUM_CLASS(Edge, Left, Right, Top, Bottom)

// Keeps the object as far from one or two edges of the screen as its template places it, also on screens with other
// proportions: edge="Left Top".
class AtEdge : public Component {
 public:
  std::vector<Edge> edge;  // the edges to which the distance stays the same
  void MoveWithScreenEdges();
  void OnActive() override;  // from now on, MoveWithScreenEdges is called at the end of every frame

 private:
  Vec2 appliedOffset_;  // how far this component has moved the object
  FIELDS(AtEdge, Component, edge, appliedOffset_)
};

}  // namespace engine
