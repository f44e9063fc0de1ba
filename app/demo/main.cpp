// plazio_demo CONFIG_URL PICTURES: the real client without a window, led by a finger as a player would lead it: from
// the first start to the lobby, through two hands of Tien len against bots and back, and then a second start, which
// signs in by itself. The portal's time runs `speed` times as fast, and so does the client's.
#include <cstdio>
#include <filesystem>
#include <thread>

#include "app/app.h"
#include "core/game_ids.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "engine/run/test_finger.h"
#include "engine/widgets/text_input.h"
#include "games/tienlen/testing.h"
#include "lobby/channel_list.h"
#include "lobby/popup_create_room.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "session/popup_set_user_info.h"
#include "toolkit/util.h"

namespace plazio {
namespace {

namespace fs = std::filesystem;

constexpr double speed = 8;

class Demo {
 public:
  Demo(const AppOptions& options, std::string pictures, int& shown)
      : surface_(SDL_CreateRGBSurfaceWithFormat(0, 1, 1, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface),
        renderer_(SDL_CreateSoftwareRenderer(surface_.get()), SDL_DestroyRenderer),
        app_(options, renderer_.get()),
        pictures_(std::move(pictures)),
        shown_(shown) {}

  void Frame() {  // in real time: the servers are real
    next_ += std::chrono::microseconds(1000000 / 60);
    std::this_thread::sleep_until(next_);
    app_.GetStage().Step(speed / 60.0 * 1s);
  }
  void Wait(const char* what, const std::function<bool()>& holds, double seconds = 20) {
    for (double end = RealTime() + seconds; !holds();) {
      if (RealTime() > end) {
        Save("stuck");
        throw std::runtime_error(std::string("waited in vain for ") + what);
      }
      Frame();
    }
  }
  void Rest(double seconds) {
    for (double end = RealTime() + seconds; RealTime() < end;) Frame();
  }
  void Save(const std::string& name) {
    char number[16];
    std::snprintf(number, sizeof number, "%02d-", ++shown_);
    app_.GetScreen().Save(pictures_ + "/" + number + name + ".png");
  }
  Object& Find(const char* name) { return *app_.GetStage().Find(name); }
  bool IsShown(const char* name) {
    Object* object = app_.GetStage().Find(name);
    return object && object->IsActive();
  }
  void Tap(const char* name) {
    Wait(name, [&] { return IsShown(name); });
    Rest(0.3);
    finger.Tap(*app_.GetStage().Find(name));
  }
  bool IsIn(const char* scene) { return app_.GetStage().SceneName() == scene; }

  TestFinger finger{1, [this] { Frame(); }};

 private:
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface_;
  std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer_;
  App app_;
  std::string pictures_;
  int& shown_;
  std::chrono::steady_clock::time_point next_ = std::chrono::steady_clock::now();
};

void FirstStart(Demo& demo, const std::string& name) {
  demo.Frame();
  demo.Frame();
  demo.Save("start");
  demo.Wait("the login buttons", [&] { return demo.IsIn("LoginScene") && demo.IsShown("guest"); });
  demo.Rest(0.3);
  demo.Save("login");
  demo.Tap("guest");
  demo.Wait("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
  demo.Rest(0.5);
  demo.finger.Tap(PopupUtil::FindPopup<PopupSetUserInfo>()->object.GetBelow<TextInput>()->object);
  TextInput::Focused()->Type(name);
  demo.Rest(0.3);
  demo.Save("name");
  demo.Tap("btnOK");
  demo.Wait("the welcome", [] { return PopupUtil::FindPopup<PopupMessage>(); });
  demo.Rest(0.5);
  demo.Save("welcome");
  demo.Tap("btnOK");
}

void ReachLobby(Demo& demo, const char* picture) {
  demo.Wait("the lobby", [&] { return demo.IsIn("LobbyScene") && MyInfo::Instance().isInitialized; });
  demo.Rest(1);
  demo.Save(picture);
}

void PlayHands(Demo& demo) {
  demo.Wait("the two ways to play", [&] { return demo.IsShown("tienlen"); });
  demo.finger.Tap(demo.Find("tienlen").GetBelow<Button>()->object);
  demo.Wait("the channels", [&] { return demo.Find("channelListUI").GetBelow<LobbyChannelItem>(false) != nullptr; });
  demo.Rest(1);
  demo.Save("channels");
  demo.finger.Tap(demo.Find("channelListUI").GetBelow<LobbyChannelItem>(false)->object);
  demo.Wait("a room of his own", [] { return PopupUtil::FindPopup<PopupCreateRoom>(); });
  demo.Rest(1);
  demo.Save("create-room");
  demo.Tap("btnOK");
  demo.Wait("the table", [&] { return demo.IsIn(SceneNameTienlen); });
  TienlenFinger player(demo.finger, [&](double seconds) { demo.Rest(seconds); });
  int hands = 0, shown = 0, turns = 0;
  auto listening = Util::GetUser()->AddListener<Tienlen::GameResultToC>([&](auto&, const auto&) { ++hands; });
  auto play = [&] {
    if (player.CanPress("start")) player.Tap("start");
    if (player.IsOnTurn()) {
      if (++turns == 2) demo.Save("hand");
      player.PlayTurn();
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
  player.Tap("leave");
  demo.Wait(
      "the channel", [&] { return demo.IsIn(SceneNameLobby); }, 400);
  demo.Rest(4);
  demo.Save("channel");
}

int Run(const std::string& configUrl, const std::string& pictures) {
  const fs::path device = fs::path(pictures) / "device";
  fs::remove_all(pictures);
  fs::create_directories(device);
  AppOptions options{.configUrl = configUrl, .folder = device};
  const std::string name = "Minh Anh";
  int shown = 0;
  int64_t gold = 0;
  {
    Demo demo(options, pictures, shown);
    FirstStart(demo, name);
    ReachLobby(demo, "lobby");
    gold = MyInfo::Instance().GameMoney();
    PlayHands(demo);
  }
  {
    Demo demo(options, pictures, shown);
    ReachLobby(demo, "lobby-again");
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
    if (count != 3) throw std::runtime_error("plazio_demo CONFIG_URL PICTURES");
    return plazio::Run(words[1], words[2]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "demo: %s\n", error.what());
    return 1;
  }
}
