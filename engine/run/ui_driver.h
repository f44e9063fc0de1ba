// Drives the whole program with a finger, as a player would, for tests and demonstrations.
// A Demo shows a feature of a module. Demos are in files such as demo.cpp, which are built as separate modules:
//   const Demo safe("safe", [](UIDriver& driver) { driver.Tap("safe"); … driver.SaveScreenshotIfRequested("safe"); });
#pragma once
#include <cstdio>
#include <cstdlib>
#include <map>

#include "engine/run/test_finger.h"
#include "engine/screen/screen.h"
#include "engine/services/storage.h"
#include "engine/stage/stage.h"
#include "engine/widgets/button.h"

namespace engine {

// PLAZIO_SCENE_SIZE=2340x1080 sets the screen's size. PLAZIO_SCENE_ENGLISH=1 stores English in the preferences.
inline void ApplyRequestedSizeAndLanguage(Screen& screen) {
  int width = 0, height = 0;
  const char* size = std::getenv("PLAZIO_SCENE_SIZE");
  if (size && std::sscanf(size, "%dx%d", &width, &height) == 2) screen.SetSize(width, height);
  constexpr int english = 10;  // its value in the settings
  if (std::getenv("PLAZIO_SCENE_ENGLISH")) Preferences::Set("LanguageSetting", english);
}

class UIDriver {
 public:
  virtual ~UIDriver() = default;
  virtual void RunFrame() = 0;

  // Runs frames until the condition holds. After the timeout, requests the screenshot "stuck" and throws.
  void RunUntil(const char* what, const std::function<bool()>& condition, Seconds timeout = 160s) {
    const double end = RealTime() + timeout.count();
    while (!condition()) {
      if (RealTime() > end) {
        SaveScreenshotIfRequested("stuck");
        throw std::runtime_error(std::string("timed out: ") + what);
      }
      RunFrame();
    }
  }
  void RunFor(Seconds seconds) {
    const double end = RealTime() + seconds.count();
    while (RealTime() < end) RunFrame();
  }
  void SaveScreenshotIfRequested(const std::string& name) {
    if (saveScreenshot) saveScreenshot(name);
  }
  std::function<void(const std::string& name)> saveScreenshot;  // may be empty

  // The object has to exist, but it may be inactive.
  static Object& Find(const char* objectName) { return *Stage::current->Find(objectName); }
  static bool IsObjectActive(const char* objectName) {
    Object* object = Stage::current->Find(objectName);
    return object && object->IsActive();
  }
  static bool IsInScene(std::string_view sceneName) { return Stage::current->SceneName() == sceneName; }
  void Tap(const char* objectName) {  // waits until the object is active
    RunUntil(objectName, [&] { return IsObjectActive(objectName); });
    RunFor(1s);  // lets animations end, such as the opening of a popup
    finger.Tap(Find(objectName));
  }
  // Waits for a usable button that calls this method, then taps it. If there are several, taps the last one in the
  // tree, which is usually on top.
  void TapButtonThatCalls(const std::string& method) {
    Ref<Button> found;
    auto findButton = [&] {
      found = nullptr;
      Stage::current->ForEach<Button>([&](Button& button) {
        if (button.calls == method && button.enabled) found = button;
      });
      return !!found;
    };
    RunUntil(method.c_str(), findButton);
    RunFor(0.6s);  // lets animations end
    finger.Tap(found->object);
  }

  TestFinger finger{1, [this] { RunFrame(); }};
};

// One demonstration. It begins and ends in the lobby, before a channel is chosen.
struct Demo {
  using Play = void (*)(UIDriver& driver);
  Demo(const char* name, Play play) { AllByName()[name] = play; }
  static std::map<std::string, Play>& AllByName() {  // filled before main(), by the constructors of demos
    static std::map<std::string, Play> all;
    return all;
  }
};

}  // namespace engine
