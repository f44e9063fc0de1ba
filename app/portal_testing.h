// For tests: runs the whole client and the whole portal in one process. The portal's clock advances with the client's
// frames.
#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <regex>

#include "app/testing.h"
#include "engine/content/packages.h"
#include "engine/run/environment.h"
#include "lobby/lobby_scene.h"
#include "portal/calendar.h"
#include "portal/portal.h"
#include "portal/table.h"
#include "table/cards_from_text.h"
#include "toolkit/logger.h"

extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes();  // absent in a build without sanitizers

namespace plazio {

// Returns the memory that this program uses, or 0 in a build without sanitizers.
inline size_t AllocatedBytes() {
  return __sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes() : 0;
}

// Returns false if the text contains a text key, an unfilled placeholder or a name from the code.
inline bool IsReadableText(const std::string& text) {
  static const std::regex unreadable("[@{}_]|[a-z][A-Z]|null");
  return !std::regex_search(text, unreadable);
}

// Calls `poll` for 0.3 ms of wall-clock time, so that messages pass through the sockets.
template <class Poll> void PollSocketsBriefly(const Poll& poll) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::microseconds(300);
  while (std::chrono::steady_clock::now() < end) poll();
}

// Calls `poll` until the condition holds, however slow the machine is. Throws after a minute of wall-clock time.
template <class Poll> void PollUntil(const char* what, const std::function<bool()>& condition, const Poll& poll) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
  while (!condition()) {
    if (std::chrono::steady_clock::now() > end) throw std::runtime_error(std::string("timed out: ") + what);
    poll();
  }
}

// Sets the player's gold, and gives them a level that is high enough to send gifts. Does not tell the client.
inline void PrepareForGifts(Portal& portal, int64_t account, int64_t gold) {
  Account prepared = portal.server.accounts.Find(account).value();
  prepared.level = 12;
  portal.server.accounts.SaveExceptBalances(prepared);
  portal.SetGoldSilently(account, gold);
}

// Calls `sendRequest` and closes the player's connection before the portal sends `reply`. Returns after the
// connection closes.
inline void DropConnectionBeforeReply(AppDriver& app, Portal& portal, int64_t account, const std::string& reply,
                                      const std::function<void()>& sendRequest) {
  portal.DropConnectionBeforeSending(reply);
  sendRequest();
  app.RunUntil(reply.c_str(), [&] { return !portal.server.FindSession(account)->connectionId; });
}

// The constructor only starts the portal. StartApp starts the app.
struct AppTestEnvironment {
  explicit AppTestEnvironment(PortalOptions options = {}) : portal(WithTestSettings(std::move(options))) {}
  ~AppTestEnvironment() { std::filesystem::remove_all(dataFolder); }

  // Starts the app for `game` (see AppOptions::game) with the data that the last app saved, so a player who was
  // signed in is soon signed in again. A test can pass its own class derived from AppDriver.
  template <class Driver = AppDriver> std::unique_ptr<AppDriver> StartApp(const std::string& game = "Tienlen") {
    auto app =
        std::make_unique<Driver>(AppOptions{.game = game, .configUrl = portal.ConfigUrl(), .dataFolder = dataFolder},
                                 [this] { RunPortalForOneFrame(); });
    // Saves screenshots only with PLAZIO_PICTURES=FOLDER. A RunUntil that times out saves "stuck".
    app->saveScreenshot = [this, &screen = app->GetScreen()](const std::string& name) {
      const char* folder = std::getenv("PLAZIO_PICTURES");
      if (folder && (savesAllScreenshots || name == "stuck")) screen.SaveScreenshot(folder + ('/' + name + ".png"));
    };
    return app;
  }
  // Called before each frame. Advances the portal's clock and polls the portal.
  void RunPortalForOneFrame() {
    if (!isPortalTimeStopped) portalTime += std::chrono::microseconds(1000000 / 60);
    PollSocketsBriefly([this] { portal.Poll(); });
  }
  static void SendAppToBackground() {
    Stage::current->SetAppInBackground(true);
    Stage::current->Step(0s);  // sends the messages of OnPause
  }
  // Pauses the app until the condition holds, for at least a second. Calls `whilePaused` once per second. Only the
  // portal's clock skips this time, so the client's requests don't expire and its connection stays.
  void PauseAppUntil(
      const std::function<bool()>& condition, const std::function<void()>& whilePaused = [] {}) {
    SendAppToBackground();
    int seconds = 0;
    do {
      ASSERT_LT(seconds, 2000) << "the condition never holds";
      portal.SkipTime(1s);
      RunPortalForOneFrame();
      whilePaused();
      ++seconds;
    } while (!condition());
    Stage::current->SetAppInBackground(false);
  }
  // Pauses the app for this many seconds. After UsePortalClockForTimeouts, its requests can expire in that time.
  void PauseApp(int seconds) {
    SendAppToBackground();
    for (int second = 0; second < seconds; ++second) {
      portalTime += std::chrono::seconds(1);
      portal.Poll();
    }
    Stage::current->SetAppInBackground(false);
  }
  // From now on, requests of the running app expire by the portal's clock, which advances with the frames.
  void UsePortalClockForTimeouts() {
    BrovikCoreInspector::Instance()->connector.clock = [this] { return portalTime; };
  }
  Session& PlayerSession() { return portal.server.sessions.begin()->second; }  // of the only player who signed in
  int CountRequests(const std::string& name) {
    const std::string start = "> " + name + ' ';
    return int(std::ranges::count_if(portal.Trace(), [&](auto& line) { return line.starts_with(start); }));
  }

  std::chrono::steady_clock::time_point portalTime = std::chrono::steady_clock::now();
  bool isPortalTimeStopped = false;  // the client's clock continues
  bool savesAllScreenshots = false;  // needs PLAZIO_PICTURES=FOLDER; if false, only a timeout saves a screenshot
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

// What can interrupt a player. `Pause` sends the app to the background and back at once. A test suite can run once for
// each of several interruptions:
//   INSTANTIATE_TEST_SUITE_P(After, MyTest, testing::Values(Interruption::Restart), NameOfInterruption);
enum class Interruption { LostConnection, Restart, Pause, SignInOnOtherPhone };
inline std::string NameOfInterruption(const testing::TestParamInfo<Interruption>& test) {
  constexpr const char* names[] = {"ALostConnection", "ARestart", "APause", "ASignInOnOtherPhone"};
  return names[static_cast<int>(test.param)];
}

// One player with one phone, who is signed in after SignInAsNewPlayer. Gives access to the player's session and seat in
// the portal.
struct OnePlayerWithPortal : AppTestEnvironment {
  using AppTestEnvironment::AppTestEnvironment;

  // Also starts the first app. Does not wait for the sign-in.
  template <class Driver = AppDriver> void RestartApp(GameType game) {
    startedGame = game;
    app.reset();
    app = StartApp<Driver>(std::string(ToString(game)));
  }
  template <class Driver = AppDriver> void SignInAsNewPlayer(GameType game) {
    RestartApp<Driver>(game);
    app->CreateGuestAccount("Minh Anh");
    app->WaitForLobby();
  }
  Rooms::RoomSeat PlayerSeat() { return portal.server.rooms->FindSeat(PlayerSession().account); }
  bool IsPlayerInHand() { return PlayerSeat() && PlayerSeat().room->table->IsInHand(PlayerSeat().seat); }
  // Whether the app shows the table and the portal knows that.
  bool IsConnectedAtTable() {
    return app->IsAtTable() && PlayerSession().connectionId && PlayerSeat() && PlayerSeat()->hasTableOpen;
  }
  int64_t PortalGold() { return portal.GoldOf(PlayerSession().account); }  // the player's gold in the portal
  // Sets the gold to an amount that is enough for the first channel of each game. Does not tell the client.
  void GiveGoldForSeat() { portal.SetGoldSilently(PlayerSession().account, 1'000'000); }
  void WaitForTable() {
    app->RunUntil("the table", [&] { return IsConnectedAtTable(); });
  }
  void TakeSeat() {  // in the first channel; see TakeSeatOrOpenRoomForm
    app->TakeSeatOrOpenRoomForm();
    WaitForTable();
  }
  // Does the next thing on the way from the lobby to a table: enters a channel, opens the form for a new room, or
  // confirms the form. Before that, `fillForm` can choose the room's options.
  void StepTowardsTable(const std::function<void()>& fillForm = [] {}) {
    if (auto* form = PopupUtil::FindPopup<PopupCreateRoom>()) {
      fillForm();
      app->finger.Tap(*form->object.FindDescendant("btnOK"));
    } else if (LobbySceneManager::GetState() != eLobbyState::InChannel) {
      GiveGoldForSeat();
      app->RunFor(1s);  // the lobby may show an alert to a player who has lost all gold
      if (!AppDriver::TopAlert()) app->TakeSeatOrOpenRoomForm();
    } else if (app->IsObjectActive("createRoom")) {
      app->finger.Tap(UIDriver::Find("createRoom"));
    }
  }
  // Plays automatically until the condition holds. Throws if it does not hold within ten minutes of RealTime().
  void PlayUntil(const char* event, const std::function<bool()>& condition) {
    auto play = [this] {
      app->autoPlayer.StartHandOrPlay();
      app->RunFor(0.3s);  // the cards move
    };
    app->RepeatUntil(event, condition, play, 600s);
  }

  // ---- interruptions
  void LoseConnection() {  // returns before the client reconnects
    portal.Disconnect(PlayerSession().account);
    app->RunUntil("the end of the connection", [&] { return !PlayerSession().connectionId; });
  }
  // Only sends the client the message that the player signed in on another phone. The portal keeps the player's session
  // and seat.
  void PushLogoutByOtherPhone(const std::string& phone) {
    Common::LoginResult reason;
    reason.set_ret_code(Common::LoginResult::RET_DUPLICATED);
    reason.set_reason(phone);
    Base::ForceLogoutNoti logout;
    *logout.add_payload() = ToPayloadEntry(Packet(reason));
    portal.Push(PlayerSession().account, logout);
  }
  // Simulates a sign-in on another phone with PushLogoutByOtherPhone. Also expects an alert that names that phone.
  void ForceLogoutAndExpectLoginScene() {
    app->RunUntil("the player's connection", [&] { return PlayerSession().connectionId; });
    PushLogoutByOtherPhone("Pixel");
    EXPECT_EQ(app->CloseAlert(), Format(Translate("@PopupDuplicate_ShowOnKickedDV"), PlayerText("Pixel")));
    app->RunUntil("the login scene", [&] { return app->IsInScene(AppBuild::LoginScene()); });
  }
  // Does not wait for the reconnect. After a sign-in on another phone, the player signs in on this phone again.
  void Interrupt(Interruption interruption) {
    switch (interruption) {
      case Interruption::LostConnection: LoseConnection(); break;
      case Interruption::Restart: RestartApp(startedGame); break;
      case Interruption::Pause:  // as during a phone call
        Stage::current->SetAppInBackground(true);
        Stage::current->SetAppInBackground(false);
        app->RunFor(0.2s);  // the app continues
        break;
      case Interruption::SignInOnOtherPhone: ForceLogoutAndExpectLoginScene(); app->Tap("guest");
    }
  }
  void InterruptAndReturnToTable(Interruption interruption) {
    Interrupt(interruption);
    WaitForTable();
  }

  std::unique_ptr<AppDriver> app;
  GameType startedGame{};  // the game of the last RestartApp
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
