// Videos that earn the player something. One is loaded ahead, shown, and then the next one has to be loaded.
#pragma once
#include <functional>
#include <string>
#include <vector>

namespace plazio {

class Ads {
 public:
  Ads() { current = this; }
  Ads(const Ads&) = delete;
  virtual ~Ads() { current = nullptr; }
  static inline Ads* current = nullptr;

  struct Reward {
    double amount = 0;
    std::string type;
  };
  // On the main thread, never inside one of the operations below. A video that is left early earns nothing.
  std::function<void()> loaded, opening, started, closed, leavingApplication;
  std::function<void(const std::string& message)> failedToLoad;
  std::function<void(const Reward&)> rewarded;

  virtual void Initialize(const std::string& appId) = 0;
  virtual void Load(const std::string& adUnitId, const std::vector<std::string>& testDevices) = 0;
  virtual bool IsLoaded() const = 0;
  virtual void Show() = 0;  // the loaded one
};

}  // namespace plazio
