// Panels over the game: a menu of scenes, and what the popup manager holds.
#pragma once
#include "engine/engine.h"

namespace plazio {

class JumpScene : public Component {  // from any scene but the first one, the next starts with managers of its own
 public:
  bool isShow = false;

 private:
  void OnDebugGui() override;
  static void LeaveScene();
  FIELDS(JumpScene, Component, isShow)
};

class PopupManagerTest : public Component {
 public:
  bool isEnableGUI = false;

 private:
  void OnDebugGui() override;
  FIELDS(PopupManagerTest, Component, isEnableGUI)
};

}  // namespace plazio
