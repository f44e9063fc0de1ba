#include "widgets/template_slot.h"

#include "core/localizing.h"

namespace plazio {

COMPONENT(TemplateSlot)

void TemplateSlot::OnCreated() {
  if (!requiredClass.empty() && !ClassInfo::FindClass(requiredClass)) return;
  if (const Object* found = Templates::current->FindOrLoad(part)) Clone(*found, &object);
}

}  // namespace plazio
