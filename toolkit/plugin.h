// The phone's side of the app, with a line in the log for each call. Off a phone nothing happens, and the answers are
// empty.
#pragma once
#include <string>

namespace engine {
class Object;
}

namespace plazio {

class Plugin {
 public:
  static void OpenApp(const std::string& bundleId);
  static bool IsInstalled(const std::string& bundleId);
  static void OpenSMS(const std::string& phoneNumber, const std::string& textBody);
  static std::string GetUserAgent();
  static void EnableWifi(bool enable);
  static float GetSignalStrength() { return 0.7f; }  // phones do not tell; this looks well connected

  // The object hears OnNetworkDisconnect, an operation of any component on it, when the phone loses its network.
  static void AddNetworkConnectHandler(const engine::Object& object);
  static void RemoveNetworkConnectHandler(const engine::Object& object);
};

}  // namespace plazio
