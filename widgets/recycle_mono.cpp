#include "widgets/recycle_mono.h"

#include "core/localizing.h"

namespace plazio {

COMPONENT(RecycleMono)

void RecycleMono::EndUse() {
  isUsed = false;
  object.SetActive(false);
}

RecycleMono& RecycleMono::Manager::Make(Object& parent) const {
  RecycleMono& member = *Clone(*pref.prototype, &parent).Get<RecycleMono>();
  member.StartUse();
  return member;
}

RecycleMono& RecycleMono::Manager::GetFree(Object& parent, const Predicate& isPreferred) {
  std::erase_if(list_, [](auto& member) { return !member; });
  const auto isFree = [](auto& member) { return !member->isUsed; };
  auto free =
      std::ranges::find_if(list_, [&](auto& member) { return isFree(member) && isPreferred && isPreferred(*member); });
  if (free == list_.end()) free = std::ranges::find_if(list_, isFree);
  if (free == list_.end()) return *list_.emplace_back(Make(parent));
  RecycleMono& member = **free;
  member.StartUse();
  member.object.SetParent(parent, KeepWorldPosition);
  return member;
}

void RecycleMono::Manager::AllEndUse() {
  for (auto& member : std::vector(list_)) {  // a copy, because EndUse may change the list
    if (member && member->isUsed) member->EndUse();
  }
}

void RecycleMono::Manager::Clear() {
  for (auto& member : std::exchange(list_, {})) {
    if (member) member->object.DestroyNow();
  }
}

int RecycleMono::Manager::GetUpperDepth(const RecycleMono* ignoreObject) const {
  const RecycleMono* highest = nullptr;
  for (auto& member : list_) {
    if (!member || !member->isUsed || member == ignoreObject) continue;
    if (!highest || member->maxDepth > highest->maxDepth) highest = member.Get();
  }
  return highest ? highest->maxDepth : MinDepth;
}

}  // namespace plazio
