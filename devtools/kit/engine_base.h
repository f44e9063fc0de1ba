// Life-cycle events and routines for code that is not a component, and two small components for scenes.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

// Raises an event for each step of the app's life cycle. Also runs routines that belong to no component:
// EngineBase::Instance()->Start(…).
class EngineBase : public MonoSingleton<EngineBase> {
 public:
  // Unused. Calls the target's life-cycle functions together with those of the EngineBase, until the target is
  // destroyed. The engine also calls them, so an active target gets OnFrame twice in each frame.
  static void BindEngineLifeCycleFunc(Component& target);

  // onAwake and the first onEnable are raised before a handler can be added.
  Event<> onAwake, onStart, onUpdate, onEnable, onDisable, onApplicationQuit;
  Event<bool> onApplicationPause;  // false when the app continues

  void AwakeEx() override { onAwake(); }
  void OnFirstFrame() override { onStart(); }
  void OnFrame() override { onUpdate(); }
  void OnActive() override { onEnable(); }
  void OnInactive() override { onDisable(); }
  void OnQuit() override { onApplicationQuit(); }
  void OnPause(bool paused) override { onApplicationPause(paused); }
  FIELDS(EngineBase, Component)
};

class DontDestroyComponent : public Component {  // keeps its object when another scene opens
 public:
  void OnCreated() override { object.KeepAcrossScenes(); }
  FIELDS(DontDestroyComponent, Component)
};

// Destroys its object after a tap on a button inside: <Button calls="DestroyThisObject"/>
class DestroySelf : public Component {
 public:
  void DestroyThisObject() { object.DestroyAtFrameEnd(); }
  FIELDS(DestroySelf, Component, DestroyThisObject)
};

}  // namespace plazio
