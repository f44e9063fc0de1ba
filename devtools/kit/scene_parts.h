// Small components for objects in a scene. The app does not use them.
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
  void OnClick() { onClickDelegate(); }  // the button has been clicked
  void OnActive() override { ListenUntilInactive(object.Get<Button>()->clicked, &OnClickEvent::OnClick); }
  FIELDS(OnClickEvent, Component)
};

// Opens a scene: <Sprite.Button.LoadSceneOnClick sceneName="LobbyScene" …/>
class LoadSceneOnClick : public Component {
 public:
  std::string sceneName;
  void OnActive() override;

 private:
  void OnClickLoadScene();
  FIELDS(LoadSceneOnClick, Component, sceneName)
};

class UICenterOnChildExtend : public CenterOnChild {  // can also move to the next child and back
 public:
  // These need a `targetChild`. If the player has not scrolled yet, call CenterChildNearestToStop first.
  bool IsCanMoveNext() const { return targetChild->SiblingIndex() + 1 < Count(); }
  bool IsCanMovePrevious() const { return targetChild->SiblingIndex() > 0; }

  void MoveNext() { Move(1); }       // only call it if IsCanMoveNext()
  void MovePrevious() { Move(-1); }  // only call it if IsCanMovePrevious()

 private:
  // The number of children, also inactive ones.
  int Count() const { return static_cast<int>(object.Children().size()); }
  // Moves to the child that is `offset` places after `targetChild`.
  void Move(int offset) { CenterOn(*object.Children()[targetChild->SiblingIndex() + offset]); }
  FIELDS(UICenterOnChildExtend, CenterOnChild)
};

// Not used by the app. Starts the analytics service with the key and version from the scene, and reports pauses of the
// app to it.
class ZeltoAnalyticsManager : public Component {
 public:
  void OnFirstFrame() override;
  void OnPause(bool isPaused) override;

 private:
  std::string appKey_, version_;
  FIELDS(ZeltoAnalyticsManager, Component, appKey_, version_)
};

class AdsManager : public SingletonDontDestroy<AdsManager> {  // does nothing; only marks an object
  FIELDS(AdsManager, Component)
};
class AnimatorController : public Component {  // does nothing; only marks an object
 public:
  void TestAnimate() {}  // does nothing
  FIELDS(AnimatorController, Component)
};
class BasicScrollview : public Component {  // does nothing; only marks an object
  FIELDS(BasicScrollview, Component)
};
class RoomCommonData : public Component {  // does nothing; only marks an object
  FIELDS(RoomCommonData, Component)
};

}  // namespace plazio
