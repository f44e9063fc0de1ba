// What the app stores on the device: files, preferences, and secrets such as access tokens.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

class Folder {  // file names may come from the network, so no name leads out of the folder
 public:
  // `flushesToDisk`: a file is flushed to the disk before it replaces the old one. This takes a few milliseconds.
  explicit Folder(std::string path, bool flushesToDisk = true) : path(std::move(path)), flushesToDisk_(flushesToDisk) {}
  const std::string path;

  // Names may contain folders: "logo/sub/a.png". If a name leads outside, there is no such file, and it is not written.
  std::optional<std::string> Read(std::string_view name) const;
  // Replaces the whole file, and creates missing folders. Returns false if that failed; then the old file is kept.
  bool Write(std::string_view name, std::string_view bytes) const;
  bool Has(std::string_view name) const;
  void Delete(std::string_view name) const;

 private:
  bool flushesToDisk_;
};

class Preferences {  // changes are saved in the next frame, but not more often than once a second
 public:
  // These return the default value if there is no value of this type. GetFloat does not read whole numbers that were
  // set as int.
  static int GetInt(std::string_view key, int defaultValue = 0);
  static float GetFloat(std::string_view key, float defaultValue = 0);
  static std::string GetString(std::string_view key, std::string_view defaultValue = "");
  static void Set(std::string_view key, int value);
  static void Set(std::string_view key, double value);
  static void Set(std::string_view key, std::string_view value);
  static bool HasKey(std::string_view key);
  static void DeleteKey(std::string_view key);
  static void DeleteAll();
  static void Save();  // without waiting for the next frame
};

class Secret {  // encrypted texts; only this user of the device can read their key
 public:
  // There can be several, each with its own name. An empty text deletes the secret. Returns false if the text could not
  // be written.
  static bool Store(std::string_view text, const std::string& name = "");
  static std::string Load(const std::string& name = "");  // empty if there is none, or if its file was tampered with
};

class Storage {  // create it first and destroy it last, since many classes store something
 public:
  explicit Storage(const std::string& folder);  // two apps that run at the same time need two folders
  ~Storage();                                   // saves the preferences
  static inline Storage* current = nullptr;
  // Returns the folder where the system keeps the data of this app, and creates it if necessary.
  static std::string GetOrCreateAppDataFolder(const std::string& company, const std::string& app);

  const Folder files, cache;            // the system may delete the cache at any time
  const std::string& InstallationId();  // random

 private:
  friend class Preferences;
  friend class Secret;
  struct PreferenceValues;
  const Folder rootFolder_;
  std::unique_ptr<PreferenceValues> preferences_;
  std::string installationId_;
};

}  // namespace engine
