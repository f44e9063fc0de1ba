// Functions of the phone. The desktop app simulates them.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace plazio {

class OtherAppPreferences {  // each change is saved immediately
 public:
  virtual ~OtherAppPreferences() = default;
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
  static inline Android* current = nullptr;  // null if this program has no phone, not even a simulated one

  virtual void Init() {}  // for native code that must be prepared before its first use
  // Apps are identified by their package, such as "com.korvex.xito".
  virtual bool IsInstalled(const std::string& package) const = 0;
  virtual void OpenApp(const std::string& package) = 0;  // does nothing if the app cannot be started
  // Returns null if the app is not installed. An app can have several groups of settings, and `store` is the name of
  // one.
  virtual std::unique_ptr<OtherAppPreferences> OpenPreferences(const std::string& package,
                                                               const std::string& store) = 0;

  // Opens the phone's app for text messages with this text. The player decides whether to send it.
  virtual void OpenSMS(const std::string& phoneNumber, const std::string& text) = 0;
  virtual std::string GetUserAgent() const = 0;  // identifies the phone's web view to web servers
  virtual void EnableWifi(bool enable) = 0;      // not used by the app

  using PermissionsCallback = std::function<void(const std::vector<bool>&)>;
  // Asks the player for the permissions that were neither granted nor refused yet. The callback gets a result for each
  // permission, in the same order: whether the app has it.
  virtual void RequestPermissions(const std::vector<std::string>& permissions, PermissionsCallback callback) = 0;

  // When the phone loses its network, OnNetworkDisconnect is called on the engine::Object with this name.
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
