#include "widgets/scene_parts.h"

#include "core/localizing.h"

namespace plazio {

COMPONENT(ChildPrefab)
COMPONENT(Slot)
COMPONENT(OnClickEvent)
COMPONENT(AnimatorController)
COMPONENT(BasicScrollview)

void Slot::OnCreated() {
  if (!needs.empty() && !ClassInfo::Named(needs)) return;
  if (const Object* found = Templates::current->Find(part)) Clone(*found, &object);
}
void ChildPrefab::OnCreated() { Clone(*prefab.prototype, &object).SetWorldPosition({}); }

}  // namespace plazio
