// A root for screens that outlive their scene.
#pragma once
#include "toolkit/base_controller.h"

namespace plazio {

class UIRootShare : public MonoSingleton<UIRootShare> {
 public:
  void AddViewController(BaseController& controller);  // and its view; both stay where they are on the screen
  FIELDS(UIRootShare, Component)
};

}  // namespace plazio
