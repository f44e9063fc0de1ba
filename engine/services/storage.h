// What the app stores on the device: files, preferences, and secrets such as access tokens.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

class Folder {  // file names may come from the network, so no name leads out of the folder
 public:
  // With `flushesToDisk`, a new file is flushed to the disk before it replaces the old one. This takes a few
  // milliseconds.
  explicit Folder(std::string path, bool flushesToDisk = true) : path(std::move(path)), flushesToDisk_(flushesToDisk) {}
  const std::string path;

  // Names may contain folders, such as "logo/sub/a.png". A name that leads outside counts as a missing file, and
  // writing it fails.
  std::optional<std::string> Read(std::string_view name) const;
  // Replaces the whole file and creates missing folders. On failure, returns false and keeps the old file.
  bool Write(std::string_view name, std::string_view bytes) const;
  bool Has(std::string_view name) const;
  void Delete(std::string_view name) const;

 private:
  bool flushesToDisk_;
};

// Changes are saved in the next frame, but not more often than once a second. If a key has no value of the requested
// type, the default value is returned.
class Preferences {
 public:
  static int GetInt(std::string_view key, int defaultValue = 0);
  static float GetFloat(std::string_view key, float defaultValue = 0);  // does not read values that were set as int
  static std::string GetString(std::string_view key, std::string_view defaultValue = "");
  static void Set(std::string_view key, int value);
  static void Set(std::string_view key, double value);
  static void Set(std::string_view key, std::string_view value);
  static bool HasKey(std::string_view key);
  static void DeleteKey(std::string_view key);
  static void DeleteAll();
  static void Save();  // immediately, not in the next frame
};

class Secrets {  // encrypted strings; other users of the device can't read the encryption key
 public:
  // Each name has its own secret. An empty string deletes the secret. Returns false if the secret can't be written.
  static bool Store(std::string_view text, const std::string& name = "");
  static std::string Load(const std::string& name = "");  // empty if there is no secret, or if its file was changed
};

class Storage {  // create it first and destroy it last, because many classes store something
 public:
  explicit Storage(const std::string& folder);  // two apps that run at the same time need two folders
  ~Storage();                                   // saves the preferences
  static inline Storage* current = nullptr;
  // Returns the system's folder for the data of this app. Creates it if necessary.
  static std::string AppDataFolder(const std::string& company, const std::string& app);

  const Folder files, cache;            // the system may delete the cache at any time
  const std::string& InstallationId();  // random; created once and stored

 private:
  friend class Preferences;
  friend class Secrets;
  struct PreferenceValues;
  const Folder rootFolder_;
  std::unique_ptr<PreferenceValues> preferences_;
  std::string installationId_;
};

}  // namespace engine
