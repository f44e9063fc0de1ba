// Functions of the phone. On other devices, they do nothing and return empty values.
#pragma once
#include <string>

namespace engine {
class Object;
}

namespace plazio {

class IPhotoReceiver {  // not used by the app; gets the pictures that CallCamera and CallGallary request
 public:
  virtual void OnPhotoOrCancel(const std::string& path) = 0;  // `path` is empty if the player cancelled

 protected:
  ~IPhotoReceiver() = default;
};

class Plugin {
 public:
  static void OpenApp(const std::string& bundleId);  // does nothing if the app is not installed
  static bool IsInstalled(const std::string& bundleId);
  // Opens the phone's message app with this text. The player decides whether to send it.
  static void OpenSMS(const std::string& phoneNumber, const std::string& textBody);
  static std::string GetUserAgent();                 // identifies the phone's browser to web servers
  static float GetSignalStrength() { return 0.7f; }  // phones do not provide this; the value means a good connection

  // From now on, OnNetworkDisconnect is called on the object's components when the phone loses its network.
  static void AddNetworkConnectHandler(const engine::Object& object);
  static void RemoveNetworkConnectHandler(const engine::Object& object);

  // ---- not used by the app
  static void Init();  // the other functions work without it
  static void EnableWifi(bool enable);
  // Let the player take a picture, or choose one. The object's IPhotoReceiver component gets the picture.
  static void CallCamera(engine::Object& callbackGameObject);
  static void CallGallary(engine::Object& callbackGameObject);
};
using NativeCameraApi = Plugin;  // not used by the app; for code that only needs pictures

}  // namespace plazio
