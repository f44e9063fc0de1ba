#include "engine/services/storage.h"

#include <SDL_filesystem.h>
#include <fcntl.h>
#include <sodium.h>
#include <unistd.h>

#include <boost/json.hpp>
#include <cmath>
#include <filesystem>
#include <fstream>

#include "engine/stage/stage.h"

namespace engine {

namespace fs = std::filesystem;
namespace json = boost::json;

// ---- files --------------------------------------------------------------------------------------
namespace {

// Returns an empty path if the name is invalid or leads outside the folder.
fs::path SafePathOrEmpty(const std::string& folder, std::string_view name) {
  fs::path found = folder;
  if (name.empty() || name.front() == '/' || name.find('\0') != name.npos) return {};
  for (auto& part : fs::path(name)) {
    std::error_code ignored;
    found /= part;
    if (part.empty() || part == "." || part == ".." || fs::is_symlink(found, ignored)) return {};
  }
  return found;
}

bool IsFile(const fs::path& path) {
  std::error_code ignored;
  return fs::is_regular_file(path, ignored);
}

bool OverwriteFile(const fs::path& path, std::string_view bytes, bool flushesToDisk) {
  int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_NOFOLLOW | O_CLOEXEC, 0600);
  if (file < 0) return false;
  bool isSuccess = true;
  while (isSuccess && !bytes.empty()) {
    ssize_t written = write(file, bytes.data(), bytes.size());
    isSuccess = written > 0;
    if (isSuccess) bytes.remove_prefix(written);
  }
  if (flushesToDisk) isSuccess = isSuccess && fsync(file) == 0;
  return close(file) == 0 && isSuccess;
}

}  // namespace

std::optional<std::string> Folder::Read(std::string_view name) const {
  fs::path file = SafePathOrEmpty(path, name);
  if (!IsFile(file)) return {};
  std::ifstream in(file, std::ios::binary);
  std::string bytes(std::istreambuf_iterator<char>(in), {});
  if (!in) return {};
  return bytes;
}

bool Folder::Write(std::string_view name, std::string_view bytes) const {
  fs::path file = SafePathOrEmpty(path, name), newFile = file;
  if (file.empty()) return false;
  newFile += ".new";
  std::error_code error;
  fs::create_directories(file.parent_path(), error);
  if (OverwriteFile(newFile, bytes, flushesToDisk_)) {
    fs::rename(newFile, file, error);
    if (!error) return true;
  }
  fs::remove(newFile, error);
  return false;
}

bool Folder::Has(std::string_view name) const { return IsFile(SafePathOrEmpty(path, name)); }

void Folder::Delete(std::string_view name) const {
  fs::path file = SafePathOrEmpty(path, name);
  std::error_code ignored;
  if (!file.empty()) fs::remove(file, ignored);
}

// ---- preferences --------------------------------------------------------------------------------
namespace {

constexpr auto preferencesFile = "preferences.json", secretFilePrefix = "secret", encryptionKeyFile = "key",
               installationIdFile = "id";

class PreferenceWriter : public Component {
 public:
  double earliestNextSaveAt = 0;  // real time
  void OnFrame() override {
    if (RealTime() >= earliestNextSaveAt) Preferences::Save();
  }
  // Saves in the next frame, because a phone may end a paused app without notice.
  void OnPause(bool) override { earliestNextSaveAt = 0; }
};

}  // namespace

struct Storage::PreferenceValues {
  json::object all;
  bool hasUnsavedChanges = false;
  Ref<PreferenceWriter> writer;  // null until a preference changes while there is a stage

  static PreferenceValues& Get() { return *Storage::current->preferences_; }
  template <class T> static void Set(std::string_view key, T value) {
    json::value& stored = Get().all[key];
    if (stored == json::value(value)) return;
    stored = value;
    ScheduleSave();
  }
  static void ScheduleSave() {
    PreferenceValues& values = Get();
    values.hasUnsavedChanges = true;
    if (!values.writer && Stage::current) {
      values.writer = NewObject(Stage::current->PersistentRoot(), "preferences").Add<PreferenceWriter>();
    }
  }
};

int Preferences::GetInt(std::string_view key, int defaultValue) {
  const json::value* value = Storage::PreferenceValues::Get().all.if_contains(key);
  return value && value->is_int64() ? static_cast<int>(value->get_int64()) : defaultValue;
}
float Preferences::GetFloat(std::string_view key, float defaultValue) {
  const json::value* value = Storage::PreferenceValues::Get().all.if_contains(key);
  return value && value->is_double() ? static_cast<float>(value->get_double()) : defaultValue;
}
std::string Preferences::GetString(std::string_view key, std::string_view defaultValue) {
  const json::value* value = Storage::PreferenceValues::Get().all.if_contains(key);
  return std::string(value && value->is_string() ? std::string_view(value->get_string()) : defaultValue);
}

void Preferences::Set(std::string_view key, int value) { Storage::PreferenceValues::Set(key, value); }
void Preferences::Set(std::string_view key, double value) {
  if (!std::isfinite(value)) throw std::invalid_argument("preference " + std::string(key) + " is no number");
  Storage::PreferenceValues::Set(key, value);
}
void Preferences::Set(std::string_view key, std::string_view value) { Storage::PreferenceValues::Set(key, value); }

bool Preferences::HasKey(std::string_view key) { return Storage::PreferenceValues::Get().all.contains(key); }
void Preferences::DeleteKey(std::string_view key) {
  Print(LogType::Log, "DeleteKey-PlayerPrefs: " + std::string(key));
  if (Storage::PreferenceValues::Get().all.erase(key)) Storage::PreferenceValues::ScheduleSave();
}
void Preferences::DeleteAll() {
  Print(LogType::Log, "DeleteAll-PlayerPrefs");
  Storage::PreferenceValues::Get().all.clear();
  Storage::PreferenceValues::ScheduleSave();
}

void Preferences::Save() {
  auto& values = Storage::PreferenceValues::Get();
  if (!values.hasUnsavedChanges) return;
  const bool isSaved = Storage::current->rootFolder_.Write(preferencesFile, json::serialize(values.all));
  values.hasUnsavedChanges = !isSaved;
  if (!isSaved) Print(LogType::Warning, "the preferences cannot be written");
  constexpr double minSecondsBetweenSaves = 1, secondsBeforeRetry = 60;
  if (values.writer) {
    values.writer->earliestNextSaveAt = RealTime() + (isSaved ? minSecondsBetweenSaves : secondsBeforeRetry);
  }
}

// ---- secrets ------------------------------------------------------------------------------------
bool Secrets::Store(std::string_view text, const std::string& name) {
  const Folder& folder = Storage::current->rootFolder_;
  if (text.empty()) {
    folder.Delete(secretFilePrefix + name);
    return true;
  }
  auto bytes = [](std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); };
  std::string key = folder.Read(encryptionKeyFile).value_or("");
  if (key.size() != crypto_secretbox_KEYBYTES) {
    key.resize(crypto_secretbox_KEYBYTES);
    crypto_secretbox_keygen(bytes(key));
    if (!folder.Write(encryptionKeyFile, key)) return false;
  }
  std::string nonce(crypto_secretbox_NONCEBYTES, '\0'), encrypted(text.size() + crypto_secretbox_MACBYTES, '\0');
  randombytes_buf(nonce.data(), nonce.size());
  crypto_secretbox_easy(bytes(encrypted), reinterpret_cast<const unsigned char*>(text.data()), text.size(),
                        bytes(nonce), bytes(key));
  return folder.Write(secretFilePrefix + name, nonce + encrypted);
}

std::string Secrets::Load(const std::string& name) {
  auto bytes = [](const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); };
  std::string key = Storage::current->rootFolder_.Read(encryptionKeyFile).value_or("");
  std::string nonceAndEncrypted = Storage::current->rootFolder_.Read(secretFilePrefix + name).value_or("");
  constexpr size_t extraBytes = crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES;
  if (key.size() != crypto_secretbox_KEYBYTES || nonceAndEncrypted.size() < extraBytes) return "";
  const std::string nonce = nonceAndEncrypted.substr(0, crypto_secretbox_NONCEBYTES);
  const std::string encrypted = nonceAndEncrypted.substr(crypto_secretbox_NONCEBYTES);
  std::string text(encrypted.size() - crypto_secretbox_MACBYTES, '\0');
  bool isAuthentic = !crypto_secretbox_open_easy(reinterpret_cast<unsigned char*>(text.data()), bytes(encrypted),
                                                 encrypted.size(), bytes(nonce), bytes(key));
  return isAuthentic ? text : "";
}

// ---- Storage ------------------------------------------------------------------------------------
Storage::Storage(const std::string& folder)
    : files(folder + "/files"),
      cache(folder + "/cache", /*flushesToDisk=*/false),
      rootFolder_(folder),
      preferences_(std::make_unique<PreferenceValues>()) {
  if (sodium_init() < 0) throw std::runtime_error("libsodium does not start");
  current = this;
  if (!rootFolder_.Has(preferencesFile)) return;
  json::parse_options lenient;
  lenient.allow_invalid_utf8 = true;  // otherwise one invalid string would make all preferences unreadable
  json::error_code error;
  json::value parsed = json::parse(rootFolder_.Read(preferencesFile).value_or(""), error, {}, lenient);
  if (parsed.is_object()) {
    preferences_->all = parsed.get_object();
  } else {
    Print(LogType::Warning, "the preferences are damaged; they are kept in another file");
    std::error_code ignored;
    fs::path broken = fs::path(folder) / preferencesFile;
    fs::rename(broken, broken.string() + ".broken", ignored);
  }
}

Storage::~Storage() {
  if (current != this) return;
  Preferences::Save();
  current = nullptr;
}

const std::string& Storage::InstallationId() {
  if (installationId_.empty()) installationId_ = rootFolder_.Read(installationIdFile).value_or("");
  if (installationId_.empty()) {
    unsigned char random[16];
    char text[2 * sizeof random + 1];
    randombytes_buf(random, sizeof random);
    installationId_ = sodium_bin2hex(text, sizeof text, random, sizeof random);
    rootFolder_.Write(installationIdFile, installationId_);
  }
  return installationId_;
}

std::string Storage::AppDataFolder(const std::string& company, const std::string& app) {
  std::unique_ptr<char, decltype(&SDL_free)> path(SDL_GetPrefPath(company.c_str(), app.c_str()), SDL_free);
  if (!path) throw std::runtime_error(std::string("no folder for the app's files: ") + SDL_GetError());
  return path.get();
}

}  // namespace engine
