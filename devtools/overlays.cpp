#include "devtools/overlays.h"

#include <malloc.h>

#include <filesystem>

#include "engine/run/debug_gui.h"
#include "toolkit/brovik_core_inspector.h"
#include "toolkit/logger.h"
#include "toolkit/popup_manager.h"
#include "toolkit/ui_console.h"

namespace plazio {

COMPONENT(JumpScene)
COMPONENT(PopupManagerTest)
COMPONENT(OpenMenuOnBackKey)
COMPONENT(OpenConsole)

static void AddConsole() {  // Three fingers or the middle mouse button open the console.
  if (!BrovikCoreInspector::HasInstance()) {
    auto& core = NewObject(Stage::current->PersistentRoot(), "BrovikCoreInspector").Add<BrovikCoreInspector>();
    core.consoleObject.prototype = Templates::current->Get("UIConsole");
    core.devServer.configUrl = "http://127.0.0.1:8080/config";  // the local portal, started by ./dev portal
  }
  BrovikCoreInspector::Instance()->SetUIConsoleMode(1);  // above 0, so that the console can be opened
}

void AddOverlays(const std::string& firstInMenu) {
  auto& scenes = Packages::current->devtoolsScenes;
  scenes = {firstInMenu};
  for (const std::filesystem::path path : Packages::current->FilePathsIn("devtools")) {
    if (path.parent_path() == "scenes" && path.stem() != firstInMenu) scenes.push_back(path.stem());
  }
  Stage::current->onSceneLoaded.Add([](const std::string&) { AddConsole(); });
  NewObject(Stage::current->PersistentRoot()).Add<OpenMenuOnBackKey>();
}

void JumpScene::OnDebugGui() {
  if (!isShow) return;
  const auto& scenes = Packages::current->devtoolsScenes;
  constexpr float width = 400, height = 30;  // size of a button
  for (size_t i = 0; i < scenes.size(); ++i) {
    const DebugGui::Rect area{DebugGui::ScreenSize().x / 2 - width / 2, height * i, width, height};
    if (DebugGui::Button(area, Format("[{0} : {1}]", i, scenes[i]))) ResetManagersAndOpenScene(scenes[i]);
  }
}

void JumpScene::ResetManagersAndOpenScene(const std::string& scene) {
  auto remove = [](Component& manager) {
    Logger::Info("Removed [" + manager.object.name + "]");
    manager.object.DestroyAtFrameEnd();
  };
  const bool isCurrentSceneFirstInMenu = Packages::current->CurrentDevtoolsSceneIndex() == 0;
  if (!isCurrentSceneFirstInMenu) {
    Stage::current->ForEach<BrovikCoreInspector>(remove, /*includeInactive=*/true);
    Stage::current->ForEach<PopupManager>(remove, /*includeInactive=*/true);
  }
  Stage::current->LoadScene(scene);
}

void OpenMenuOnBackKey::OnFrame() {
  const bool hasPopup = PopupManager::HasInstance() && !PopupManager::Instance()->Showing().empty();
  if (Keys::WasBackReleased() && !hasPopup) JumpScene::ResetManagersAndOpenScene("MenuScene");
}

void OpenConsole::OnFirstFrame() { UIConsole::Instance()->visible = true; }
void OpenConsole::OnInactive() {
  if (UIConsole::HasInstance()) UIConsole::Instance()->visible = false;
}

void PopupManagerTest::OnDebugGui() {
  if (!isEnableGUI) return;
  constexpr float left = 10, width = 400;
  float y = 10;
  auto showText = [&](const std::string& text, const DebugTextStyle& style) {
    const float height = DebugGui::TextHeight(text, width, style);
    DebugGui::Text({left, y, width, height}, text, style);
    y += height;
  };
  auto showButton = [&](const char* caption) {
    const bool wasPressed = DebugGui::Button({left, y, width, 40}, caption);
    y += 44;
    return wasPressed;
  };
  const DebugTextStyle textStyle{.colour = {0, 0, 0}, .align = TextAlign::Left};
  const DebugTextStyle headingStyle{.size = 20, .colour = {255, 0, 0}, .align = TextAlign::Left};

  const auto memory = mallinfo2();
  const size_t usedHeap = memory.uordblks, heapSize = memory.arena, mappedMemory = memory.hblkhd;
  auto usageText = [](const char* name, size_t used, size_t size) {
    char text[80];
    std::snprintf(text, sizeof text, "%s:%zu/%zu kb(%.1f%%)\n", name, used / 1024, size / 1024,
                  size ? 100. * double(used) / double(size) : 0);
    return std::string(text);
  };
  showText(usageText("mono", usedHeap, heapSize) + usageText("total", usedHeap + mappedMemory, heapSize + mappedMemory),
           textStyle);

  auto& manager = *PopupManager::Instance();
  if (showButton("hide popup")) manager.HideHighestOne();
  if (showButton("show popup - Sample")) manager.Show("SamplePopup");
  if (showButton("show popup - select not exist file")) manager.Show("NOT_EXIST_FILE");
  if (showButton("reserve Popup - SamplePopup")) manager.Reserve("SamplePopup");
  showText("==== Reserved Popup List ====", headingStyle);
  for (const std::string& name : manager.Waiting()) showText("[" + name + "]", textStyle);
  showText("==== Showing Popup List ====", headingStyle);
  const auto& showing = manager.Showing();
  for (size_t i = showing.size(); i-- > 0;) {
    if (!showing[i]) continue;
    const char* format = showing[i]->seq < 10 ? "[0{0}] {1}" : "[{0}] {1}";
    showText(Format(format, showing[i]->seq, showing[i]->object.name), textStyle);
  }
}

}  // namespace plazio
