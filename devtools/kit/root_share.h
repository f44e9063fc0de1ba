// The parent of screens that live longer than their scene.
#pragma once
#include "toolkit/base_controller.h"

namespace plazio {

// Not used by the app. Its descendants stay when another scene opens.
class UIRootShare : public MonoSingleton<UIRootShare> {
 public:
  // Also adds the controller's view. Both keep their position on the screen, but the view's scale is reset.
  void AddViewController(BaseController& controller);
  FIELDS(UIRootShare, Component)
};

}  // namespace plazio
