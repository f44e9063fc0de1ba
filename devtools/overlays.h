// Overlays of the developers' scenes: a menu of all scenes, the state of the popup manager, and the console.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Adds the console to every scene. The back key opens the menu of scenes, which begins with `firstInMenu`.
void AddOverlays(const std::string& firstInMenu);

class JumpScene : public Component {  // the menu of scenes
 public:
  bool isShow = false;
  // First removes PopupManager and BrovikCoreInspector (console and server connection), so that the new scene creates
  // them again. Keeps both if the current scene is the first in the menu.
  static void ResetManagersAndOpenScene(const std::string& scene);

 private:
  void OnDebugGui() override;
  FIELDS(JumpScene, Component, isShow)
};

// Shows the used memory, the open and waiting popups, and buttons that open and close sample popups.
class PopupManagerTest : public Component {
 public:
  bool isEnableGUI = false;  // whether the overlay is visible

 private:
  void OnDebugGui() override;
  FIELDS(PopupManagerTest, Component, isEnableGUI)
};

class OpenMenuOnBackKey : public Component {  // opens the menu with the back key, unless a popup is open
  void OnFrame() override;
  FIELDS(OpenMenuOnBackKey, Component)
};

class OpenConsole : public Component {  // keeps the console open in scenes that show their results in the log
  void OnFirstFrame() override;
  void OnInactive() override;
  FIELDS(OpenConsole, Component)
};

}  // namespace plazio
