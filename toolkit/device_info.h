// Who this device is, as the game server is told when the line is up.
#pragma once
#include <string>

#include "engine/stage/hook.h"

namespace plazio {

std::string GetDeviceUniqueGUID();  // made once per run, and never stored

class PluginUtil {
 public:
  static std::string GetDeviceInfo();  // JSON; holds the player's access token, so it never goes into a log
  static std::string GetDeviceType() { return "Mobile"; }
  static std::string GetPlatform() { return "Android"; }
  static std::string GetUserAgent();  // of the phone's browser

  // Filled by the wrapper of the platform SDK.
  static inline engine::Hook<std::string()> getStoreCode, getAuthProviderAccessToken;
};

}  // namespace plazio
