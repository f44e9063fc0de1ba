// Functions of the phone. Each call is logged. On other devices the functions do nothing and return empty values.
#pragma once
#include <string>

namespace engine {
class Object;
}

namespace plazio {

class IPhotoReceiver {  // gets the pictures that CallCamera and CallGallary request
 public:
  virtual void OnPhoto(const std::string& path) = 0;  // the picture's file; empty if the player has cancelled

 protected:
  ~IPhotoReceiver() = default;
};

class Plugin {
 public:
  static void Init();  // optional; can be called before the first use of the other functions
  static void OpenApp(const std::string& bundleId);
  static bool IsInstalled(const std::string& bundleId);
  static void OpenSMS(const std::string& phoneNumber, const std::string& textBody);
  static std::string GetUserAgent();
  static void EnableWifi(bool enable);
  static float GetSignalStrength() { return 0.7f; }  // phones do not provide this; the value means a good connection

  // Let the player take a picture, or choose one from the gallery. The object's IPhotoReceiver component gets it.
  static void CallCamera(engine::Object& callbackGameObject);
  static void CallGallary(engine::Object& callbackGameObject);

  // When the phone loses its network, the method OnNetworkDisconnect is called on the object's components.
  static void AddNetworkConnectHandler(const engine::Object& object);
  static void RemoveNetworkConnectHandler(const engine::Object& object);
};
using NativeCameraApi = Plugin;  // for screens that only need pictures

}  // namespace plazio
