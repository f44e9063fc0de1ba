// What the app keeps on the device: files of its own, preferences, and one secret.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

class Folder {  // names may come from the network: nothing outside can be reached by them
 public:
  // Lasting files are on the disk before they take the place of older ones, which takes a few milliseconds.
  explicit Folder(std::string path, bool lasting = true) : path(std::move(path)), isDurable_(lasting) {}
  const std::string path;

  // A name may lead through folders: "logo/sub/a.png". One that leads outside is of no file, and is not written.
  std::optional<std::string> Read(std::string_view name) const;
  bool Write(std::string_view name, std::string_view bytes) const;  // all of it, or the old file stays
  bool Has(std::string_view name) const;
  void Delete(std::string_view name) const;

 private:
  bool isDurable_;
};

class Preferences {  // a change is written by the next frame; many changes once a second
 public:
  static int GetInt(std::string_view key, int otherwise = 0);
  static float GetFloat(std::string_view key, float otherwise = 0);
  static std::string GetString(std::string_view key, std::string_view otherwise = "");
  static void Set(std::string_view key, int value);
  static void Set(std::string_view key, double value);
  static void Set(std::string_view key, std::string_view value);
  static bool HasKey(std::string_view key);
  static void DeleteKey(std::string_view key);
  static void DeleteAll();
  static void Save();  // at once
};

class Secret {  // encrypted; only this user can read its key
 public:
  // Under a name each; the usual one has none. An empty text is deleted.
  static bool Store(std::string_view text, const std::string& name = "");
  static std::string Load(const std::string& name = "");  // none, or changed from outside: nothing
};

class Storage {  // made first and destroyed last, since everybody keeps something
 public:
  explicit Storage(const std::string& folder);  // a second app on the same machine needs one of its own
  ~Storage();
  static inline Storage* current = nullptr;
  static std::string AppDataFolder(const std::string& company, const std::string& app);

  const Folder files, cache;  // the system may empty the cache at any time
  const std::string& Id();    // of this installation

 private:
  friend class Preferences;
  friend class Secret;
  struct PreferenceValues;
  const Folder rootFolder_;
  std::unique_ptr<PreferenceValues> preferences_;
  std::string id_;
};

}  // namespace engine
