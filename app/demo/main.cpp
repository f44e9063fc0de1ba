// plazio_demo FOLDER GAME…: runs the whole client without a window and taps its screen as a player would. Signs in,
// runs all demos in the lobby and plays two hands against bots. Deletes the old content of FOLDER and saves screenshots
// there.
//
// Each GAME starts its own app on the same device. AIO is the all-in-one app, in which one hand of each game is played.
// The portal runs in the same process. Its clock advances with the client's frames, so the result doesn't depend on how
// busy the machine is.
#include <cstdio>
#include <filesystem>

#include "app/portal_testing.h"
#include "core/money.h"
#include "engine/run/run_main.h"
#include "portal/mail.h"
#include "portal/relationships.h"
#include "protocol/KimboRoomProto.pb.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/XitoRoomProto.pb.h"

namespace plazio {
namespace {

namespace fs = std::filesystem;

// Increments `hands` at the end of each hand, as long as the subscription lasts.
ScopedSubscription CountHands(const std::string& game, int& hands) {
  UserAgent& user = *Util::GetUser();
  auto count = [&hands](auto&, const auto&) { ++hands; };
  if (game == "Xito") return user.AddListener<Xito::GameResultToC>(count);
  if (game == "Tuvo") return user.AddListener<Common::MBEndGameNoti>(count);
  if (game == "Kimbo") return user.AddListener<Kimbo::RummyGameEndNoti>(count);
  return user.AddListener<Tienlen::GameResultToC>(count);
}

void WaitAndSaveScreenshot(AppDriver& driver, const std::string& name) {
  driver.RunFor(2s);  // the lists load, and the animations end
  driver.SaveScreenshotIfRequested(name);
}

// Plays this number of hands at the player's table, then leaves it. Saves screenshots of the player's second move, of
// each result and of the lobby.
void PlayHandsAndLeave(AppDriver& driver, const std::string& game, int handCount) {
  int finishedHands = 0, shownResults = 0, moves = 0;
  const ScopedSubscription counting = CountHands(game, finishedHands);
  auto play = [&] {
    if (driver.autoPlayer.HasToAct()) {
      ++moves;
      if (moves == 2) driver.SaveScreenshotIfRequested(game + "-hand");
    }
    driver.autoPlayer.StartHandOrPlay();
    if (shownResults < finishedHands) {
      driver.RunFor(3s);  // Each result is shown for at least 5 seconds.
      driver.SaveScreenshotIfRequested(game + "-result");
      ++shownResults;
    }
  };
  driver.RepeatUntil(
      "the last result", [&] { return shownResults == handCount; }, play, 1500s);
  driver.FinishHandAndLeaveTable();
  WaitAndSaveScreenshot(driver, game + "-channel");
}

// Plays one hand of each game in the all-in-one app.
void PlayEveryGame(AppDriver& driver) {
  for (auto& [type, makeAutoPlayer] : TableAutoPlayer::FactoriesByGame()) {
    const std::string game = ToString(type);
    driver.ChooseGame(type);
    WaitAndSaveScreenshot(driver, "all-" + game);
    driver.TakeSeatInChosenGame();
    PlayHandsAndLeave(driver, game, 1);
    driver.Tap("backButton");
    driver.RunUntil("the game selection screen", [&] { return driver.IsObjectActive("gameModeSelectUI"); });
  }
  WaitAndSaveScreenshot(driver, "all-games");
}

// Sends a friend request and a message from another player.
void SendMailsTo(Portal& portal, const std::string& name) {
  const int64_t sender = portal.MakeAccount("Thu Hà"), player = Relationships(portal.server).FindByNickname(name)->id;
  Mailboxes mail(portal.server);
  mail.SendMail(player, {.category = Common::MailInfo::FRIEND_REQUEST, .sender = sender});
  mail.SendMail(player,
                {.category = Common::MailInfo::SEND_MESSAGE, .text = "Tối nay chơi tiếp nhé!", .sender = sender});
}

// First deletes everything in `folder`.
int ReplaceFolderWithDemoScreenshots(const fs::path& folder, const std::vector<std::string>& games) {
  fs::remove_all(folder);
  fs::create_directories(folder);
  AppTestEnvironment environment({.promotionPictureFolder = Packages::FindBundledPackagesFolder() + "/../pictures",
                                  .hasDailyGoldAndPopups = true});
  const std::string name = "Minh Anh";
  int screenshots = 0, demos = 0;
  for (const std::string& game : games) {
    const bool isFirst = &game == &games.front();
    const std::unique_ptr<AppDriver> app = environment.StartApp(game);
    AppDriver& driver = *app;
    driver.saveScreenshot = [&](const std::string& moment) {
      ++screenshots;
      char number[16];
      std::snprintf(number, sizeof number, "%02d-", screenshots);
      driver.GetScreen().SaveScreenshot(folder / (number + moment + ".png"));
    };
    if (isFirst) {
      driver.CreateGuestAccount(name);  // the next apps sign in by themselves
      SendMailsTo(environment.portal, name);
    }
    driver.WaitForLobby(game + "-lobby");
    if (MyInfo::Instance().NIckname() != name) throw std::runtime_error("another player is signed in");
    auto closeAlerts = [&] {  // about daily gifts and new levels
      driver.RunFor(1s);
      while (AppDriver::TopAlert()) {
        driver.TapAlertOK();
        driver.RunFor(1s);
      }
    };
    if (isFirst) {
      for (auto& [demoName, play] : Demo::AllByName()) {
        closeAlerts();
        play(driver);
        ++demos;
      }
    }
    closeAlerts();
    const int64_t goldBefore = MyInfo::Instance().GameMoney();
    if (game == "AIO") {
      PlayEveryGame(driver);
    } else {
      driver.CreateRoom();
      PlayHandsAndLeave(driver, game, 2);
    }
    const int64_t change = MyInfo::Instance().GameMoney() - goldBefore;
    std::printf("%s: %s gold %s\n", game.c_str(), ToCommaString(std::abs(change)).c_str(), change < 0 ? "lost" : "won");
    std::fflush(stdout);
  }
  std::printf("demo: %d game%s, %d demos, %d screenshots\n", int(games.size()), games.size() == 1 ? "" : "s", demos,
              screenshots);
  return 0;
}

}  // namespace
}  // namespace plazio

int main(int argc, char** argv) {
  return engine::RunMain("demo", [&] {
    if (argc < 3) throw std::runtime_error("usage: plazio_demo FOLDER GAME...");
    return plazio::ReplaceFolderWithDemoScreenshots(argv[1], {argv + 2, argv + argc});
  });
}
