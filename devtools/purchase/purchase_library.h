// The native side of the maker's older purchase SDK: requests and answers are JSON texts.
#pragma once
#include <functional>
#include <string>

namespace plazio {

class PurchaseLibrary {
 public:
  PurchaseLibrary() { current = this; }
  PurchaseLibrary(const PurchaseLibrary&) = delete;
  virtual ~PurchaseLibrary() { current = nullptr; }
  static inline PurchaseLibrary* current = nullptr;

  std::function<void(const std::string& json)> answered;  // on the main thread
  virtual void SetDebugMode(bool isOn) = 0;
  virtual bool RegisterUserId(const std::string& userId) = 0;
  virtual void RequestAsyncEvent(const std::string& json) = 0;
};

}  // namespace plazio
