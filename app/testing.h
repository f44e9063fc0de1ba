// For tests and demonstrations: the whole client without a window, led by a finger as a player would lead it.
#pragma once
#include <SDL_render.h>

#include "app/app.h"
#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "engine/run/guide.h"
#include "engine/services/device.h"
#include "engine/widgets/text_input.h"
#include "lobby/all_in_one/channel_carousel.h"
#include "lobby/all_in_one/game_select.h"
#include "lobby/channel_list.h"
#include "lobby/popup_create_room.h"
#include "lobby/seven_days.h"
#include "lobby/top_popup.h"
#include "session/popup_set_user_info.h"
#include "table/finger.h"
#include "toolkit/indicator.h"
#include "toolkit/util.h"

namespace plazio {

class AppDriver : public Guide {
 public:
  // `pace` runs before each frame: there the servers may get their time.
  AppDriver(const AppOptions& options, std::function<void()> pace)
      : pace_(std::move(pace)),
        surface_(SDL_CreateRGBSurfaceWithFormat(0, 1, 1, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface),
        renderer_(SDL_CreateSoftwareRenderer(surface_.get()), SDL_DestroyRenderer),
        app_(options, renderer_.get()) {
    Device::browser = [](const std::string&) {};  // no page comes up before whoever runs this,
    setenv("SDL_AUDIODRIVER", "none", 0);         // and nothing sounds
    ShowAsAsked(GetScreen());
  }

  void Frame() override {
    pace_();
    app_.GetStage().Step(1s / 60.);
  }

  Screen& GetScreen() { return app_.GetScreen(); }
  bool IsInLobby() { return IsIn(AppBuild::LobbyScene()); }
  bool IsAtTable() { return !IsInLobby() && IsIn(GameModeManager::GetGameScene()); }

  // ---- ways through the app
  void SignInAsGuest(const std::string& name) {
    Frame();
    Frame();
    Save("start");
    int frames = 0;  // that they have been there: the first steps of the sign-in hide them
    Wait("the login buttons", [&] {
      frames = IsIn(AppBuild::LoginScene()) && IsShown("guest") ? frames + 1 : 0;
      return frames > 10;
    });
    Rest(1);
    Save("login");
    Tap("guest");
    Wait("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
    Rest(1);
    finger.Tap(PopupUtil::FindPopup<PopupSetUserInfo>()->object.GetBelow<TextInput>()->object);
    TextInput::Focused()->Type(name);
    Rest(1);
    Save("name");
    Tap("btnOK");
    Wait("the welcome", [] { return PopupUtil::FindPopup<PopupMessage>(); });
    Rest(1);
    Save("welcome");
    Tap("btnOK");
  }
  void ReachLobby(const std::string& picture) {
    Wait("the lobby", [&] { return IsInLobby() && MyInfo::Instance().isInitialized; });
    Rest(4);
    while (PopupUtil::FindPopup<PopupTopPopup>() || PopupUtil::FindPopup<PopupSevenDayBonus>()) {  // what greets him
      Save("greeting");
      PopupManager::Instance()->HideHighestOne();
      Rest(1);
    }
    Save(picture);
  }
  // Taps what a player would tap when nothing goes as it should, until he is in the lobby with a line that stands.
  bool PlayOn(double seconds) {
    for (double end = RealTime() + seconds; RealTime() < end && !Stage::current->hasQuit; Rest(0.5)) {
      if (PopupMessage* message = Topmost()) {
        told += Notice() + '\n';
        finger.Tap(*message->object.FindBelow("btnOK"));
      } else if (Ref<PopupSetUserInfo> name = PopupUtil::FindPopup<PopupSetUserInfo>()) {
        finger.Tap(name->object.GetBelow<TextInput>()->object);
        if (TextInput::Focused()) TextInput::Focused()->Type("Minh Anh");
        if (name) finger.Tap(*name->object.FindBelow("btnOK"));  // else the line was lost meanwhile
      } else if (IsIn(AppBuild::LoginScene()) && IsShown("guest")) {
        finger.Tap(Find("guest"));
      } else if (IsInLobby() && MyInfo::Instance().isInitialized && Util::GetUser()->IsLogind()) {
        return true;
      }
    }
    return false;
  }
  std::string told;  // what he has read meanwhile
  // In the app for all games, whose content comes with the first visit: taps what the tile of the game offers, until he
  // is in its lobby.
  void ChooseGame(GameType game) {
    const GameType tile = FamilyOf(game);  // both are behind one
    Wait("its lobby", [&] {
      Rest(1);
      if (IsShown("channelListUI")) {
        const GameType present = GameModeManager::GetCurrentGameMode();
        if (present != game) finger.Tap(*Find("gameTypeButtonsTienlen").Children()[game == tile ? 1 : 2]);
        return present == game;
      }
      Stage::current->Each<AIOGameItem>([&](AIOGameItem& item) {
        if (item.GetGameType() != tile) return;
        for (const char* button : {"btnDownload", "btnUpdate", "btnJoinGame", "btnJoinLast"}) {
          if (item.object.FindBelow(button)->IsActive()) return finger.Tap(*item.object.FindBelow(button));
        }
      });
      return false;
    });
  }
  void TakeSeat() {  // there, in the first channel that he may enter
    auto open = [] {
      Object* found = nullptr;
      Stage::current->Each<AIOLobbyChannelItem>([&](AIOLobbyChannelItem& card) {
        if (!found && card.object.FindBelow("playNow")->IsActive()) found = &card.object;
      });
      return found;
    };
    Wait("a channel", open);
    Rest(1);
    finger.Tap(*open());
    auto isSeated = [&] {
      if (PopupMessage* notice = Topmost()) {  // it came just before his tap
        finger.Tap(*notice->object.FindBelow("btnOK"));
        Rest(1);
        finger.Tap(*open());
      }
      return IsAtTable();
    };
    Wait("the table", isSeated);
    Rest(1);
  }
  void CloseTop() {  // a help, a player's card; a message waits for its own button
    if (!Topmost()) PopupManager::Instance()->HideHighestOne();
  }
  void LeaveTable() {
    CloseTop();  // a help that opens by itself
    Rest(0.5);
    Wait("the table's answer", [] { return !IsBusy(); });
    if (IsAtTable()) player.Tap("leave");  // else he had to go already
    auto isGone = [&] {                    // a hand that has begun is played to its end
      if (!IsInLobby() && player.IsOnTurn()) player.PlayTurn();
      return IsInLobby();
    };
    Wait("the lobby", isGone, 1500);
    Rest(2);
  }

  static LobbyChannelItem* FirstChannel() { return Find("channelListUI").GetBelow<LobbyChannelItem>(false); }
  void ReachChannels() {
    const GameType game = GameModeManager::GetCurrentGameMode();
    if (FamilyOf(game) == GameType::Tienlen) {
      const char* tile = game == GameType::Tienlen ? "tienlen" : "tienlen1vs1";
      Wait("the two ways to play", [&] { return !IsBusy() && (IsShown(tile) || IsShown("channelListUI")); });
      if (IsShown(tile)) finger.Tap(Find(tile).GetBelow<Button>()->object);
    }
    Wait("the channels", FirstChannel);
    Rest(1);
  }
  // Whoever enters a channel gets a free seat there, or the form for a room of his own.
  void EnterChannel() {
    ReachChannels();
    Save("channels");
    finger.Tap(FirstChannel()->object);
    Wait("a seat, or the form", [&] { return IsAtTable() || PopupUtil::FindPopup<PopupCreateRoom>(); });
    Rest(1);
  }
  void StayInChannel() {  // without the seat or the form
    if (IsAtTable()) return LeaveTable();
    PopupUtil::FindPopup<PopupCreateRoom>()->Hide();
  }
  void MakeRoom() {  // of his own: he starts its hands
    EnterChannel();
    if (IsAtTable()) {
      StayInChannel();
      Wait("the form", [&] {
        if (PopupMessage* notice = Topmost()) {  // a gift of the day, which came just before his tap
          finger.Tap(*notice->object.FindBelow("btnOK"));
        } else if (!PopupUtil::FindPopup<PopupCreateRoom>()) {
          Tap("createRoom");
        }
        Rest(1);
        return PopupUtil::FindPopup<PopupCreateRoom>() && !Topmost();
      });
    }
    Save("create-room");
    Tap("btnOK");
    Wait("the table", [&] { return IsAtTable(); });
  }

  static bool IsBusy() {  // the overlay of what is awaited takes every touch
    auto overlay = Indicator::Instance();
    return overlay && overlay->object.GetBelow<TouchArea>()->IsUsable();
  }
  static PopupMessage* Topmost() {
    PopupMessage* top = nullptr;
    Stage::current->Each<PopupMessage>([&](PopupMessage& popup) {
      if (!top || popup.GetDepth() > top->GetDepth()) top = &popup;
    });
    return top;
  }
  static std::string Notice() {  // what it says; none: it is empty
    return Topmost() ? Topmost()->object.FindBelow("message")->Get<Label>()->text : "";
  }
  std::string ReadNotice() {  // the next one, and OK
    Wait("a notice", [] { return Topmost(); });
    Rest(0.5);
    const std::string text = Notice();
    finger.Tap(*Topmost()->object.FindBelow("btnOK"));
    Rest(0.5);
    return text;
  }

  FingerOfAnyGame player{finger, [this](double seconds) { Rest(seconds); }};

 protected:
  const std::function<void()> pace_;

 private:
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface_;
  std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer_;
  App app_;
};

}  // namespace plazio
