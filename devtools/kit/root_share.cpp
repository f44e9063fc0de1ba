#include "devtools/kit/root_share.h"

namespace plazio {

COMPONENT(UIRootShare)

void UIRootShare::AddViewController(BaseController& controller) {
  controller.object.SetParent(object, KeepPlace);
  Object& view = *controller.viewGameObject;
  view.SetParent(controller.object, KeepPlace);
  view.scale = {1, 1, 1};
}

}  // namespace plazio
