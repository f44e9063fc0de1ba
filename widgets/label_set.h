// Keeps another widget next to a label, even if the label's width changes. The app does not use it yet.
//   <Label.WidgetLabelSet name="stake" moveWidget="coin" direction="Left" padding="8"/> <Sprite name="coin" … />
#pragma once
#include "engine/engine.h"

namespace plazio {

class WidgetLabelSet : public Component {
 public:
  enum class Direction { None, Left, Right };  // side of the label; with None, the widget is not moved
  BOOST_DESCRIBE_NESTED_ENUM(Direction, None, Left, Right)

  Ref<Widget> moveWidget;  // kept next to the Label of this object
  Direction direction = Direction::Right;
  float padding = 0;  // distance between the label and the widget, in design pixels

  // Moves moveWidget next to the label immediately. This also happens at the end of each frame, so only call it if the
  // position is needed earlier.
  void SortPosition(Widget& label) { SortPosition(*moveWidget, label, padding, direction); }
  static void SortPosition(Widget& moveWidget, Widget& label, float padding, Direction direction);

  void OnActive() override { CallEachFrameEndUntilInactive(*this, &WidgetLabelSet::PlaceWidget); }

 private:
  void PlaceWidget();
  FIELDS(WidgetLabelSet, Component, moveWidget, direction, padding)
};

}  // namespace plazio
