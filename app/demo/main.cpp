// plazio_demo CONFIG_URL PICTURES: the real client without a window, led by a finger as a player would lead it: from
// the first start to the lobby, and then a second start, which signs in by itself.
#include <cstdio>
#include <filesystem>
#include <thread>

#include "app/app.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "engine/run/test_finger.h"
#include "engine/widgets/text_input.h"
#include "lobby/popup_create_room.h"
#include "lobby/lobby_scene.h"
#include "session/popup_set_user_info.h"

namespace plazio {
namespace {

namespace fs = std::filesystem;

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
    app_.GetStage().Step();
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
  bool IsShown(const char* name) {
    Object* object = app_.GetStage().Find(name);
    return object && object->IsActive();
  }
  void Tap(const char* name) {
    Wait(name, [&] { return IsShown(name); });
    Rest(0.3);
    finger.Tap(*app_.GetStage().Find(name));
  }
  Stage& GetStage() { return app_.GetStage(); }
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
  demo.Wait("the login buttons", [&] { return demo.IsIn("LoginScene") && !demo.IsShown("progress"); });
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

void LookAtRooms(Demo& demo) {
  demo.Tap("play");  // Tien len, for four
  demo.Wait("the channels", [] { return !LobbySceneManager::listChannel.empty(); });
  demo.Rest(0.5);
  demo.Save("channels");
  LobbyChannelItem* channel = nullptr;
  demo.GetStage().Each<LobbyChannelItem>([&](LobbyChannelItem& row) { channel = channel ? channel : &row; });
  demo.finger.Tap(*channel);
  demo.Wait("the offer to make a room", [] { return PopupUtil::FindPopup<PopupCreateRoom>(); });
  demo.Rest(0.5);
  demo.Save("new-room");
  demo.Tap("btnCancle");
  demo.Rest(0.5);
  demo.Save("rooms");
}

void ReachLobby(Demo& demo, const char* picture) {
  demo.Wait("the lobby", [&] { return demo.IsIn("LobbyScene") && MyInfo::Instance().isInitialized; });
  demo.Rest(1);
  demo.Save(picture);
}

int Run(const std::string& configUrl, const std::string& pictures) {
  const fs::path device = fs::path(pictures) / "device";
  fs::remove_all(pictures);
  fs::create_directories(device);
  AppOptions options{.configUrl = configUrl, .folder = device};
  const std::string name = "Minh Anh";
  int shown = 0;
  {
    Demo demo(options, pictures, shown);
    FirstStart(demo, name);
    ReachLobby(demo, "lobby");
    LookAtRooms(demo);
  }
  {
    Demo demo(options, pictures, shown);
    ReachLobby(demo, "lobby-again");
  }
  fs::remove_all(device);
  if (MyInfo::Instance().NIckname() != name) throw std::runtime_error("somebody else was signed in");
  std::printf("demo: %d screens, signed in as %s\n", shown, name.c_str());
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
