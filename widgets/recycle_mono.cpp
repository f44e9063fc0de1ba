#include "widgets/recycle_mono.h"

#include "core/localizing.h"

namespace plazio {

COMPONENT(RecycleMono)

void RecycleMono::EndUse() {
  isUsed = false;
  object.SetActive(false);
}

RecycleMono& RecycleMono::Manager::Create(Object& parent) const {
  RecycleMono& created = *Clone(*pref.prototype, &parent).Get<RecycleMono>();
  created.StartUse();
  return created;
}

RecycleMono& RecycleMono::Manager::ReuseOrCreate(Object& parent, const Predicate& isPreferred) {
  std::erase_if(list_, [](auto& pooled) { return !pooled; });
  const auto isFree = [](auto& pooled) { return !pooled->isUsed; };
  auto free = list_.end();
  if (isPreferred) {
    free = std::ranges::find_if(list_, [&](auto& pooled) { return isFree(pooled) && isPreferred(*pooled); });
  }
  if (free == list_.end()) free = std::ranges::find_if(list_, isFree);
  if (free == list_.end()) return *list_.emplace_back(Create(parent));
  RecycleMono& pooled = **free;
  pooled.StartUse();
  pooled.object.SetParent(parent, KeepWorldTransform);
  return pooled;
}

void RecycleMono::Manager::AllEndUse() {
  for (auto& pooled : std::vector(list_)) {  // a copy, because EndUse may change the list
    if (pooled && pooled->isUsed) pooled->EndUse();
  }
}

void RecycleMono::Manager::Clear() {
  for (auto& pooled : std::exchange(list_, {})) {
    if (pooled) pooled->object.DestroyNow();
  }
}

int RecycleMono::Manager::GetUpperDepth(const RecycleMono* ignoreObject) const {
  const RecycleMono* highest = nullptr;
  for (auto& pooled : list_) {
    if (!pooled || !pooled->isUsed || pooled == ignoreObject) continue;
    if (!highest || pooled->maxDepth > highest->maxDepth) highest = pooled.Get();
  }
  return highest ? highest->maxDepth : MinDepth;
}

}  // namespace plazio
