#include "widgets/slot.h"

#include "core/localizing.h"

namespace plazio {

COMPONENT(Slot)

void Slot::OnCreated() {
  if (!needs.empty() && !ClassInfo::FindClass(needs)) return;
  if (const Object* found = Templates::current->FindOrLoad(part)) Clone(*found, &object);
}

}  // namespace plazio
