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
#include "social/popup_friend.h"
#include "social/popup_send.h"
#include "social/safe_pin.h"
#include "table/auto_player.h"
#include "toolkit/indicator.h"
#include "toolkit/util.h"

namespace plazio {

// The tabs of the friends popup, in their order.
enum FriendsTab { FriendListTab, MessagesTab, BlockedPlayersTab };

// The buttons in the all-in-one app's lobby of Tien len, in their order. The first two are for four players.
enum TienlenVariantButton { PointsButton, WinnerTakesAllButton, TwoPlayerButton };

// The tiles with which the player first chooses a variant in the app for Tien len.
constexpr const char *fourPlayerTile = "tienlen", *twoPlayerTile = "tienlen1vs1";

constexpr const char* collectFreeGoldButton = "gameButton";  // collects gold that is free every 30 minutes

class AppDriver : public UIDriver {
 public:
  // `beforeFrame` is called before each frame, for example to run the portal.
  AppDriver(const AppOptions& options, std::function<void()> beforeFrame)
      : beforeFrame_(std::move(beforeFrame)),
        dummySurface_(SDL_CreateRGBSurfaceWithFormat(0, 1, 1, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface),
        renderer_(SDL_CreateSoftwareRenderer(dummySurface_.get()), SDL_DestroyRenderer),
        app_(options, renderer_.get()) {
    Device::openUrlOverride = [](const std::string&) {};  // opens no page in a browser
    setenv("SDL_AUDIODRIVER", "none", /*overwrite=*/0);   // the first sound then finds no device
    ApplyRequestedSizeAndLanguage(GetScreen());
  }

  // Each frame advances RealTime() by 1/60 s, even if the frame takes longer. All timeouts here use RealTime().
  void RunFrame() override {
    beforeFrame_();
    app_.GetStage().Step(1s / 60.);
  }

  Screen& GetScreen() { return app_.GetScreen(); }
  // The lobby's scene also shows the game selection and the channels.
  bool IsInLobby() { return IsInScene(AppBuild::LobbyScene()); }
  // Also true while the table still loads. In the all-in-one app, GetGameScene is the lobby until a game is chosen.
  bool IsAtTable() { return !IsInLobby() && IsInScene(GameModeManager::GetGameScene()); }

  // Runs frames until the condition holds. Returns false if it does not hold within this time.
  bool TryRunUntil(const std::function<bool()>& condition, Seconds timeout = 8s) {
    const double end = RealTime() + timeout.count();
    while (!condition()) {
      if (RealTime() >= end) return false;
      RunFrame();
    }
    return true;
  }
  // Calls `action` again and again until the condition holds. Throws after the timeout, like RunUntil.
  void RepeatUntil(const char* what, const std::function<bool()>& condition, const std::function<void()>& action,
                   Seconds timeout = 160s) {
    auto checkOrAct = [&] {
      if (condition()) return true;
      action();
      return false;
    };
    RunUntil(what, checkOrAct, timeout);
  }
  void AllowTimeForAnimations() { RunFor(1s); }   // such as the opening of a popup
  void AllowTimeForLateEffects() { RunFor(3s); }  // such as a second alert after a reconnect

  // ---- steps through the app
  // Creates a guest account with this nickname. Returns after the welcome alert closes, before the lobby opens.
  void CreateGuestAccount(const std::string& name) {
    RunFrame();  // opens the loading scene
    RunFrame();  // fits its picture to the screen
    SaveScreenshotIfRequested("start");
    int framesWithButtons = 0;  // The app may hide the buttons again while it starts.
    RunUntil("the sign-in buttons", [&] {
      framesWithButtons = IsInScene(AppBuild::LoginScene()) && IsObjectActive("guest") ? framesWithButtons + 1 : 0;
      return framesWithButtons > 10;
    });
    AllowTimeForAnimations();
    SaveScreenshotIfRequested("login");
    Tap("guest");
    RunUntil("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
    AllowTimeForAnimations();
    finger.Tap(PopupUtil::FindPopup<PopupSetUserInfo>()->object.GetInTree<TextInput>()->object);
    TextInput::FocusedField()->InsertTypedText(name);
    AllowTimeForAnimations();
    SaveScreenshotIfRequested("name");
    Tap("btnOK");
    RunUntil("the welcome alert", [] { return PopupUtil::FindPopup<PopupMessage>(); });
    AllowTimeForAnimations();
    SaveScreenshotIfRequested("welcome");
    Tap("btnOK");
  }
  // Also closes the popups that greet the player.
  void WaitForLobby(const std::string& screenshotName = "lobby") {
    RunUntil("the lobby", [&] { return IsInLobby() && MyInfo::Instance().isInitialized; });
    RunFor(4s);  // the popups that greet the player open
    while (PopupUtil::FindPopup<PopupTopPopup>() || PopupUtil::FindPopup<PopupSevenDayBonus>()) {
      SaveScreenshotIfRequested("greeting");
      PopupManager::Instance()->HideHighestOne();
      AllowTimeForAnimations();
    }
    SaveScreenshotIfRequested(screenshotName);
  }
  // Closes alerts, signs in and enters a name when asked, until the player is in the lobby with a working connection.
  // Returns false if that takes longer than `seconds` or if the app quits. Does not leave a table: see
  // FinishHandAndLeaveTable.
  bool TryReachLobby(Seconds seconds) {
    const double end = RealTime() + seconds.count();
    while (RealTime() < end && !Stage::current->hasQuit) {
      if (TopAlert()) {
        alertsDuringSignIn += TopAlertText() + '\n';
        TapAlertOK();
      } else if (Ref<PopupSetUserInfo> namePopup = PopupUtil::FindPopup<PopupSetUserInfo>()) {
        finger.Tap(namePopup->object.GetInTree<TextInput>()->object);
        if (TextInput::FocusedField()) TextInput::FocusedField()->InsertTypedText("Minh Anh");
        // The popup closes if the connection is lost in the meantime.
        if (namePopup) finger.Tap(*namePopup->object.FindDescendant("btnOK"));
      } else if (IsInScene(AppBuild::LoginScene()) && IsObjectActive("guest")) {
        finger.Tap(Find("guest"));
      } else if (IsInLobby() && MyInfo::Instance().isInitialized && Util::GetUser()->IsLogind()) {
        return true;
      }
      RunFor(0.5s);
    }
    return false;
  }
  std::string alertsDuringSignIn;  // texts of all alerts that TryReachLobby closed, one per line

  static Object& FindVariantButton(TienlenVariantButton button) {
    return *Find("gameTypeButtonsTienlen").Children()[button];
  }
  // Taps the button that the tile shows: to download, update or play the game.
  void TapButtonOnTile(const AIOGameItem& tile) {
    for (const char* name : {"btnDownload", "btnUpdate", "btnJoinGame", "btnJoinLast"}) {
      const Object& button = *tile.object.FindDescendant(name);
      if (button.IsActive()) return finger.Tap(button);
    }
  }
  // Taps the game's tile on the game selection screen of the all-in-one app until the game's lobby is open. The first
  // time, this downloads the game.
  void ChooseGame(GameType game) {
    const GameType tileGame = BaseGameOf(game);  // both variants of Tien len share a tile
    auto isInLobbyOfGame = [&] {
      return IsObjectActive("channelListUI") && GameModeManager::GetCurrentGameMode() == game;
    };
    auto tapTileOrVariant = [&] {
      if (IsObjectActive("channelListUI")) {  // the lobby of the other variant of Tien len
        finger.Tap(FindVariantButton(game == GameType::TienlenVS ? TwoPlayerButton : WinnerTakesAllButton));
      } else {
        Stage::current->ForEach<AIOGameItem>([&](AIOGameItem& tile) {
          if (tile.GetGameType() == tileGame) TapButtonOnTile(tile);
        });
      }
      RunFor(1s);
    };
    AllowTimeForAnimations();  // the last lobby may still be closing
    RepeatUntil("the game's lobby", isInLobbyOfGame, tapTileOrVariant);
  }

  // ---- in the all-in-one app, after ChooseGame
  // Returns the first channel that the player may enter, or null.
  static Object* FindOpenChannel() {
    Object* found = nullptr;
    Stage::current->ForEach<AIOLobbyChannelItem>([&](AIOLobbyChannelItem& item) {
      if (!found && item.object.FindDescendant("playNow")->IsActive()) found = &item.object;
    });
    return found;
  }
  void TapOpenChannel() {
    RunUntil("an open channel", FindOpenChannel);
    AllowTimeForAnimations();
    finger.Tap(*FindOpenChannel());
  }
  // Taps an open channel, where the server gives the player a seat.
  void TakeSeatInChosenGame() {
    TapOpenChannel();
    auto tapAgainAfterAlert = [&] {
      if (!TopAlert()) return;
      TapAlertOK();  // The alert covered the channel and received the tap.
      AllowTimeForAnimations();
      finger.Tap(*FindOpenChannel());
    };
    RepeatUntil(
        "the table", [&] { return IsAtTable(); }, tapAgainAfterAlert);
    AllowTimeForAnimations();
  }

  // ---- at a table
  void HideTopPopupUnlessAlert() {
    if (!TopAlert()) PopupManager::Instance()->HideHighestOne();
  }
  // Returns when the lobby is open.
  void FinishHandAndLeaveTable() {
    HideTopPopupUnlessAlert();  // the help opens by itself at a player's first table
    RunFor(0.5s);               // the help closes
    RunUntil("the end of the table's requests", [] { return !IsBusy(); });
    if (IsAtTable()) autoPlayer.Tap("leave");  // the server may have sent the player to the lobby already
    auto playOn = [&] {                        // The player can only leave after the current hand.
      if (autoPlayer.HasToAct()) autoPlayer.PlayOneStep();
    };
    RepeatUntil(
        "the lobby", [&] { return IsInLobby(); }, playOn, 1500s);
    RunFor(2s);  // the lobby shows its lists
  }

  // ---- in the app for one game
  // Returns null until the list of channels is shown.
  static LobbyChannelItem* FirstChannel() {
    return Find("channelListUI").GetInTree<LobbyChannelItem>(/*includeInactive=*/false);
  }
  // Tien len first asks for one of its two variants.
  void OpenChannelList() {
    const GameType game = GameModeManager::GetCurrentGameMode();
    if (BaseGameOf(game) == GameType::Tienlen) {
      const char* tile = game == GameType::Tienlen ? fourPlayerTile : twoPlayerTile;
      RunUntil("the two variants of Tien len",
               [&] { return !IsBusy() && (IsObjectActive(tile) || IsObjectActive("channelListUI")); });
      if (IsObjectActive(tile)) finger.Tap(Find(tile));
    }
    RunUntil("the channels", FirstChannel);
    AllowTimeForAnimations();
  }
  // Enters the first channel, where the server gives the player a free seat. If there is none, the form for a new room
  // opens.
  void TakeSeatOrOpenRoomForm() {
    OpenChannelList();
    SaveScreenshotIfRequested("channels");
    finger.Tap(FirstChannel()->object);
    RunUntil("a seat or the form for a new room",
             [&] { return IsAtTable() || PopupUtil::FindPopup<PopupCreateRoom>(); });
    AllowTimeForAnimations();
  }
  void ReturnToChannel() {  // leaves the table, or closes the form for a new room
    if (IsAtTable()) return FinishHandAndLeaveTable();
    PopupUtil::FindPopup<PopupCreateRoom>()->Hide();
  }
  // Creates a room from the lobby. The player becomes the room's boss, who starts the hands.
  void CreateRoom() {
    TakeSeatOrOpenRoomForm();
    if (IsAtTable()) {  // Otherwise, the form for a new room is already open.
      ReturnToChannel();
      auto isFormOpen = [] { return PopupUtil::FindPopup<PopupCreateRoom>() && !TopAlert(); };
      RepeatUntil("the form for a new room", isFormOpen, [&] {
        if (TopAlert()) {  // for example about a daily gift
          TapAlertOK();
        } else {
          Tap("createRoom");
        }
        RunFor(1s);
      });
    }
    SaveScreenshotIfRequested("create-room");
    Tap("btnOK");
    RunUntil("the table", [&] { return IsAtTable(); });
  }

  // ---- alerts and the busy overlay
  static bool IsBusy() {  // whether the busy overlay covers the screen because a request is pending
    auto overlay = Indicator::Instance();
    return overlay && overlay->object.GetInTree<TouchArea>()->IsTouchable();
  }
  template <class Popup> static Popup* TopPopup() {  // the topmost open popup of this class, or null
    Popup* top = nullptr;
    Stage::current->ForEach<Popup>([&](Popup& popup) {
      if (!top || popup.GetDepth() > top->GetDepth()) top = &popup;
    });
    return top;
  }
  static PopupMessage* TopAlert() { return TopPopup<PopupMessage>(); }
  static std::string TopAlertText() {  // empty without an alert
    return TopAlert() ? TopAlert()->object.FindDescendant("message")->Get<Label>()->text : "";
  }
  void TapAlertOK() { finger.Tap(*TopAlert()->object.FindDescendant("btnOK")); }  // there must be an alert
  std::string CloseAlert() {  // waits for an alert, taps OK and returns the text
    RunUntil("an alert", [] { return TopAlert(); });
    RunFor(0.5s);  // the alert opens
    const std::string text = TopAlertText();
    TapAlertOK();
    RunFor(0.5s);  // the alert closes
    return text;
  }

  // ---- forms and popups
  void Type(const std::string& text) {  // waits for a text field that has the focus
    RunUntil("a focused text field", [] { return TextInput::FocusedField(); });
    TextInput::FocusedField()->InsertTypedText(text);
    RunFor(0.2s);
  }
  // Types the safe's password, 123456. A new password is typed twice.
  static void TypePin(const Component& popup, bool isNewPassword) {
    constexpr int pinLength = PinField::maxDigits;
    const int digits = isNewPassword ? 2 * pinLength : pinLength;
    for (int i = 0; i < digits; ++i) popup.object.Get<PinPad>()->Press(i % pinLength + 1);
  }
  void SelectFriendsTab(FriendsTab tab) {  // in the friends popup, which must be open
    AllowTimeForAnimations();
    finger.Tap(*PopupUtil::FindPopup<PopupFriend>()->object.FindDescendant("tabs")->Children()[tab]);
  }
  void SendSmallestGiftFromProfile() {  // from an open profile; does not wait for the reply
    TapButtonThatCalls("OnBtnGift");
    AllowTimeForAnimations();
    finger.Tap(*PopupUtil::FindPopup<PopupSendGold>()->object.FindDescendant("goldButtonList")->Children()[0]);
    TapButtonThatCalls("OnBtnSend");
  }

  // Plays the current game, but only when its functions are called.
  AnyGameAutoPlayer autoPlayer{finger, [this](Seconds seconds) { RunFor(seconds); }};

 protected:
  const std::function<void()> beforeFrame_;

 private:
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> dummySurface_;  // one pixel; screenshots don't use it
  std::unique_ptr<SDL_Renderer, decltype(&SDL_DestroyRenderer)> renderer_;
  App app_;
};

}  // namespace plazio
