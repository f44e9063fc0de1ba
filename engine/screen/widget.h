// Base class of everything that is drawn, such as a picture or a label. Panels group widgets.
#pragma once
#include "engine/stage/component.h"

namespace engine {

class Painter;

class Widget : public Component {
 public:
  Widget() { asWidget = this; }
  // Design pixels. 0 means as large as its content. A Sprite uses the size only if neither x nor y is 0.
  Vec2 size;
  Vec2 pivot{0.5f, 0.5f};  // which point of the widget is at the object's position; {0, 0} is the lower left corner
  Colour colour;           // a picture's tint (white leaves it as it is), or a text's colour
  float alpha = 1;         // 0 to 1; applies to this widget only, but a panel's applies to all widgets in it
  int depth = 0;  // order inside the panel, the highest on top; at equal depth, later objects in the tree are on top

  // Real time. Until then, the object's children are drawn lower by ContentPressOffset. If ContentPressOffset is 0, the
  // widget and its descendants are drawn darker instead. A copied object doesn't look pressed.
  double looksPressedUntil = 0;
  bool LooksPressedNow() const;  // false for descendants of a pressed widget, although they also look pressed
  // Design pixels. Above 0 while the widget shows a picture of its pressed state, in which the content is lower.
  virtual float ContentPressOffset() { return 0; }

  virtual void Draw(Painter&, const Matrix& /*toRealPixels*/, Colour /*tint*/) {}
  virtual Vec2 Extent() { return size; }  // the size that the widget really covers, in design pixels
  // Converts a value of `colour` to the colour that is drawn. They differ only for a label whose own colour multiplies
  // the colour of its text style.
  virtual Colour DrawnColour(Colour ownColour) { return ownColour; }

  bool isPanel = false;

  Tween FadeTo(float alpha, Seconds time);
  Tween SizeTo(Vec2 size, Seconds time);
  Tween TintTo(Colour colour, Seconds time);

  FIELDS(Widget, Component, size, pivot, colour, alpha, depth)
};

// A group of widgets. Its alpha and clipping apply to everything in it. Its widgets are drawn together at its depth,
// but an inner panel has a depth of its own.
class Panel : public Widget {
 public:
  Panel() { isPanel = true; }
  bool clip = false;                    // hides content outside the panel and ignores touches there
  bool Overlaps(Widget& widget) const;  // for tests: whether a part of the widget is inside this panel's size
  FIELDS(Panel, Widget, clip)
};

// Returns the widget that represents the object, for example when its size is needed: the first enabled one on the
// object or its descendants, in most templates the background. Skips panels without a size, which only group widgets.
Widget* MainWidgetInTree(const Object& object);

}  // namespace engine
