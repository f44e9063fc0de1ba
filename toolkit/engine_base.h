// The life of the app as events, for objects that are no components; and a host for routines that belong to nobody:
// EngineBase::Instance()->Start(…).
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class EngineBase : public MonoSingleton<EngineBase> {
 public:
  Event<> onStart, onUpdate, onEnable, onDisable, onApplicationQuit;
  Event<bool> onApplicationPause;

  void OnFirstFrame() override { onStart(); }
  void OnFrame() override { onUpdate(); }
  void OnActive() override { onEnable(); }
  void OnInactive() override { onDisable(); }
  void OnQuit() override { onApplicationQuit(); }
  void OnPause(bool paused) override { onApplicationPause(paused); }
  FIELDS(EngineBase, Component)
};

}  // namespace plazio
