#include "widgets/template_slot.h"

#include "core/localizing.h"

namespace plazio {

COMPONENT(TemplateSlot)

void TemplateSlot::OnCreated() {
  if (!requiredClass.empty() && !ClassInfo::FindClass(requiredClass)) return;
  if (const Object* prototype = Templates::current->FindOrLoad(part)) Clone(*prototype, &object);
}

}  // namespace plazio
