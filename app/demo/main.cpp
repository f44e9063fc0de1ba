// plazio_demo GAME CONFIG_URL PICTURES: the real client without a window, led by a finger as a player would lead it:
// from the first start to the lobby, through two hands against bots and back, and then a second start, which signs in
// by itself. The portal's time runs `speed` times as fast, and so does the client's.
#include <cstdio>
#include <filesystem>
#include <thread>

#include "app/testing.h"
#include "core/money.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/XitoRoomProto.pb.h"
#include "toolkit/util.h"

namespace plazio {
namespace {

namespace fs = std::filesystem;
constexpr double speed = 8;

class Demo : public AppDriver {
 public:
  Demo(const AppOptions& options, const std::string& pictures, int& shown)
      : AppDriver(options, speed, [this] {  // the portal's time is real
          next_ += std::chrono::microseconds(1000000 / 60);
          std::this_thread::sleep_until(next_);
        }) {
    saved = [this, pictures, &shown](const std::string& name) {
      char number[16];
      std::snprintf(number, sizeof number, "%02d-", ++shown);
      GetScreen().Save(pictures + "/" + number + name + ".png");
    };
  }

 private:
  std::chrono::steady_clock::time_point next_ = std::chrono::steady_clock::now();
};

// Calls whenever a hand of this game has ended.
std::function<void()> HearResults(std::function<void()> act) {
  auto hear = [&]<class M>(const M&) { return Util::GetUser()->AddListener<M>([act](auto&, const auto&) { act(); }); };
  switch (GameModeManager::GetCurrentGameMode()) {
    case GameType::Tuvo: return hear(Common::MBEndGameNoti());
    case GameType::Xito: return hear(Xito::GameResultToC());
    default: return hear(Tienlen::GameResultToC());
  }
}

void PlayHands(Demo& demo) {
  int hands = 0, shown = 0, turns = 0;
  auto listening = HearResults([&] { ++hands; });
  auto play = [&] {
    if (demo.player.CanPress("start")) demo.player.Tap("start");
    if (demo.player.IsOnTurn()) {
      if (++turns == 2) demo.Save("hand");
      demo.player.PlayTurn();
    }
    if (shown < hands) {
      demo.Rest(5);
      demo.Save("result");
      ++shown;
    }
    return shown == 2;
  };
  demo.Wait("two hands", play, 1500);
  listening();
  demo.player.Tap("leave");
  demo.Wait(
      "the channel", [&] { return demo.IsIn(SceneNameLobby); }, 400);
  demo.Rest(4);
  demo.Save("channel");
}

int Run(const std::string& game, const std::string& configUrl, const std::string& pictures) {
  const fs::path device = fs::path(pictures) / "device";
  fs::remove_all(pictures);
  fs::create_directories(device);
  AppOptions options{.game = game, .configUrl = configUrl, .folder = device};
  const std::string name = "Minh Anh";
  int shown = 0;
  int64_t gold = 0;
  {
    Demo demo(options, pictures, shown);
    demo.SignInAsGuest(name);
    demo.ReachLobby("lobby");
    gold = MyInfo::Instance().GameMoney();
    demo.MakeRoom();
    PlayHands(demo);
  }
  {
    Demo demo(options, pictures, shown);
    demo.ReachLobby("lobby-again");
  }
  fs::remove_all(device);
  if (MyInfo::Instance().NIckname() != name) throw std::runtime_error("somebody else was signed in");
  gold = MyInfo::Instance().GameMoney() - gold;
  std::printf("demo: %d screens, 2 hands, %s gold %s\n", shown, ToCommaString(std::abs(gold)).c_str(),
              gold < 0 ? "lost" : "won");
  return 0;
}

}  // namespace
}  // namespace plazio

int main(int count, char** words) {
  try {
    if (count != 4) throw std::runtime_error("plazio_demo GAME CONFIG_URL PICTURES");
    return plazio::Run(words[1], words[2], words[3]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "demo: %s\n", error.what());
    return 1;
  }
}
