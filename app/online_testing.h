// For tests: the whole client and the whole portal in one process. Game time is what both sides go by.
#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <regex>

#include "app/testing.h"
#include "engine/content/packages.h"
#include "engine/run/asked.h"
#include "portal/calendar.h"
#include "portal/portal.h"
#include "portal/table.h"
#include "toolkit/logger.h"

namespace plazio {

// No key of a text, no place that was not filled, no name from the program.
inline bool IsPlain(const std::string& told) {
  static const std::regex odd("[@{}_]|[a-z][A-Z]|null");
  return !std::regex_search(told, odd);
}

struct AppOnline {
  explicit AppOnline(PortalOptions options = {}) : portal(WithClock(std::move(options))) {}
  ~AppOnline() { std::filesystem::remove_all(folder); }

  template <class Phone = AppDriver>
  std::unique_ptr<AppDriver> StartApp(const std::string& game = "Tienlen") {  // with what the last one has kept
    auto app = std::make_unique<Phone>(AppOptions{.game = game, .configUrl = portal.ConfigUrl(), .folder = folder},
                                       [this] { Pace(); });
    // PLAZIO_PICTURES=FOLDER keeps a picture of where it stands still.
    app->saved = [&screen = app->GetScreen()](const std::string& name) {
      if (const char* pictures = std::getenv("PLAZIO_PICTURES"); pictures && name == "stuck")
        screen.Save(std::string(pictures) + "/stuck.png");
    };
    return app;
  }
  void Pace() {  // before each frame; sockets get a moment of real time
    if (!isHeld) now += std::chrono::microseconds(1000000 / 60);
    const auto arrived = std::chrono::steady_clock::now() + std::chrono::microseconds(300);
    while (std::chrono::steady_clock::now() < arrived) portal.Poll();
  }

  std::chrono::steady_clock::time_point now = std::chrono::steady_clock::now();
  bool isHeld = false;  // the portal's time stands still
  Portal portal;
  const std::string folder = testing::TempDir() + "plazio-app-" + std::to_string(getpid());

 private:
  PortalOptions WithClock(PortalOptions options) {
    options.seed = 1;
    options.clock = [this] { return now; };
    options.beganAt = NoonInVietnam();
    options.content = Packages::BesideProgram() + "/../zips";
    return options;
  }
};

// One player with one phone, and his seat as the portal knows it.
struct OnePlayerOnline : AppOnline {
  using AppOnline::AppOnline;

  template <class Phone = AppDriver> void Start(GameType game) {  // the app anew, with what it has kept
    app.reset();
    app = StartApp<Phone>(std::string(InWords(game)));
  }
  template <class Phone = AppDriver> void SignIn(GameType game) {  // as a new player
    Start<Phone>(game);
    app->SignInAsGuest("Minh Anh");
    app->ReachLobby("lobby");
  }
  Session& Player() { return portal.hall.sessions.begin()->second; }
  Rooms::Found Seat() { return portal.hall.rooms->Of(Player().account); }
  bool IsInHand() { return Seat() && Seat().room->table->IsInHand(Seat().seat); }
  bool IsBack() { return app->IsAtTable() && Player().line && Seat() && (*Seat()).isHere; }
  void LoseLine() {
    portal.DropLine(Player().account);
    app->Wait("the drop", [&] { return !Player().line; });
  }

  std::unique_ptr<AppDriver> app;
};

// INSTANTIATE_TEST_SUITE_P(Of, WaysOutTest, EveryTable(), NameOfGame);
inline auto EveryTable() {
  std::vector<GameType> games;
  for (auto& [game, make] : TableFinger::Games()) games.push_back(game);
  return testing::ValuesIn(games);
}
inline std::string NameOfGame(const testing::TestParamInfo<GameType>& test) { return InWords(test.param); }

}  // namespace plazio
