// For tests and demonstrations: runs the whole client without a window and taps its screen as a player would.
#pragma once
#include <SDL_render.h>

#include "app/app.h"
#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "engine/run/ui_driver.h"
#include "engine/services/device.h"
#include "engine/widgets/text_input.h"
#include "lobby/all_in_one/channel_carousel.h"
#include "lobby/all_in_one/game_select.h"
#include "lobby/channel_list.h"
#include "lobby/popup_create_room.h"
#include "lobby/seven_days.h"
#include "lobby/top_popup.h"
#include "session/popup_set_user_info.h"
#include "table/auto_player.h"
#include "toolkit/indicator.h"
#include "toolkit/util.h"

namespace plazio {

// The tabs of the friends popup, in their order.
enum FriendsTab { FriendListTab, MessagesTab, BlockedPlayersTab };

// The buttons in the lobby of Tien len that change its variant, in their order. Only the all-in-one app has them.
enum TienlenVariantButton { PointsButton, WinnerTakesAllButton, TwoPlayerButton };

class AppDriver : public UIDriver {
 public:
  // `beforeFrame` is called before each frame, for example to run the portal.
  AppDriver(const AppOptions& options, std::function<void()> beforeFrame)
      : beforeFrame_(std::move(beforeFrame)),
        surface_(SDL_CreateRGBSurfaceWithFormat(0, 1, 1, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface),
        renderer_(SDL_CreateSoftwareRenderer(surface_.get()), SDL_DestroyRenderer),
        app_(options, renderer_.get()) {
    Device::openUrlOverride = [](const std::string&) {};  // opens no page in a browser
    setenv("SDL_AUDIODRIVER", "none", 0);                 // plays no sound
    ApplyEnvironmentSettings(GetScreen());
  }

  void RunFrame() override {
    beforeFrame_();
    app_.GetStage().Step(1s / 60.);
  }

  Screen& GetScreen() { return app_.GetScreen(); }
  bool IsInLobby() { return IsInScene(AppBuild::LobbyScene()); }
  bool IsAtTable() { return !IsInLobby() && IsInScene(GameModeManager::GetGameScene()); }

  // Runs frames until the condition holds. Returns false if it does not hold within this time.
  bool TryRunUntil(const std::function<bool()>& condition, Seconds timeout = 8s) {
    for (const double end = RealTime() + timeout.count(); RealTime() < end; RunFrame()) {
      if (condition()) return true;
    }
    return condition();
  }
  void WaitForAnimations() { RunFor(1s); }  // such as the opening of a popup
  // Waits for everything that the last steps caused, such as a second alert after a reconnect.
  void WaitForLateEffects() { RunFor(3s); }

  // ---- steps through the app
  // Creates a guest account with this nickname. Returns after the welcome alert closes, before the lobby opens.
  void CreateGuestAccount(const std::string& name) {
    RunFrame();
    RunFrame();
    SaveScreenshot("start");
    int framesWithButtons = 0;  // The app may hide the buttons again while it starts.
    RunUntil("the sign-in buttons", [&] {
      framesWithButtons = IsInScene(AppBuild::LoginScene()) && IsShown("guest") ? framesWithButtons + 1 : 0;
      return framesWithButtons > 10;
    });
    WaitForAnimations();
    SaveScreenshot("login");
    Tap("guest");
    RunUntil("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
    WaitForAnimations();
    finger.Tap(PopupUtil::FindPopup<PopupSetUserInfo>()->object.GetInTree<TextInput>()->object);
    TextInput::FocusedField()->InsertTypedText(name);
    WaitForAnimations();
    SaveScreenshot("name");
    Tap("btnOK");
    RunUntil("the welcome alert", [] { return PopupUtil::FindPopup<PopupMessage>(); });
    WaitForAnimations();
    SaveScreenshot("welcome");
    Tap("btnOK");
  }
  // Also closes the popups that greet the player.
  void WaitForLobby(const std::string& screenshotName) {
    RunUntil("the lobby", [&] { return IsInLobby() && MyInfo::Instance().isInitialized; });
    RunFor(4s);
    while (PopupUtil::FindPopup<PopupTopPopup>() || PopupUtil::FindPopup<PopupSevenDayBonus>()) {
      SaveScreenshot("greeting");
      PopupManager::Instance()->HideHighestOne();
      WaitForAnimations();
    }
    SaveScreenshot(screenshotName);
  }
  // Closes alerts, signs in and enters a name when asked, until the player is in the lobby with a working connection.
  // Returns false if that takes longer than `seconds` or if the app quits. Does not leave a table: see LeaveTable.
  bool TryReachLobby(Seconds seconds) {
    for (double end = RealTime() + seconds.count(); RealTime() < end && !Stage::current->hasQuit; RunFor(0.5s)) {
      if (PopupMessage* alert = TopAlert()) {
        alertsDuringSignIn += TopAlertText() + '\n';
        finger.Tap(*alert->object.FindDescendant("btnOK"));
      } else if (Ref<PopupSetUserInfo> namePopup = PopupUtil::FindPopup<PopupSetUserInfo>()) {
        finger.Tap(namePopup->object.GetInTree<TextInput>()->object);
        if (TextInput::FocusedField()) TextInput::FocusedField()->InsertTypedText("Minh Anh");
        // The popup closes if the connection is lost in the meantime.
        if (namePopup) finger.Tap(*namePopup->object.FindDescendant("btnOK"));
      } else if (IsInScene(AppBuild::LoginScene()) && IsShown("guest")) {
        finger.Tap(Find("guest"));
      } else if (IsInLobby() && MyInfo::Instance().isInitialized && Util::GetUser()->IsLogind()) {
        return true;
      }
    }
    return false;
  }
  std::string alertsDuringSignIn;  // texts of all alerts that TryReachLobby closed, one per line

  static Object& FindVariantButton(TienlenVariantButton button) {
    return *Find("gameTypeButtonsTienlen").Children()[button];
  }
  // Only in the all-in-one app: taps the game's tile until its lobby is open. The first time, this downloads the
  // game.
  void ChooseGame(GameType game) {
    const GameType tile = BaseGameOf(game);  // both kinds of Tien len share a tile
    RunUntil("the game's lobby", [&] {
      RunFor(1s);
      if (IsShown("channelListUI")) {
        const GameType current = GameModeManager::GetCurrentGameMode();
        if (current != game) finger.Tap(FindVariantButton(game == tile ? WinnerTakesAllButton : TwoPlayerButton));
        return current == game;
      }
      Stage::current->ForEach<AIOGameItem>([&](AIOGameItem& item) {
        if (item.GetGameType() != tile) return;
        for (const char* button : {"btnDownload", "btnUpdate", "btnJoinGame", "btnJoinLast"}) {
          if (item.object.FindDescendant(button)->IsActive()) return finger.Tap(*item.object.FindDescendant(button));
        }
      });
      return false;
    });
  }
  // Only in the all-in-one app, after ChooseGame: enters the first channel that the player may enter. The server
  // gives the player a seat there.
  void TakeSeatInChosenGame() {
    auto findOpenChannel = [] {
      Object* found = nullptr;
      Stage::current->ForEach<AIOLobbyChannelItem>([&](AIOLobbyChannelItem& card) {
        if (!found && card.object.FindDescendant("playNow")->IsActive()) found = &card.object;
      });
      return found;
    };
    RunUntil("a channel", findOpenChannel);
    WaitForAnimations();
    finger.Tap(*findOpenChannel());
    RunUntil("the table", [&] {
      if (PopupMessage* alert = TopAlert()) {  // The alert opened just before the tap and received it.
        finger.Tap(*alert->object.FindDescendant("btnOK"));
        WaitForAnimations();
        finger.Tap(*findOpenChannel());
      }
      return IsAtTable();
    });
    WaitForAnimations();
  }
  void CloseTopPopup() {  // such as the help or a player's profile; an alert stays open
    if (!TopAlert()) PopupManager::Instance()->HideHighestOne();
  }
  // Returns to the lobby. During a hand, plays it to its end first.
  void LeaveTable() {
    CloseTopPopup();  // the help opens by itself at a player's first table
    RunFor(0.5s);
    RunUntil("the end of the table's requests", [] { return !IsBusy(); });
    if (IsAtTable()) autoPlayer.Tap("leave");  // the server may have sent the player to the lobby already
    auto playUntilLobby = [&] {                // The player can only leave after the current hand.
      if (!IsInLobby() && autoPlayer.HasToAct()) autoPlayer.PlayOneStep();
      return IsInLobby();
    };
    RunUntil("the lobby", playUntilLobby, 1500s);
    RunFor(2s);
  }

  static LobbyChannelItem* FirstChannel() { return Find("channelListUI").GetInTree<LobbyChannelItem>(false); }
  // From the lobby of a game. Tien len first asks for one of its two variants.
  void OpenChannelList() {
    const GameType game = GameModeManager::GetCurrentGameMode();
    if (BaseGameOf(game) == GameType::Tienlen) {
      const char* tile = game == GameType::Tienlen ? "tienlen" : "tienlen1vs1";
      RunUntil("the two variants of Tien len",
               [&] { return !IsBusy() && (IsShown(tile) || IsShown("channelListUI")); });
      if (IsShown(tile)) finger.Tap(Find(tile).GetInTree<Button>()->object);
    }
    RunUntil("the channels", FirstChannel);
    WaitForAnimations();
  }
  // From the lobby of a game, except in the all-in-one app. Enters the first channel, where the server gives the
  // player a free seat. If there is none, the form for a new room opens.
  void EnterFirstChannel() {
    OpenChannelList();
    SaveScreenshot("channels");
    finger.Tap(FirstChannel()->object);
    RunUntil("a seat or the form for a new room",
             [&] { return IsAtTable() || PopupUtil::FindPopup<PopupCreateRoom>(); });
    WaitForAnimations();
  }
  void ReturnToChannel() {  // leaves the table, or closes the form for a new room
    if (IsAtTable()) return LeaveTable();
    PopupUtil::FindPopup<PopupCreateRoom>()->Hide();
  }
  // From the lobby of a game. The player becomes the room's boss, who starts the hands.
  void CreateRoom() {
    EnterFirstChannel();
    if (IsAtTable()) {  // The server gave the player a seat in an existing room.
      ReturnToChannel();
      RunUntil("the form for a new room", [&] {
        if (PopupMessage* alert = TopAlert()) {  // for example about a daily gift
          finger.Tap(*alert->object.FindDescendant("btnOK"));
        } else if (!PopupUtil::FindPopup<PopupCreateRoom>()) {
          Tap("createRoom");
        }
        RunFor(1s);
        return PopupUtil::FindPopup<PopupCreateRoom>() && !TopAlert();
      });
    }
    SaveScreenshot("create-room");
    Tap("btnOK");
    RunUntil("the table", [&] { return IsAtTable(); });
  }

  static bool IsBusy() {  // whether the busy overlay covers the screen because a request is pending
    auto overlay = Indicator::Instance();
    return overlay && overlay->object.GetInTree<TouchArea>()->IsTouchable();
  }
  static PopupMessage* TopAlert() {  // the topmost alert, or null
    PopupMessage* top = nullptr;
    Stage::current->ForEach<PopupMessage>([&](PopupMessage& popup) {
      if (!top || popup.GetDepth() > top->GetDepth()) top = &popup;
    });
    return top;
  }
  static std::string TopAlertText() {  // empty without an alert
    return TopAlert() ? TopAlert()->object.FindDescendant("message")->Get<Label>()->text : "";
  }
  std::string CloseAlert() {  // waits for an alert, taps OK and returns the text
    RunUntil("an alert", [] { return TopAlert(); });
    RunFor(0.5s);
    const std::string text = TopAlertText();
    finger.Tap(*TopAlert()->object.FindDescendant("btnOK"));
    RunFor(0.5s);
    return text;
  }

  AnyGameAutoPlayer autoPlayer{finger, [this](Seconds seconds) { RunFor(seconds); }};

 protected:
  const std::function<void()> beforeFrame_;

 private:
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface_;
  std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer_;
  App app_;
};

}  // namespace plazio
