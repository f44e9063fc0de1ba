// Something that a finger takes along, and lets go on another one of its kind.
#pragma once
#include "engine/screen/touch.h"

namespace engine {

class Drag : public TouchArea {
 public:
  Event<> began, ended;  // once each; a drag also ends when this is switched off, and by LetGo()
  Event<Vec2> dragged;   // it has followed the finger, which is here, in the units of the scene
  Event<Drag&> dropped;  // another one was let go on this; the other one hears `ended` afterwards

  float Pull(Vec2 way) override { return way.Length(); }
  void OnDragBegan(const Finger& finger) override;
  void OnDrag(const Finger& finger) override;
  void OnDragEnded(const Finger& finger, bool lifted) override;

 private:
  Vec2 last_;  // the finger's place
  FIELDS(Drag, TouchArea)
};

}  // namespace engine
