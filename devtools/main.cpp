// devtool SCENE [NAME] [options]: opens a developers' scene in a window. With a player's NAME, the scenes for the local
// network need no tap: LanServerScene starts a table, and LanClientScene joins the first table that it finds.
//   --network        also connects to other machines on the local network, not only to programs on this one
//   --ports TCP UDP  ports of the server, and of the search for servers
//   --folder DIR     folder for saved data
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

// Starts or joins a table without a tap, with the player's name from ClickStartServer or ClickConnect.
class EnterLanTableAtStart : public Component {
 public:
  bool isTablePending = false;       // a table still has to be started or joined
  std::optional<int> serverTcpPort;  // replaces the default of ServerController, also for tables started by a tap

 private:
  void OnFrame() override {
    if (auto server = ServerController::Instance()) {
      if (serverTcpPort) server->serverTcpPort = *serverTcpPort;
      const bool mustStart = std::exchange(isTablePending, false);
      if (mustStart) server->StartServer(ClickStartServer::name);
    } else if (auto client = ClientConnect::Instance(); client && isTablePending) {
      const auto& servers = client->object.Get<LanLobbyClient>()->FoundServers();
      if (servers.empty()) return;
      client->Connect(servers.front());
      isTablePending = false;
    }
  }
};

// A simulated phone on which the program plazio is installed. This program and plazio save to the same folder.
class DesktopPhone : public SimulatedAndroid {
 public:
  explicit DesktopPhone(std::string dataFolder) : dataFolder_(std::move(dataFolder)) {
    installedPackages.insert(gamePackage);
  }

 private:
  void OpenApp(const std::string& package) override {  // starts plazio with the game that was chosen last
    if (package != gamePackage) return;
    const std::string appName = AndroidPreference().GetString(Const::REG_LASTEST_APP);
    const auto games = AllGamesIncludingAio();
    const auto chosen = std::ranges::find(games, appName, [](auto& row) { return std::string(row.appAndBundleName); });
    const GameType game = chosen == games.end() ? GameType::Tienlen : BaseGameOf(chosen->type);
    std::string program = Packages::FindBundledPackagesFolder() + "/../bin/plazio";
    std::string gameName(ToString(game));
    char* arguments[] = {program.data(), gameName.data(), const_cast<char*>("--folder"), dataFolder_.data(), nullptr};
    pid_t process = 0;
    const int error =
        posix_spawn(&process, program.c_str(), /*fileActions=*/nullptr, /*attributes=*/nullptr, arguments, environ);
    if (error) Print(LogType::Error, program + " does not start: " + std::strerror(error));
  }
  static constexpr const char* gamePackage = "com.korvex.plazio";
  std::string dataFolder_;
};

struct Options {
  std::string scene, lanPlayerName, dataFolder;
  bool reachesOtherMachines = false;
  std::optional<int> serverTcpPort, searchPort;
};

Options ParseOptions(int argc, char** argv) {
  Options options;
  for (int i = 1; i < argc; ++i) {
    const std::string argument = argv[i];
    if (argument == "--network") {
      options.reachesOtherMachines = true;
    } else if (argument == "--ports" && i + 2 < argc) {
      options.serverTcpPort = std::stoi(argv[i + 1]);
      options.searchPort = std::stoi(argv[i + 2]);
      i += 2;
    } else if (argument == "--folder" && i + 1 < argc) {
      options.dataFolder = argv[i + 1];
      ++i;
    } else if (argument.starts_with("--")) {
      throw std::runtime_error("unknown option, or its value is missing: " + argument);
    } else if (options.scene.empty()) {
      options.scene = argument;
    } else {
      options.lanPlayerName = argument;
    }
  }
  if (options.scene.empty()) throw std::runtime_error("the name of a scene is missing");
  if (options.dataFolder.empty()) options.dataFolder = Storage::AppDataFolder("Korvex", "Plazio devtools");
  return options;
}

int RunDevtool(int argc, char** argv) {
  const Options options = ParseOptions(argc, argv);
  Window window("Plazio, " + options.scene);
  Storage storage(options.dataFolder);
  Sound sound;
  Web web;
  Texts texts;
  Templates templates;
  Stage stage;
  Screen screen(window.Renderer());
  Input input(stage, screen);
  DebugGui panels(stage, screen);
  Packages packages;
  DesktopPhone phone(options.dataFolder);
  SimulatedAds ads;
  SimulatedIAPPlugin purchases;
  SimulatedLogService logService;
  logService.logDemoSettings = {.address = "https://localhost", .appKey = "sample", .version = "1.0.0"};
  packages.MountBundledPackages();
  AddOverlays(options.scene);
  stage.LoadScene(options.scene);
  LanLobbyClient::reachesOtherMachines = options.reachesOtherMachines;
  if (options.searchPort) LanLobbyClient::searchPort = *options.searchPort;
  ClickStartServer::name = options.lanPlayerName;
  ClickConnect::nickname = options.lanPlayerName;
  auto& starter = NewObject(stage.PersistentRoot()).Add<EnterLanTableAtStart>();
  starter.isTablePending = !options.lanPlayerName.empty();
  starter.serverTcpPort = options.serverTcpPort;
  window.RunUntilQuit();
  return 0;
}

}  // namespace
}  // namespace plazio

int main(int argc, char** argv) {
  return engine::RunMain("devtool", [&] { return plazio::RunDevtool(argc, argv); });
}
