// The phone under the app. Without an Android::current the app does not run on a phone, and whoever asks it for
// something gets nothing.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace plazio {

class PackagePreferences {  // what another package keeps by key
 public:
  virtual ~PackagePreferences() = default;
  virtual std::string GetString(const std::string& key, const std::string& defaultValue) const = 0;
  virtual void SetString(const std::string& key, const std::string& value) = 0;
  virtual void Remove(const std::string& key) = 0;
  virtual void Clear() = 0;
};

class Android {
 public:
  Android() { current = this; }
  Android(const Android&) = delete;
  virtual ~Android() { current = nullptr; }
  static inline Android* current = nullptr;

  virtual void Init() {}  // of the helper on the phone, where it wants that before its first use
  virtual bool IsInstalled(const std::string& package) const = 0;
  virtual void OpenApp(const std::string& package) = 0;  // does nothing when it cannot be started
  virtual std::unique_ptr<PackagePreferences> OpenPreferences(const std::string& package, const std::string& store) = 0;

  virtual void OpenSMS(const std::string& phoneNumber, const std::string& text) = 0;  // the player sends it, or not
  virtual std::string GetUserAgent() const = 0;                                       // of the phone's web view
  virtual void EnableWifi(bool enable) = 0;

  // Asks the player for what he has not answered yet. The answers come for all, in their order.
  using Permitted = std::function<void(const std::vector<bool>&)>;
  virtual void RequestPermissions(const std::vector<std::string>& permissions, Permitted answered) = 0;

  // The object of this name hears OnNetworkDisconnect when the phone has lost its network.
  virtual void AddNetworkConnectHandler(const std::string& objectName) = 0;
  virtual void RemoveNetworkConnectHandler(const std::string& objectName) = 0;

  // Over the whole screen on black, until it ends or the player touches it.
  virtual void PlayMovie(const std::string& file, std::function<void()> ended) = 0;

  struct Folders {  // of this app; empty when the phone has none
    std::string files, cache, externalFiles, externalCache;
  };
  virtual Folders GetFolders() const = 0;
};

}  // namespace plazio
