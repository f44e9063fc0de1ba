#include "platform/simulated/android.h"

#include "engine/engine.h"

namespace plazio {

namespace {

class SimulatedPreferences : public PackagePreferences {
 public:
  explicit SimulatedPreferences(std::map<std::string, std::string>& values) : values_(values) {}
  std::string GetString(const std::string& key, const std::string& otherwise) const override {
    auto found = values_.find(key);
    return found == values_.end() ? otherwise : found->second;
  }
  void SetString(const std::string& key, const std::string& value) override { values_[key] = value; }
  void Remove(const std::string& key) override { values_.erase(key); }
  void Clear() override { values_.clear(); }

 private:
  std::map<std::string, std::string>& values_;
};

}  // namespace

void SimulatedAndroid::OpenApp(const std::string& package) {
  if (IsInstalled(package)) opened.push_back(package);
}

std::unique_ptr<PackagePreferences> SimulatedAndroid::OpenPreferences(const std::string& package,
                                                                      const std::string& store) {
  if (!IsInstalled(package)) return nullptr;
  return std::make_unique<SimulatedPreferences>(preferences[package + "/" + store]);
}

void SimulatedAndroid::OpenSMS(const std::string& phoneNumber, const std::string& text) {
  messages.push_back(phoneNumber + ": " + text);
}

void SimulatedAndroid::LoseNetwork() {
  for (auto& name : std::set(networkHandlers_)) {
    Object* object = Stage::current->Find(name);
    if (!object) continue;
    for (auto& component : object->Components()) Call(*component, "OnNetworkDisconnect");
  }
}

}  // namespace plazio
