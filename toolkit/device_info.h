// Information about the device, which the client sends to the game server when the player signs in.
#pragma once
#include <string>

#include "engine/stage/hook.h"

namespace plazio {

std::string GetDeviceUniqueGUID();  // random; stays the same until the app ends

class PluginUtil {
 public:
  static std::string GetDeviceInfo();  // JSON; contains the player's access token, so it must never be logged
  static std::string GetDeviceType() { return "Mobile"; }  // also on other devices
  static std::string GetPlatform() { return "Android"; }   // also on other platforms
  static std::string GetUserAgent();  // the user agent of the phone's browser; empty on other devices

  // Returns the id of the app store. Set by TavenrixManager.
  static inline engine::Hook<std::string()> getStoreCode;
  // Returns the token of the player's login. Set by TavenrixManager.
  static inline engine::Hook<std::string()> getAuthProviderAccessToken;
};

}  // namespace plazio
