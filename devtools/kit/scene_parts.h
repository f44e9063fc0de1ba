// Small things that a scene can attach to its objects.
#pragma once
#include "engine/engine.h"

namespace plazio {

class ChildPrefab : public Component {  // puts a copy of its template below it, in the middle of the world
 public:
  Template prefab;
  void OnCreated() override;
  FIELDS(ChildPrefab, Component, prefab)
};

class OnClickEvent : public Component {  // stands beside a Button
 public:
  Event<> onClickDelegate;
  void OnClick() { onClickDelegate(); }
  void OnActive() override { Listen(object.Get<Button>()->clicked, &OnClickEvent::OnClick); }
  FIELDS(OnClickEvent, Component)
};

// These only mark an object.
class AnimatorController : public Component {
 public:
  void TestAnimate() {}
  FIELDS(AnimatorController, Component)
};
class BasicScrollview : public Component {
  FIELDS(BasicScrollview, Component)
};
class RoomCommonData : public Component {
  FIELDS(RoomCommonData, Component)
};

}  // namespace plazio
