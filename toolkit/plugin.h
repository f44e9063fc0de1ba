// Functions of the phone. Each call is logged. On other devices the functions do nothing and return empty values.
#pragma once
#include <string>

namespace engine {
class Object;
}

namespace plazio {

class IPhotoReceiver {  // for a component on the object that has requested a picture
 public:
  virtual void OnPhoto(const std::string& path) = 0;  // empty if the player has cancelled

 protected:
  ~IPhotoReceiver() = default;
};

class Plugin {
 public:
  static void Init();  // prepares the phone's functions; the others also work without it
  static void OpenApp(const std::string& bundleId);
  static bool IsInstalled(const std::string& bundleId);
  static void OpenSMS(const std::string& phoneNumber, const std::string& textBody);
  static std::string GetUserAgent();
  static void EnableWifi(bool enable);
  static float GetSignalStrength() { return 0.7f; }  // phones do not provide this; the value means a good connection

  // The picture goes to the IPhotoReceiver of this object.
  static void CallCamera(engine::Object& callbackGameObject);
  static void CallGallary(engine::Object& callbackGameObject);

  // When the phone loses its network, the method OnNetworkDisconnect is called on the object's components.
  static void AddNetworkConnectHandler(const engine::Object& object);
  static void RemoveNetworkConnectHandler(const engine::Object& object);
};
using NativeCameraApi = Plugin;  // for screens that only need pictures

}  // namespace plazio
