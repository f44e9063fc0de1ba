// Components that depend on the size of the screen: a dark layer, backgrounds that cover the whole screen, and objects
// that move on wide screens. Also fades in new scenes.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

// Dims everything below it, on the whole screen. <Shade.TouchArea colour="0d0504b8"/> also blocks touches.
class Shade : public Widget {
 public:
  Vec2 Extent() override { return Screen::current->VisibleSize(); }
  void Draw(Painter& painter, const Matrix& at, Colour tint) override;
  FIELDS(Shade, Widget)
};

// Scales the picture of the same object so that it just covers the whole screen.
class FullScreenScaler : public Component {
 public:
  void OnFrame() override;
  FIELDS(FullScreenScaler, Component)
};

// Moves its object on screens that are wider than the design, such as those of most phones.
class LongScreenOffset : public Component {
 public:
  void OnFrame() override;

 private:
  Vec2 offset_;         // in design pixels, for screens of 19.5:9 or wider; narrower screens use a part of it
  Vec2 appliedOffset_;  // the part of offset_ by which the object is moved now
  FIELDS(LongScreenOffset, Component, offset_)
};

class SceneFade : public SingletonDontDestroy<SceneFade> {  // fades each new scene in from a dark screen
 public:
  void OnActive() override;

 private:
  void FadeIn(const std::string&);
  Ref<Shade> dark_;  // covers the new scene and fades out
  FIELDS(SceneFade, Component, dark_)
};

}  // namespace plazio
