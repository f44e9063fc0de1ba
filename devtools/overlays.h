// What lies over the developers' scenes: a menu of them, what the popup manager holds, and the console.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Every scene gets the console, the menu lists them all, and the back key leads to it.
void BringOverlays(const std::string& firstScene);

class JumpScene : public Component {  // from any scene but the first one, the next starts with managers of its own
 public:
  bool isShow = false;
  static void LoadScene(const std::string& scene);

 private:
  void OnDebugGui() override;
  FIELDS(JumpScene, Component, isShow)
};

class PopupManagerTest : public Component {
 public:
  bool isEnableGUI = false;

 private:
  void OnDebugGui() override;
  FIELDS(PopupManagerTest, Component, isEnableGUI)
};

class BackToMenu : public Component {  // with the back key, while no popup takes it
  void OnFrame() override;
  FIELDS(BackToMenu, Component)
};

class OpenConsole : public Component {  // for scenes whose log is what one looks at
  void OnFirstFrame() override;
  void OnInactive() override;
  FIELDS(OpenConsole, Component)
};

}  // namespace plazio
