// Information about the app and the device, and a few requests to the operating system.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/stage/hook.h"

namespace engine {

enum class NetworkKind { None, Mobile, WifiOrCable };

struct Device {
  // Set by the program before it calls anything else. `appId` is the app's id in the stores, such as
  // "com.example.game".
  static inline std::string appName, appVersion, appId;

  static std::string Platform();  // "Linux", "Android", "iOS"
  static bool IsDebugBuild();
  static std::string InstallationId();  // random; changes if the app's data folder is deleted
  struct MemoryUse {
    int totalDeviceMegabytes, usedByAppMegabytes;
  };
  static MemoryUse Memory();
  static NetworkKind Network();  // does not check whether the Internet can be reached

  struct ResolvedAddress {
    std::string text;  // "203.0.113.7"
    bool isIPv6;
  };
  // Blocks the app until DNS replies. Throws if the host is not found.
  static std::vector<ResolvedAddress> ResolveHostBlocking(const std::string& name);

  // Opens a web page, or an app's page in the phone's store. Ignores all other links. Calls `onFailure` if no program
  // can show the page, perhaps some frames later.
  static void OpenUrl(const std::string& url, std::function<void()> onFailure = {});
  static void KeepScreenOn(bool on);

  // ---- for tests
  static inline PerRun<std::optional<NetworkKind>> networkOverride;  // replaces what the system reports
  static inline Hook<void(const std::string& url)> openUrlOverride;  // replaces the program that opens links
};

}  // namespace engine
