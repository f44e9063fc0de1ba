// What the app is told about itself and the machine under it, and the little that it asks of the system.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/stage/hook.h"

namespace engine {

enum class NetworkKind { None, Mobile, Local };

struct Device {
  // Of this build; the program sets them first of all.
  static inline std::string product, package, version;

  static std::string Platform();  // "Linux", "Android", "iOS"
  static bool IsDebugBuild();
  static std::string Id();  // the same as long as the app's folder lasts; another folder counts as another device
  struct Megabytes {
    int total, usedByApp;
  };
  static Megabytes Memory();
  static NetworkKind Network();

  struct IpAddress {
    std::string text;
    bool isIPv6;
  };
  // By the name server; the app stands still meanwhile. Throws when it fails.
  static std::vector<IpAddress> ResolveHost(const std::string& name);

  // A web page, or an app's in the phone's store. `failed`, perhaps some frames later: nothing here shows it.
  static void OpenUrl(const std::string& address, std::function<void()> failed = {});
  static void KeepScreenOn(bool on);  // the screen stays on though nobody touches it

  // In place of the system's, for tests.
  static inline PerRun<std::optional<NetworkKind>> networkOverride;
  static inline Hook<void(const std::string& address)> openUrlOverride;
};

}  // namespace engine
