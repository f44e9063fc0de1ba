// The native side of the older purchase SDK. Requests and replies are JSON texts.
#pragma once
#include <functional>
#include <string>

namespace plazio {

class IAPNativePlugin {  // not used by the shop
 public:
  IAPNativePlugin() { current = this; }
  IAPNativePlugin(const IAPNativePlugin&) = delete;
  virtual ~IAPNativePlugin() { current = nullptr; }
  static inline IAPNativePlugin* current = nullptr;  // null if this platform has no library

  std::function<void(const std::string& json)> onReply;  // called on the main thread, maybe inside RequestAsyncEvent
  virtual void SetDebugMode(bool isOn) = 0;
  virtual bool RegisterUserId(const std::string& userId) = 0;   // returns false if it fails
  virtual void RequestAsyncEvent(const std::string& json) = 0;  // sends a request; `onReply` gets the reply
};

}  // namespace plazio
