// Information about the device, which the client sends to the game server when the player signs in.
#pragma once
#include <string>

#include "engine/stage/hook.h"

namespace plazio {

std::string GetDeviceUniqueGUID();  // random; stays the same until the app ends

class PluginUtil {  // describes the device to the game server
 public:
  static std::string GetDeviceInfo();  // JSON; contains the player's access token, so it must never be logged
  static std::string GetDeviceType() { return "Mobile"; }  // the same on every device
  static std::string GetPlatform() { return "Android"; }   // the same on every device
  static std::string GetUserAgent();  // the user agent of the phone's browser; empty on other devices

  // Return the id of the app store, and the access token of the player's login. Filled by TavenrixManager.
  static inline engine::Hook<std::string()> getStoreCode, getAuthProviderAccessToken;
};

}  // namespace plazio
