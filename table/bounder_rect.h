// A frame around a group of rectangles, such as the cards of a hand, that keeps clear of its neighbours. They all have
// one parent, and so does the frame.
#pragma once
#include "engine/engine.h"

namespace plazio {

class BounderRect : public Component {
 public:
  struct Box {
    Vec2 low, high;
    Vec2 Middle() const { return (low + high) * 0.5f; }
    Vec2 Size() const { return high - low; }
  };
  std::vector<Ref<Widget>> childs;                // what it encloses
  std::vector<Ref<Widget>> outSidesObject;        // what it must not overlap
  bool isHorizontal = false, isVertical = false;  // it gives way to them sideways, up and down

  virtual Box SetPadding();  // whenever the group has changed; the frame's rectangle, from this object's own place

 protected:
  Ref<Widget> bounder_;

 private:
  void SetFrame(const Box& box);
  FIELDS(BounderRect, Component, childs, outSidesObject, isHorizontal, isVertical, bounder_)
};

}  // namespace plazio
