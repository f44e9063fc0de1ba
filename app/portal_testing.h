// For tests: runs the whole client and the whole portal in one process. The portal's clock advances with the client's
// frames.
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
#include "table/cards_from_text.h"
#include "toolkit/logger.h"

namespace plazio {

// Returns false if the text contains a text key, an unfilled placeholder or a name from the code.
inline bool IsReadableText(const std::string& text) {
  static const std::regex unreadable("[@{}_]|[a-z][A-Z]|null");
  return !std::regex_search(text, unreadable);
}

struct AppWithPortal {
  explicit AppWithPortal(PortalOptions options = {}) : portal(WithTestSettings(std::move(options))) {}
  ~AppWithPortal() { std::filesystem::remove_all(dataFolder); }

  // Starts the app for `game` (see AppOptions::game) with the data that the last app has saved, so a player who was
  // signed in still is. A test can pass its own class derived from AppDriver.
  template <class Driver = AppDriver> std::unique_ptr<AppDriver> StartApp(const std::string& game = "Tienlen") {
    auto app =
        std::make_unique<Driver>(AppOptions{.game = game, .configUrl = portal.ConfigUrl(), .dataFolder = dataFolder},
                                 [this] { RunPortalForOneFrame(); });
    // With PLAZIO_PICTURES=FOLDER, a RunUntil that times out saves a screenshot there.
    app->saveScreenshot = [&screen = app->GetScreen()](const std::string& name) {
      if (const char* pictures = std::getenv("PLAZIO_PICTURES"); pictures && name == "stuck")
        screen.SaveScreenshot(std::string(pictures) + "/stuck.png");
    };
    return app;
  }
  // Called before each frame. Advances the portal's clock, and polls the portal for 0.3 ms of real time, so that
  // messages pass through the sockets.
  void RunPortalForOneFrame() {
    if (!isPortalTimeStopped) portalTime += std::chrono::microseconds(1000000 / 60);
    const auto end = std::chrono::steady_clock::now() + std::chrono::microseconds(300);
    while (std::chrono::steady_clock::now() < end) portal.Poll();
  }

  std::chrono::steady_clock::time_point portalTime = std::chrono::steady_clock::now();
  bool isPortalTimeStopped = false;  // the client's clock continues
  Portal portal;
  const std::string dataFolder = testing::TempDir() + "plazio-app-" + std::to_string(getpid());

 private:
  PortalOptions WithTestSettings(PortalOptions options) {
    options.randomSeed = 1;
    options.clock = [this] { return portalTime; };
    options.startUnixTime = TodaysVietnamNoonForTests();
    options.packageFolder = Packages::FindBundledPackagesFolder() + "/../zips";
    return options;
  }
};

// Converts cards such as "4s 10h Ac 2d" to the protocol's card numbers, for Portal::QueuePresetDeal.
inline std::vector<int> CardNumbers(const std::string& cards) {
  std::vector<int> numbers;
  for (const CardData& card : Cards(cards)) numbers.push_back(card.GetServerData());
  return numbers;
}

// One player with one phone, who is signed in after SignInAsNewPlayer. Gives access to the player's session and seat in
// the portal.
struct OnePlayerWithPortal : AppWithPortal {
  using AppWithPortal::AppWithPortal;

  template <class Driver = AppDriver> void RestartApp(GameType game) {  // also starts the first app
    app.reset();
    app = StartApp<Driver>(std::string(ToString(game)));
  }
  template <class Driver = AppDriver> void SignInAsNewPlayer(GameType game) {
    RestartApp<Driver>(game);
    app->CreateGuestAccount("Minh Anh");
    app->WaitForLobbyAndCloseGreetings("lobby");
  }
  Session& PlayerSession() { return portal.server.sessions.begin()->second; }
  Rooms::RoomSeat PlayerSeat() { return portal.server.rooms->FindSeat(PlayerSession().account); }
  bool IsInHand() { return PlayerSeat() && PlayerSeat().room->table->IsInHand(PlayerSeat().seat); }
  bool IsBackAtTable() {
    return app->IsAtTable() && PlayerSession().connectionId && PlayerSeat() && (*PlayerSeat()).hasTableOpen;
  }
  void LoseConnection() {
    portal.Disconnect(PlayerSession().account);
    app->RunUntil("the end of the connection", [&] { return !PlayerSession().connectionId; });
  }

  std::unique_ptr<AppDriver> app;
};

// All games that have an auto player, as values for a test suite:
//   INSTANTIATE_TEST_SUITE_P(Of, TableExitTest, AllTableGames(), NameOfGame);
inline auto AllTableGames() {
  std::vector<GameType> games;
  for (auto& [game, make] : TableAutoPlayer::FactoriesByGame()) games.push_back(game);
  return testing::ValuesIn(games);
}
inline std::string NameOfGame(const testing::TestParamInfo<GameType>& test) { return ToString(test.param); }

}  // namespace plazio
