// The parent of screens that live longer than their scene.
#pragma once
#include "toolkit/base_controller.h"

namespace plazio {

class UIRootShare : public MonoSingleton<UIRootShare> {
 public:
  void AddViewController(BaseController& controller);  // adds its view, too; both keep their place on the screen
  FIELDS(UIRootShare, Component)
};

}  // namespace plazio
