// Overlays of the developers' scenes: a menu of all scenes, the state of the popup manager, and the console.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Adds the console to every scene. The back key leads to the menu, which lists all scenes.
void AddOverlays(const std::string& firstScene);

class JumpScene : public Component {  // the menu of scenes
 public:
  bool isShow = false;
  // Also removes the popup manager and the console, so that the next scene creates its own. Only those of the first
  // scene stay.
  static void LoadScene(const std::string& scene);

 private:
  void OnDebugGui() override;
  FIELDS(JumpScene, Component, isShow)
};

// Shows the popups that are open or waiting, with buttons that open and close sample popups.
class PopupManagerTest : public Component {
 public:
  bool isEnableGUI = false;

 private:
  void OnDebugGui() override;
  FIELDS(PopupManagerTest, Component, isEnableGUI)
};

class BackToMenu : public Component {  // opens the menu with the back key, unless a popup is open
  void OnFrame() override;
  FIELDS(BackToMenu, Component)
};

class OpenConsole : public Component {  // for scenes that show their results in the log
  void OnFirstFrame() override;
  void OnInactive() override;
  FIELDS(OpenConsole, Component)
};

}  // namespace plazio
