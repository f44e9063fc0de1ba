// Small components for objects in a scene.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class ChildPrefab : public Component {  // adds a copy of its template as a child, at the world's origin
 public:
  TemplateRef prefab;
  void OnCreated() override;
  FIELDS(ChildPrefab, Component, prefab)
};

class OnClickEvent : public Component {  // reports clicks on the Button of the same object
 public:
  Event<> onClickDelegate;
  void OnClick() { onClickDelegate(); }
  void OnActive() override { Listen(object.Get<Button>()->clicked, &OnClickEvent::OnClick); }
  FIELDS(OnClickEvent, Component)
};

class LoadSceneOnClick : public Component {  // <Sprite.Button.LoadSceneOnClick sceneName="LobbyScene" …/>
 public:
  std::string sceneName;
  void OnActive() override;

 private:
  void OnClickLoadScene();
  FIELDS(LoadSceneOnClick, Component, sceneName)
};

class UICenterOnChildExtend : public CenterOnChild {  // can also move to the next child and back
 public:
  bool IsCanMoveNext() const { return centeredChild->SiblingIndex() + 1 < Count(); }
  bool IsCanMovePrevious() const { return centeredChild->SiblingIndex() > 0; }
  // Call these two only if there is a child to move to.
  void MoveNext() { Move(1); }
  void MovePrevious() { Move(-1); }

 private:
  int Count() const { return static_cast<int>(object.Children().size()); }
  void Move(int offset) { CenterOn(*object.Children()[centeredChild->SiblingIndex() + offset]); }
  FIELDS(UICenterOnChildExtend, CenterOnChild)
};

// Starts the analytics service with the key and version from the scene, and reports pauses of the app to it.
class ZeltoAnalyticsManager : public Component {
 public:
  void OnFirstFrame() override;
  void OnPause(bool isPaused) override;

 private:
  std::string appKey_, version_;
  FIELDS(ZeltoAnalyticsManager, Component, appKey_, version_)
};

// These components do nothing. They only mark an object.
class AdsManager : public SingletonDontDestroy<AdsManager> {
  FIELDS(AdsManager, Component)
};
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
