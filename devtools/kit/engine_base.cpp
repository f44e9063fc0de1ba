#include "devtools/kit/engine_base.h"

namespace plazio {

COMPONENT(EngineBase)
COMPONENT(DontDestroyComponent)
COMPONENT(DestroySelf)

void EngineBase::BindEngineLifeCycleFunc(Component& target) {
  const auto engineBase = Instance();
  if (!engineBase) return;
  engineBase->onStart.Add(&target, &Component::OnFirstFrame);
  engineBase->onUpdate.Add(&target, &Component::OnFrame);
  engineBase->onEnable.Add(&target, &Component::OnActive);
  engineBase->onDisable.Add(&target, &Component::OnInactive);
  engineBase->onApplicationQuit.Add(&target, &Component::OnQuit);
  engineBase->onApplicationPause.Add(&target, &Component::OnPause);
}

}  // namespace plazio
