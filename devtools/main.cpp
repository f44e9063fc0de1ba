// devtool SCENE [NAME] [options]: opens a developers' scene in a window. With a NAME, the scenes for the local network
// do without a tap what they are for: host a table, or join the first one that is found.
//   --network        also meets other machines on the local network, not only programs on this one
//   --ports TCP UDP  ports of the server, and of the search for servers
//   --folder DIR     where data are stored
#include <spawn.h>
#include <unistd.h>

#include <cstdio>

#include "core/game_ids.h"
#include "devtools/lan/server_search.h"
#include "devtools/overlays.h"
#include "devtools/purchase/simulated_library.h"
#include "engine/content/packages.h"
#include "engine/content/templates.h"
#include "engine/content/texts.h"
#include "engine/run/debug_gui.h"
#include "engine/run/run_main.h"
#include "engine/run/window.h"
#include "engine/screen/input.h"
#include "engine/services/sound.h"
#include "engine/services/storage.h"
#include "engine/services/web.h"
#include "platform/simulated/ads.h"
#include "platform/simulated/analytics.h"
#include "platform/simulated/android.h"
#include "toolkit/android_preference.h"
#include "toolkit/const.h"

namespace plazio {
namespace {

// Starts or joins a table without a tap.
class TableStarter : public Component {
 public:
  std::string name;
  std::optional<int> tcpPort;

 private:
  void OnFrame() override {
    if (auto server = ServerController::Instance()) {
      server->serverTcpPort = tcpPort.value_or(server->serverTcpPort);  // for each table that is opened here
      if (!name.empty()) server->StartServer(std::exchange(name, {}));
    } else if (auto client = ClientConnect::Instance(); client && !name.empty()) {
      const auto& known = client->object.Get<LanLobbyClient>()->FoundServers();
      if (known.empty()) return;
      client->Connect(known.front());
      name.clear();
    }
  }
};

// A simulated phone. Its game is the program next to this one, which gets the same folder.
class DesktopPhone : public SimulatedAndroid {
 public:
  explicit DesktopPhone(std::string folder) : folder_(std::move(folder)) { installedPackages.insert(game); }

 private:
  void OpenApp(const std::string& package) override {
    if (package != game) return;
    const std::string service = AndroidPreference().GetString(Const::REG_LASTEST_APP);
    const auto chosen = std::ranges::find(AllGames(), service, [](auto& row) { return std::string(row.serviceName); });
    std::string program = Packages::DefaultFolder() + "/../bin/plazio";
    std::string name(ToString(chosen == AllGames().end() ? GameType::Tienlen : BaseGameOf(chosen->type)));
    char* words[] = {program.data(), name.data(), const_cast<char*>("--folder"), folder_.data(), nullptr};
    pid_t process = 0;
    const int error = posix_spawn(&process, program.c_str(), nullptr, nullptr, words, environ);
    if (error) Print(LogType::Error, program + " does not start: " + std::strerror(error));
  }
  static constexpr const char* game = "com.korvex.plazio";
  std::string folder_;
};

int RunDevtool(int count, char** words) {
  std::string scene, name, folder;
  std::optional<int> tcpPort;
  for (int i = 1; i < count; ++i) {
    const std::string word = words[i];
    if (word == "--network") {
      LanLobbyClient::reachesOtherMachines = true;
    } else if (word == "--ports" && i + 2 < count) {
      tcpPort = std::stoi(words[++i]);
      LanLobbyClient::searchPort = std::stoi(words[++i]);
    } else if (word == "--folder" && i + 1 < count) {
      folder = words[++i];
    } else if (word.starts_with("--")) {
      throw std::runtime_error("unknown option, or one without its value: " + word);
    } else {
      (scene.empty() ? scene : name) = word;
    }
  }
  if (scene.empty()) throw std::runtime_error("which scene?");
  if (folder.empty()) folder = Storage::AppDataFolder("Korvex", "Plazio devtools");  // also creates the folder

  Window window("Plazio, " + scene);
  Storage storage(folder);
  Sound sound;
  Web web;
  Texts texts;
  Templates templates;
  Stage stage;
  Screen screen(window.Renderer());
  Input input(stage, screen);
  DebugGui panels(stage, screen);
  Packages packages;
  DesktopPhone phone(folder);
  SimulatedAds ads;
  SimulatedIAPPlugin purchases;
  SimulatedVelkstrom logService;
  logService.settings = {"https://localhost", "sample", "1.0.0", Velkstrom::BuildType::Development};
  packages.MountAll();
  AddOverlays(scene);
  stage.LoadScene(scene);
  ClickStartServer::name = ClickConnect::nickname = name;
  auto& starter = NewObject(stage.PersistentRoot()).Add<TableStarter>();
  starter.name = name;
  starter.tcpPort = tcpPort;
  window.Run();
  return 0;
}

}  // namespace
}  // namespace plazio

int main(int count, char** words) {
  return engine::RunMain("devtool", [&] { return plazio::RunDevtool(count, words); });
}
