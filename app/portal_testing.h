// For tests: the whole client and the whole portal in one process, with the same game time.
#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <regex>

#include "app/testing.h"
#include "engine/content/packages.h"
#include "engine/run/environment.h"
#include "portal/calendar.h"
#include "portal/portal.h"
#include "portal/table.h"
#include "toolkit/logger.h"

namespace plazio {

// Returns false for a text with a key, an unfilled placeholder or a name from the code.
inline bool IsReadableText(const std::string& told) {
  static const std::regex odd("[@{}_]|[a-z][A-Z]|null");
  return !std::regex_search(told, odd);
}

struct AppWithPortal {
  explicit AppWithPortal(PortalOptions options = {}) : portal(WithTestSettings(std::move(options))) {}
  ~AppWithPortal() { std::filesystem::remove_all(dataFolder); }

  // Starts an app with the data that the last one has saved.
  template <class Phone = AppDriver> std::unique_ptr<AppDriver> StartApp(const std::string& game = "Tienlen") {
    auto app = std::make_unique<Phone>(
        AppOptions{.game = game, .configUrl = portal.ConfigUrl(), .dataFolder = dataFolder}, [this] { RunPortal(); });
    // PLAZIO_PICTURES=FOLDER saves a picture when the app is stuck.
    app->saveScreenshot = [&screen = app->GetScreen()](const std::string& name) {
      if (const char* pictures = std::getenv("PLAZIO_PICTURES"); pictures && name == "stuck")
        screen.SaveScreenshot(std::string(pictures) + "/stuck.png");
    };
    return app;
  }
  void RunPortal() {  // runs before each frame; sockets get a moment of real time
    if (!isPortalTimeStopped) portalTime += std::chrono::microseconds(1000000 / 60);
    const auto arrived = std::chrono::steady_clock::now() + std::chrono::microseconds(300);
    while (std::chrono::steady_clock::now() < arrived) portal.Poll();
  }

  std::chrono::steady_clock::time_point portalTime = std::chrono::steady_clock::now();
  bool isPortalTimeStopped = false;  // only the portal's clock
  Portal portal;
  const std::string dataFolder = testing::TempDir() + "plazio-app-" + std::to_string(getpid());

 private:
  PortalOptions WithTestSettings(PortalOptions options) {
    options.randomSeed = 1;
    options.clock = [this] { return portalTime; };
    options.startUnixTime = NoonInVietnam();
    options.packageFolder = Packages::DefaultFolder() + "/../zips";
    return options;
  }
};

// One player with one phone, and the player's seat in the portal.
struct OnePlayerWithPortal : AppWithPortal {
  using AppWithPortal::AppWithPortal;

  template <class Phone = AppDriver>
  void RestartApp(GameType game) {  // restarts the app with the data that it has saved
    app.reset();
    app = StartApp<Phone>(std::string(ToString(game)));
  }
  template <class Phone = AppDriver> void SignInAsNewPlayer(GameType game) {  // as a new player
    RestartApp<Phone>(game);
    app->SignInAsGuest("Minh Anh");
    app->WaitForLobby("lobby");
  }
  Session& PlayerSession() { return portal.server.sessions.begin()->second; }
  Rooms::RoomSeat PlayerSeat() { return portal.server.rooms->FindSeat(PlayerSession().account); }
  bool IsInHand() { return PlayerSeat() && PlayerSeat().room->table->IsInHand(PlayerSeat().seat); }
  bool IsBackAtTable() {
    return app->IsAtTable() && PlayerSession().connectionId && PlayerSeat() && (*PlayerSeat()).hasTableOpen;
  }
  void LoseConnection() {
    portal.Disconnect(PlayerSession().account);
    app->RunUntil("the drop", [&] { return !PlayerSession().connectionId; });
  }

  std::unique_ptr<AppDriver> app;
};

// Example: INSTANTIATE_TEST_SUITE_P(Of, WaysOutTest, AllTableGames(), NameOfGame);
inline auto AllTableGames() {
  std::vector<GameType> games;
  for (auto& [game, make] : TableAutoPlayer::FactoriesByGame()) games.push_back(game);
  return testing::ValuesIn(games);
}
inline std::string NameOfGame(const testing::TestParamInfo<GameType>& test) { return ToString(test.param); }

}  // namespace plazio
