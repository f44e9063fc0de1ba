#include "devtools/kit/root_share.h"

namespace plazio {

COMPONENT(UIRootShare)

void UIRootShare::AddViewController(BaseController& controller) {
  controller.object.SetParent(object, KeepWorldTransform);
  Object& view = *controller.viewGameObject;
  view.SetParent(controller.object, KeepWorldTransform);
  view.scale = {1, 1, 1};
}

}  // namespace plazio
