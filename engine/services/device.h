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
  // The app's name, its id in the stores ("com.example.game"), and its version. The program has to set them before it
  // calls anything else.
  static inline std::string appName, appId, appVersion;

  static std::string Platform();  // "Linux", "Android", "iOS"
  static bool IsDebugBuild();
  static std::string InstallationId();  // random; stored in the app's data folder, so it changes if that is deleted
  struct MemoryUse {
    int totalDeviceMegabytes, usedByAppMegabytes;
  };
  static MemoryUse Memory();
  static NetworkKind Network();  // the connection that is up; does not check whether the Internet can be reached

  struct IpAddress {
    std::string text;  // "203.0.113.7"
    bool isIPv6;
  };
  // Blocks the app until DNS has replied. Throws if the host is not found.
  static std::vector<IpAddress> ResolveHostBlocking(const std::string& name);

  // Opens a web page, or an app's page in the phone's store. If no program can show it, `onFailure` is called, perhaps
  // some frames later. Other links are ignored.
  static void OpenWebOrStoreUrl(const std::string& url, std::function<void()> onFailure = {});
  static void KeepScreenOn(bool on);  // true: the screen does not switch off while nobody touches it

  // For tests. They replace what the system reports, and the program that opens links.
  static inline PerRun<std::optional<NetworkKind>> networkOverride;
  static inline Hook<void(const std::string& url)> openUrlOverride;
};

}  // namespace engine
