// plazio_demo PICTURES GAME…: runs the real client without a window, taps its screen as a player would, and saves
// pictures. It signs in, plays the demonstration of each module in the lobby, and then two hands against bots.
//
// Each GAME is a separate app on the same device. AIO is the app for all games, which plays one hand of each. The
// portal runs in the same process and uses the client's clock, so the result doesn't depend on how busy the machine is.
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

// Counts the hands that end while the subscription lasts.
Subscription CountHands(const std::string& game, int& hands) {
  UserAgent& user = *Util::GetUser();
  auto count = [&hands](auto&, const auto&) { ++hands; };
  if (game == "Xito") return user.AddListener<Xito::GameResultToC>(count);
  if (game == "Tuvo") return user.AddListener<Common::MBEndGameNoti>(count);
  if (game == "Kimbo") return user.AddListener<Kimbo::RummyGameEndNoti>(count);
  return user.AddListener<Tienlen::GameResultToC>(count);
}

void PlayHands(AppDriver& demo, const std::string& game, int most) {
  int hands = 0, shown = 0, turns = 0;
  const Subscription counting = CountHands(game, hands);
  auto play = [&] {
    if (demo.autoPlayer.CanPress("start")) demo.autoPlayer.Tap("start");
    if (demo.autoPlayer.HasToAct()) {
      if (++turns == 2) demo.SaveScreenshot(game + "-hand");
      demo.autoPlayer.PlayTurn();
    }
    if (shown < hands) {
      demo.RunFor(3);  // every result is shown for at least 5 seconds
      demo.SaveScreenshot(game + "-result");
      ++shown;
    }
    return shown == most;
  };
  demo.RunUntil("his hands", play, 1500);
  counting.end();
  demo.LeaveTable();
  demo.RunFor(2);
  demo.SaveScreenshot(game + "-channel");
}

void PlayEveryGame(AppDriver& demo) {
  for (auto& [type, finger] : TableAutoPlayer::FactoriesByGame()) {
    const std::string game = ToString(type);
    demo.ChooseGame(type);
    demo.RunFor(2);
    demo.SaveScreenshot("all-" + game);
    demo.TakeSeat();
    PlayHands(demo, game, 1);
    demo.Tap("backButton");
    demo.RunUntil("the games", [&] { return demo.IsShown("gameModeSelectUI"); });
  }
  demo.RunFor(2);
  demo.SaveScreenshot("all-games");
}

void SendMailsTo(Portal& portal, const std::string& name) {  // adds mails from another player
  const int64_t other = portal.MakeAccount("Thu Hà"), player = Relationships(portal.server).FindByNickname(name)->id;
  Mailboxes mail(portal.server);
  mail.SendMail(player, {.category = Common::MailInfo::FRIEND_REQUEST, .sender = other});
  mail.SendMail(player,
                {.category = Common::MailInfo::SEND_MESSAGE, .text = "Tối nay chơi tiếp nhé!", .sender = other});
}

int RunDemonstration(const fs::path& pictures, const std::vector<std::string>& games) {
  fs::remove_all(pictures);
  fs::create_directories(pictures);
  AppWithPortal online({.pictureFolder = Packages::DefaultFolder() + "/../pictures", .hasDailyGoldAndPopups = true});
  const std::string name = "Minh Anh";
  int shown = 0, acts = 0;
  for (const std::string& game : games) {
    const std::unique_ptr<AppDriver> app = online.StartApp(game);
    AppDriver& demo = *app;
    demo.saveScreenshot = [&](const std::string& moment) {
      char number[16];
      std::snprintf(number, sizeof number, "%02d-", ++shown);
      demo.GetScreen().SaveScreenshot(pictures / (number + moment + ".png"));
    };
    if (&game == &games.front()) {
      demo.SignInAsGuest(name);  // the next apps sign in by themselves
      SendMailsTo(online.portal, name);
    }
    demo.WaitForLobby(game + "-lobby");
    if (MyInfo::Instance().NIckname() != name) throw std::runtime_error("somebody else was signed in");
    auto closeMessages = [&] {  // daily greetings, new levels
      for (demo.RunFor(1); AppDriver::TopMessage(); demo.RunFor(1)) {
        demo.finger.Tap(*AppDriver::TopMessage()->object.FindDescendant("btnOK"));
      }
    };
    for (auto& [act, play] : Demo::All()) {
      if (&game != &games.front()) break;
      closeMessages();
      play(demo);
      ++acts;
    }
    closeMessages();
    const int64_t gold = MyInfo::Instance().GameMoney();
    if (game == "AIO") {
      PlayEveryGame(demo);
    } else {
      demo.CreateRoom();
      PlayHands(demo, game, 2);
    }
    const int64_t change = MyInfo::Instance().GameMoney() - gold;
    std::printf("%s: %s gold %s\n", game.c_str(), ToCommaString(std::abs(change)).c_str(), change < 0 ? "lost" : "won");
    std::fflush(stdout);
  }
  std::printf("demo: %d game%s, %d acts, %d pictures\n", int(games.size()), games.size() == 1 ? "" : "s", acts, shown);
  return 0;
}

}  // namespace
}  // namespace plazio

int main(int count, char** words) {
  return engine::RunMain("demo", [&] {
    if (count < 3) throw std::runtime_error("plazio_demo PICTURES GAME...");
    return plazio::RunDemonstration(words[1], {words + 2, words + count});
  });
}
