// The parent of screens that stay when another scene opens. The app does not use it.
#pragma once
#include "toolkit/base_controller.h"

namespace plazio {

class UIRootShare : public MonoSingleton<UIRootShare> {
 public:
  // Adds the controller and its view. Both keep their position on the screen, but the view's scale is reset.
  void AddViewController(BaseController& controller);
  FIELDS(UIRootShare, Component)
};

}  // namespace plazio
