// A frame around a group of rectangles, such as a player's cards. It can shrink so that it doesn't overlap its
// neighbours. The frame, the group and the neighbours must have the same parent object.
#pragma once
#include "engine/engine.h"

namespace plazio {

class BounderRect : public Component {
 public:
  struct Box {
    Vec2 low, high;  // lower left and upper right corner
    Vec2 Middle() const { return (low + high) * 0.5f; }
    Vec2 Size() const { return high - low; }
  };
  std::vector<Ref<Widget>> childs;          // the group; SetPadding needs at least one
  std::vector<Ref<Widget>> outSidesObject;  // the neighbours in the same row (isHorizontal) or column (isVertical)
  bool isHorizontal = false;                // whether the frame's width shrinks to avoid an overlap
  bool isVertical = false;                  // the same for the height

  // Fits the frame to the group. Call it after each change of the group. Returns the frame's rectangle, relative to
  // this object.
  virtual Box SetPadding();

 protected:
  Ref<Widget> bounder_;  // the frame

 private:
  void FitFrameTo(const Box& box);
  FIELDS(BounderRect, Component, childs, outSidesObject, isHorizontal, isVertical, bounder_)
};

}  // namespace plazio
