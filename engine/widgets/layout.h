// Layouts: they put things in their place at the end of a frame in which something has changed.
#pragma once
#include "engine/screen/widget.h"
#include "engine/stage/stage.h"

namespace engine {

// Runs the operation at the end of every frame, when all that the frame did is known, until the component goes
// inactive.
template <class C> void CallEveryFrameEnd(C& component, void (C::*method)()) {
  component.Listen(Stage::current->frameEnds.Add([self = Ref<C>(component), method] {
    if (C* alive = self.Get()) TryOrLog(*alive, "layout", [&] { (alive->*method)(); });
  }));
}

BOOST_DEFINE_ENUM_CLASS(Side, Left, Middle, Right)

struct Edges {  // written "8" for all four, or "left right top bottom"
  float left = 0, right = 0, top = 0, bottom = 0;
  bool operator==(const Edges&) const = default;
};
void Read(std::string_view text, Edges& value, const struct ReadContext& at);

// Puts its children in lines, without gaps for those that are inactive. It is as large as they and the padding are, or
// as its own size says. A child is as large as the widget that stands for it, see FaceOf; one that shows nothing is
// left out.
class Layout : public Widget {
 public:
  Edges padding;
  Side align = Side::Middle;  // of lines that are shorter than the widest

  void Arrange();  // now, if something has changed
  Vec2 Extent() override;

 protected:
  struct Options {
    size_t perLine;  // 0: all in one
    Vec2 gap;        // between neighbours, and between lines
    Vec2 cell;       // 0: each child takes the room that it needs
    bool upwards;    // the first line is the lowest
  };
  virtual Options GetOptions() const = 0;
  void OnActive() override;

 private:
  struct Item {
    Object* object;
    Vec2 low, high;  // from its own place
  };
  void Measure(const Options& plan);
  uint64_t layoutHash_ = 0;
  std::vector<Item> items_;
  Vec2 neededSize_;
  BOOST_DESCRIBE_CLASS(Layout, (Widget), (padding, align), (), ())
};

BOOST_DEFINE_ENUM_CLASS(Flow, Down, Right)

class Rows : public Layout {  // one after the other, each as large as it is
 public:
  Flow flow = Flow::Down;
  float spacing = 0;

 private:
  Options GetOptions() const override { return {flow == Flow::Down ? 1u : 0u, {spacing, spacing}, {}, false}; }
  FIELDS(Rows, Layout, flow, spacing)
};

class Grid : public Layout {  // in cells, with the place of each child in the middle of its own
 public:
  Grid() { align = Side::Left; }
  Vec2 cell, spacing;
  int columns = 0;  // 0: one line
  bool upwards = false;

 private:
  Options GetOptions() const override { return {static_cast<size_t>(std::max(columns, 0)), spacing, cell, upwards}; }
  FIELDS(Grid, Layout, cell, spacing, columns, upwards)
};

// Beside a label's end, as wide as its text is at the moment: <Sprite.Beside label="stake" side="Left" gap="8"/>. Both
// have one parent; the height stays.
void PlaceBeside(Object& object, Widget& label, Side side, float gap);

class Beside : public Component {
 public:
  Ref<Widget> label;
  Side side = Side::Right;  // Middle: stays where it is
  float gap = 0;
  void Arrange();
  void OnActive() override;
  FIELDS(Beside, Component, label, side, gap)
};

// The widget on this object covers the one that stands for its parent, or all that the screen shows.
class Stretch : public Component {
 public:
  bool screen = false;
  Edges margin;
  bool width = true, height = true;  // off: this way it keeps its own size and place
  void Arrange();
  void OnActive() override;
  FIELDS(Stretch, Component, screen, margin, width, height)
};

BOOST_DEFINE_ENUM_CLASS(Edge, Left, Right, Top, Bottom)

// Keeps its distance to an edge of the screen, or to two, when the screen is longer than the design: edge="Left Top".
class AtEdge : public Component {
 public:
  std::vector<Edge> edge;
  void Arrange();
  void OnActive() override;

 private:
  Vec2 moved_;  // how far it has been moved for that
  FIELDS(AtEdge, Component, edge, moved_)
};

}  // namespace engine
