// Information about the device, which the game server gets after connecting.
#pragma once
#include <string>

#include "engine/stage/hook.h"

namespace plazio {

std::string GetDeviceUniqueGUID();  // random, and another one in each run

class PluginUtil {
 public:
  static std::string GetDeviceInfo();  // JSON; contains the player's access token, so it must never be logged
  static std::string GetDeviceType() { return "Mobile"; }
  static std::string GetPlatform() { return "Android"; }
  static std::string GetUserAgent();  // the user agent of the phone's browser

  // Filled by the wrapper of the platform SDK.
  static inline engine::Hook<std::string()> getStoreCode, getAuthProviderAccessToken;
};

}  // namespace plazio
