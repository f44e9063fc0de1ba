#include "devtools/kit/scene_parts.h"

#include "core/localizing.h"

namespace plazio {

COMPONENT(ChildPrefab)
COMPONENT(OnClickEvent)
COMPONENT(AnimatorController)
COMPONENT(BasicScrollview)
COMPONENT(RoomCommonData)

void ChildPrefab::OnCreated() { Clone(*prefab.prototype, &object).SetWorldPosition({}); }

}  // namespace plazio
