#include "devtools/kit/engine_base.h"

namespace plazio {

COMPONENT(EngineBase)
COMPONENT(DontDestroyComponent)
COMPONENT(DestroySelf)

void EngineBase::BindEngineLifeCycleFunc(Component& target) {
  const auto hub = Instance();
  if (!hub) return;
  hub->onStart.Add(&target, &Component::OnFirstFrame);
  hub->onUpdate.Add(&target, &Component::OnFrame);
  hub->onEnable.Add(&target, &Component::OnActive);
  hub->onDisable.Add(&target, &Component::OnInactive);
  hub->onApplicationQuit.Add(&target, &Component::OnQuit);
  hub->onApplicationPause.Add(&target, &Component::OnPause);
}

}  // namespace plazio
