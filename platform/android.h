// Functions of the phone. The desktop app simulates them. A program without a phone has no Android object, so callers
// must check Android::current for null.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace plazio {

class PackagePreferences {  // the stored settings of another app
 public:
  virtual ~PackagePreferences() = default;
  virtual std::string GetString(const std::string& key, const std::string& defaultValue) const = 0;
  virtual void SetString(const std::string& key, const std::string& value) = 0;  // also saves it
  virtual void Remove(const std::string& key) = 0;
  virtual void Clear() = 0;  // removes all values
};

class Android {
 public:
  Android() { current = this; }
  Android(const Android&) = delete;
  virtual ~Android() { current = nullptr; }
  static inline Android* current = nullptr;  // null if this program has neither a real nor a simulated phone

  virtual void Init() {}  // prepares the native code, if it needs that before the first use
  virtual bool IsInstalled(const std::string& package) const = 0;  // package: an app's id, "com.korvex.xito"
  virtual void OpenApp(const std::string& package) = 0;            // does nothing if the app cannot be started
  // Opens the stored settings of another app; null if that app is not installed. An app can have several groups of
  // settings: `store` is the name of the group.
  virtual std::unique_ptr<PackagePreferences> OpenPreferencesIfInstalled(const std::string& package,
                                                                         const std::string& store) = 0;

  // Opens the message; the player decides whether to send it.
  virtual void OpenSMS(const std::string& phoneNumber, const std::string& text) = 0;
  virtual std::string GetUserAgent() const = 0;  // user agent of the phone's web view
  virtual void EnableWifi(bool enable) = 0;      // switches the phone's Wi-Fi on or off; the app never does

  // Asks the player for the permissions that were neither granted nor refused yet. The callback gets a result for each
  // permission, in the same order: whether the app has it.
  using PermissionsCallback = std::function<void(const std::vector<bool>&)>;
  virtual void RequestPermissions(const std::vector<std::string>& permissions, PermissionsCallback callback) = 0;

  // When the phone loses its network, OnNetworkDisconnect is called on the object with this name.
  virtual void AddNetworkConnectHandler(const std::string& objectName) = 0;
  virtual void RemoveNetworkConnectHandler(const std::string& objectName) = 0;

  // Plays the movie on a black screen until it ends or the player touches it.
  virtual void PlayMovie(const std::string& file, std::function<void()> ended) = 0;

  struct Folders {  // folders of this app; empty if the phone has none
    std::string files, cache, externalFiles, externalCache;
  };
  virtual Folders GetFolders() const = 0;
};

}  // namespace plazio
