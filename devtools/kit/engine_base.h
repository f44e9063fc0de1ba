// Has an event for each step of the app's life cycle, for objects that are not components. Also runs routines that
// belong to no component: EngineBase::Instance()->Start(…).
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class EngineBase : public MonoSingleton<EngineBase> {
 public:
  // Calls the target's life-cycle functions together with those of the EngineBase, until the target is destroyed.
  static void BindEngineLifeCycleFunc(Component& target);

  Event<> onAwake, onStart, onUpdate, onEnable, onDisable, onApplicationQuit;
  Event<bool> onApplicationPause;

  void AwakeEx() override { onAwake(); }
  void OnFirstFrame() override { onStart(); }
  void OnFrame() override { onUpdate(); }
  void OnActive() override { onEnable(); }
  void OnInactive() override { onDisable(); }
  void OnQuit() override { onApplicationQuit(); }
  void OnPause(bool paused) override { onApplicationPause(paused); }
  FIELDS(EngineBase, Component)
};

// ---- small components for scenes
class DontDestroyComponent : public Component {
 public:
  void OnCreated() override { object.KeepAcrossScenes(); }
  FIELDS(DontDestroyComponent, Component)
};

class DestroySelf : public Component {  // for a descendant <Button calls="DestroyThisObject"/>
 public:
  void DestroyThisObject() { object.Destroy(); }
  FIELDS(DestroySelf, Component, DestroyThisObject)
};

}  // namespace plazio
