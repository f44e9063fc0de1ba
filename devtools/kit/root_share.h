// The parent of screens that live longer than their scene.
#pragma once
#include "toolkit/base_controller.h"

namespace plazio {

class UIRootShare : public MonoSingleton<UIRootShare> {
 public:
  void AddViewController(BaseController& controller);  // also adds its view; both keep their position on the screen
  FIELDS(UIRootShare, Component)
};

}  // namespace plazio
