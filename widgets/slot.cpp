#include "widgets/slot.h"

#include "core/localizing.h"

namespace plazio {

COMPONENT(Slot)

void Slot::OnCreated() {
  if (!needs.empty() && !ClassInfo::Named(needs)) return;
  if (const Object* found = Templates::current->Find(part)) Clone(*found, &object);
}

}  // namespace plazio
