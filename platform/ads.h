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

  struct Reward {  // only logged; the game server decides what the player gets
    double amount = 0;
    std::string type;
  };
  // ---- callbacks; called on the main thread, but never from within Load or Show
  std::function<void()> loaded;
  std::function<void()> opening;  // the video covers the app
  std::function<void()> started;  // the video begins to play
  std::function<void()> closed;
  std::function<void()> leavingApplication;
  std::function<void(const std::string& message)> failedToLoad;
  std::function<void(const Reward&)> rewarded;  // not called if the player closes the video early

  virtual void Initialize(const std::string& appId) = 0;
  // Does nothing if a video is loading or loaded. `testDevices` are the ids of devices that get test videos.
  virtual void Load(const std::string& adUnitId, const std::vector<std::string>& testDevices) = 0;
  virtual bool IsLoaded() const = 0;
  virtual void Show() = 0;  // does nothing if no video is loaded
};

}  // namespace plazio
