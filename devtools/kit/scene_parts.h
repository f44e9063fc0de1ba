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
  void OnClick() { onClickDelegate(); }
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
  // These functions need a `targetChild`. If the player has not scrolled yet, call CenterNearestChild first.
  bool IsCanMoveNext() const { return targetChild->SiblingIndex() + 1 < ChildCount(); }
  bool IsCanMovePrevious() const { return targetChild->SiblingIndex() > 0; }
  void MoveNext() { Move(1); }       // only allowed if IsCanMoveNext
  void MovePrevious() { Move(-1); }  // only allowed if IsCanMovePrevious

 private:
  int ChildCount() const { return static_cast<int>(object.Children().size()); }
  void Move(int offset) { CenterOn(*object.Children()[targetChild->SiblingIndex() + offset]); }
  FIELDS(UICenterOnChildExtend, CenterOnChild)
};

// Starts the analytics service with the key and version from the scene, and reports the app's pauses to it.
class ZeltoAnalyticsManager : public Component {
 public:
  void OnFirstFrame() override;
  void OnPause(bool isPaused) override;

 private:
  std::string appKey_, version_;
  FIELDS(ZeltoAnalyticsManager, Component, appKey_, version_)
};

// ---- components that do nothing and only mark an object
class AdsManager : public SingletonDontDestroy<AdsManager> {  // AdvertisementManager shows the ads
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
class RoomCommonData : public Component {  // has no data
  FIELDS(RoomCommonData, Component)
};

}  // namespace plazio
