// Advertising videos that give the player a reward. Each video is loaded in advance and shown once.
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
  static inline Ads* current = nullptr;  // null if this device cannot show ads

  struct Reward {
    double amount = 0;  // only logged; the game server decides what the player gets
    std::string type;   // name of the reward's kind; only logged
  };
  // Called on the main thread, but never from within one of the functions below. `opening` means that the video covers
  // the app, `started` that it begins to play. A video that is closed early gives no reward.
  std::function<void()> loaded, opening, started, closed, leavingApplication;
  std::function<void(const std::string& message)> failedToLoad;
  std::function<void(const Reward&)> rewarded;

  virtual void Initialize(const std::string& appId) = 0;
  // `testDevices` are the ids of devices that get test videos.
  virtual void Load(const std::string& adUnitId, const std::vector<std::string>& testDevices) = 0;
  virtual bool IsLoaded() const = 0;
  virtual void Show() = 0;  // shows the loaded video
};

}  // namespace plazio
