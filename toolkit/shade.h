// Dims everything below it, on the whole screen. <Shade.TouchArea colour="0d0504b8"/> also blocks touches.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class Shade : public Widget {
 public:
  Vec2 Extent() override { return Screen::current->VisibleSize(); }
  void Draw(Painter& painter, const Matrix& at, Colour tint) override;
  FIELDS(Shade, Widget)
};

class FullScreenScaler : public Component {  // scales a picture so that it just covers the whole screen
 public:
  void OnFrame() override;
  FIELDS(FullScreenScaler, Component)
};

// Moves its object on screens that are longer than the design, such as those of phones.
class LongScreenOffset : public Component {
 public:
  void OnFrame() override;

 private:
  Vec2 offset_, appliedOffset_;  // movement on a screen of 19.5:9; less on shorter screens
  FIELDS(LongScreenOffset, Component, offset_)
};

class SceneFade : public SingletonDontDestroy<SceneFade> {  // fades each new scene in from a dark screen
 public:
  void OnActive() override;

 private:
  void FadeIn(const std::string&);
  Ref<Shade> dark_;
  FIELDS(SceneFade, Component, dark_)
};

}  // namespace plazio
