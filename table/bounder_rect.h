// A frame around a group of rectangles, such as the cards of a hand, that doesn't overlap its neighbours. The frame,
// the group and the neighbours must have the same parent object.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Fits a frame around a group of widgets.
class BounderRect : public Component {
 public:
  struct Box {
    Vec2 low, high;
    Vec2 Middle() const { return (low + high) * 0.5f; }
    Vec2 Size() const { return high - low; }
  };
  std::vector<Ref<Widget>> childs;                // what the frame encloses
  std::vector<Ref<Widget>> outSidesObject;        // what the frame must not overlap
  bool isHorizontal = false, isVertical = false;  // whether its width and its height shrink to avoid an overlap

  // Fits the frame to the group. Call it after each change of the group. Returns the frame's rectangle, relative to
  // this object.
  virtual Box SetPadding();

 protected:
  Ref<Widget> bounder_;  // the frame

 private:
  void SetFrame(const Box& box);
  FIELDS(BounderRect, Component, childs, outSidesObject, isHorizontal, isVertical, bounder_)
};

}  // namespace plazio
