#include "platform/simulated/android.h"

#include <boost/json.hpp>

#include "engine/engine.h"
#include "engine/services/storage.h"

namespace plazio {

namespace json = boost::json;

namespace {

class SimulatedPreferences : public OtherAppPreferences {  // stored in one of this app's own files
 public:
  explicit SimulatedPreferences(std::string file) : file_(std::move(file)) {
    std::error_code ignored;  // an unreadable file counts as empty
    json::value stored = json::parse(Storage::current->files.Read(file_).value_or("{}"), ignored);
    if (auto* values = stored.if_object()) values_ = *values;
  }
  std::string GetString(const std::string& key, const std::string& defaultValue) const override {
    auto* value = values_.if_contains(key);
    return value && value->is_string() ? std::string(value->get_string()) : defaultValue;
  }
  void SetString(const std::string& key, const std::string& value) override {
    values_[key] = value;
    Save();
  }
  void Remove(const std::string& key) override {
    values_.erase(key);
    Save();
  }
  void Clear() override {
    values_.clear();
    Save();
  }

 private:
  void Save() const { Storage::current->files.Write(file_, serialize(values_)); }
  const std::string file_;
  json::object values_;
};

}  // namespace

void SimulatedAndroid::OpenApp(const std::string& package) {
  if (IsInstalled(package)) openedPackages.push_back(package);
}

std::unique_ptr<OtherAppPreferences> SimulatedAndroid::OpenPreferences(const std::string& package,
                                                                       const std::string& store) {
  if (!IsInstalled(package)) return nullptr;
  return std::make_unique<SimulatedPreferences>(package + "/" + store + ".json");
}

Android::Folders SimulatedAndroid::GetFolders() const {
  const std::string& files = Storage::current->files.path;
  const std::string& cache = Storage::current->cache.path;
  return {.files = files, .cache = cache, .externalFiles = files, .externalCache = cache};
}

void SimulatedAndroid::OpenSMS(const std::string& phoneNumber, const std::string& text) {
  textMessages.push_back(phoneNumber + ": " + text);
  if (textMessageSent) textMessageSent(text);
}

void SimulatedAndroid::RequestPermissions(const std::vector<std::string>& permissions, PermissionsCallback callback) {
  const std::vector<bool> allGranted(permissions.size(), true);
  callback(allGranted);
}

void SimulatedAndroid::PlayMovie(const std::string& shownFileName, std::function<void()> touched) {
  Object& movie = NewObject(Stage::current->PersistentRoot(), "movie");
  movie.Add<Panel>().depth = 10'000;  // above everything else
  Sprite& dark = NewObject(movie, "dark").Add<Sprite>();
  dark.picture = "plain";
  dark.colour = {0, 0, 0};
  dark.size = {4000, 4000};  // larger than any screen
  NewObject(movie, "file").Add<Label>().text = shownFileName;
  dark.object.Add<Button>().clicked.Add([movie = Ref(movie), touched = std::move(touched)] {
    movie->DestroyAtFrameEnd();
    touched();
  });
}

void SimulatedAndroid::ReportNetworkLoss() {
  const auto objectNames = networkLossObjectNames_;  // a copy, because a handler may remove itself
  for (auto& name : objectNames) {
    Object* object = Stage::current->Find(name);
    if (!object) continue;
    for (auto& component : object->Components()) CallMethod(*component, "OnNetworkDisconnect");
  }
}

}  // namespace plazio
