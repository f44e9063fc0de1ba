// What is drawn: a rectangle with a colour and a place in the order. Panels group widgets.
#pragma once
#include "engine/stage/component.h"

namespace engine {

class Painter;

class Widget : public Component {
 public:
  Widget() { asWidget = this; }
  Vec2 size;               // design pixels; 0: as large as what it shows
  Vec2 pivot{0.5f, 0.5f};  // which point of the rectangle stands on the object's place
  Colour colour;
  float alpha = 1;
  int depth = 0;  // order inside the panel; equal depths follow the tree

  // Until this moment of the real time it looks as if a finger held it down, with all below it: it sinks onto its lip,
  // or it is darker. Only for the eye: nothing moves, and copies do not keep it.
  double pressedUntil = 0;
  bool LooksPressed() const;
  virtual float PressOffset() { return 0; }  // how far it sinks, in design pixels; 0 for what has none

  virtual void Draw(Painter&, const Matrix&, Colour) {}     // the matrix gives real pixels, the colour is faded already
  virtual Vec2 Extent() { return size; }                    // what it covers
  virtual Colour ResolveTint(Colour tint) { return tint; }  // what a factor to a style's colour comes to

  bool isPanel = false;

  Tween FadeTo(float alpha, Seconds time);
  Tween SizeTo(Vec2 size, Seconds time);
  Tween TintTo(Colour colour, Seconds time);

  FIELDS(Widget, Component, size, pivot, colour, alpha, depth)
};

class Panel : public Widget {  // its depth, alpha and clipping hold for all widgets below
 public:
  Panel() { isPanel = true; }
  bool clip = false;
  bool Shows(Widget& widget) const;  // at least a part of it lies inside this panel's size
  FIELDS(Panel, Widget, clip)
};

// What stands for an object where its size counts: the first widget on it or below it that is switched on, in most
// templates the background. A panel without a size only groups.
Widget* MainWidgetOf(const Object& object);

}  // namespace engine
