// The phone's side of the app, with a line in the log for each call. Off a phone nothing happens, and the answers are
// empty.
#pragma once
#include <string>

namespace engine {
class Object;
}

namespace plazio {

class IPhotoReceiver {  // a component of the object that has asked for a picture
 public:
  virtual void OnPhoto(const std::string& path) = 0;  // empty: the player has changed his mind

 protected:
  ~IPhotoReceiver() = default;
};

class Plugin {
 public:
  static void Init();  // of the phone's side; it does without, too
  static void OpenApp(const std::string& bundleId);
  static bool IsInstalled(const std::string& bundleId);
  static void OpenSMS(const std::string& phoneNumber, const std::string& textBody);
  static std::string GetUserAgent();
  static void EnableWifi(bool enable);
  static float GetSignalStrength() { return 0.7f; }  // phones do not tell; this looks well connected

  static void CallCamera(engine::Object& callbackGameObject);
  static void CallGallary(engine::Object& callbackGameObject);

  // The object hears OnNetworkDisconnect, an operation of any component on it, when the phone loses its network.
  static void AddNetworkConnectHandler(const engine::Object& object);
  static void RemoveNetworkConnectHandler(const engine::Object& object);
};
using NativeCameraApi = Plugin;  // for screens that want nothing but pictures

}  // namespace plazio
