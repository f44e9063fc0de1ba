// Dims all that lies below it, from edge to edge of the screen: <Shade.TouchArea colour="0d0504b8"/> also keeps fingers
// away from it.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class Shade : public Widget {
 public:
  Vec2 Extent() override { return Screen::current->VisibleSize(); }
  void Draw(Painter& painter, const Matrix& at, Colour tint) override;
  FIELDS(Shade, Widget)
};

class CoverScreen : public Component {  // keeps a picture just large enough to leave no edge of the screen free
 public:
  void OnFrame() override;
  FIELDS(CoverScreen, Component)
};

class OnLongScreen : public Component {  // stands elsewhere on screens longer than the design, as phones have them
 public:
  void OnFrame() override;

 private:
  Vec2 by_, appliedOffset_;  // on a screen of 19.5:9; less on shorter ones
  FIELDS(OnLongScreen, Component, by_)
};

class SceneFade : public SingletonDontDestroy<SceneFade> {  // scenes come out of the dark
 public:
  void OnActive() override;

 private:
  void FadeIn(const std::string&);
  Ref<Shade> dark_;
  FIELDS(SceneFade, Component, dark_)
};

}  // namespace plazio
