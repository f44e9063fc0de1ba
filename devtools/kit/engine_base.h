// The life of the app as events, for objects that are no components; and a host for routines that belong to nobody:
// EngineBase::Instance()->Start(…).
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class EngineBase : public MonoSingleton<EngineBase> {
 public:
  // The target's own steps of these names run with the hub's, until the target is gone.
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

// ---- small things for scenes
class DontDestroyComponent : public Component {
 public:
  void OnCreated() override { object.KeepAcrossScenes(); }
  FIELDS(DontDestroyComponent, Component)
};

class DestroySelf : public Component {  // <Button calls="DestroyThisObject"/> below it ends it
 public:
  void DestroyThisObject() { object.Destroy(); }
  FIELDS(DestroySelf, Component, DestroyThisObject)
};

}  // namespace plazio
