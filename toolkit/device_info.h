// Information about the device, which the client sends to the game server when the player signs in.
#pragma once
#include <string>

#include "engine/stage/hook.h"

namespace plazio {

std::string GetDeviceUniqueGUID();  // random; stays the same until the app ends

class PluginUtil {
 public:
  static std::string GetDeviceInfo();  // JSON; contains the player's access token, so it must never be logged
  static std::string GetDeviceType() { return "Mobile"; }
  static std::string GetPlatform() { return "Android"; }
  static std::string GetUserAgent();  // the user agent of the phone's browser; empty on other devices

  // Set by TavenrixManager.
  static inline engine::Hook<std::string()> getStoreCode;                // returns the id of the app store
  static inline engine::Hook<std::string()> getAuthProviderAccessToken;  // returns the token of the player's login
};

}  // namespace plazio
