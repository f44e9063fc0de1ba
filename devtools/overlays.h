// Overlays of the developers' scenes: a menu of all scenes, the state of the popup manager, and the console.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Adds the console to every scene, and lets the back key open the menu. Lists all scenes for the menu, beginning with
// `firstInMenu`, but opens none of them.
void AddMenuAndConsole(const std::string& firstInMenu);

class JumpScene : public Component {  // the menu of scenes
 public:
  bool isShow = false;  // whether the menu is visible
  // Also removes the popup manager and the console, so that the next scene creates its own. They stay only if the
  // current scene is the first one in the menu.
  static void LoadSceneWithNewManagers(const std::string& scene);

 private:
  void OnDebugGui() override;
  FIELDS(JumpScene, Component, isShow)
};

// Shows the memory in use, the popups that are open or waiting, and buttons that open and close sample popups.
class PopupManagerTest : public Component {
 public:
  bool isEnableGUI = false;  // false: shows nothing

 private:
  void OnDebugGui() override;
  FIELDS(PopupManagerTest, Component, isEnableGUI)
};

class BackToMenu : public Component {  // opens the menu with the back key, unless a popup is open
  void OnFrame() override;
  FIELDS(BackToMenu, Component)
};

class OpenConsole : public Component {  // keeps the console open in scenes that show their results in the log
  void OnFirstFrame() override;         // opens the console
  void OnInactive() override;           // closes the console
  FIELDS(OpenConsole, Component)
};

}  // namespace plazio
