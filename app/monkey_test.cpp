// Taps, drags, types and goes back at random, while connections are lost and the app is paused. Afterwards, the player
// always reaches a lobby or a table that reacts to input and shows the gold that the portal has, and no error was
// logged. Long runs also check that the app does not use more and more memory.
#include <SDL_keycode.h>
#include <gtest/gtest.h>

#include <deque>
#include <map>
#include <random>

#include "app/portal_testing.h"
#include "lobby/lobby_scene.h"
#include "platform/simulated/android.h"
#include "portal/rooms.h"
#include "table/procedure_manager.h"
#include "toolkit/indicator.h"

namespace plazio {
namespace {

// Expected errors are a lost connection, a reply that arrives during a pause, an action that came too late, and a bot
// that just left.
bool IsExpectedError(const std::string& text) {
  // Of texts with a placeholder, only the beginning is compared.
  const std::string lostConnection = Translate("@PopupError_Connect_LostConnection");
  const std::string missingReply = Translate("@PopupError_Connect_ServerError");
  const std::string expectedErrors[] = {"Need Connection For Request.",
                                        "Socket Exception",
                                        "ReceiveUserDetailInfo fail",
                                        "RcvUserDetailInfo Failed",
                                        "Wrong to get config classinfo",
                                        "LoginSceneManager",
                                        "Restore Fail",
                                        "Relogin-",
                                        "CLOSE_SOCKET",
                                        "WepAPI fail",
                                        "LoadImage fail",
                                        "LoadIconTexture error",
                                        "Image Download fail",
                                        "RcvAuthentication Fail",
                                        "Error Server Not Connected",
                                        "Logout failed",
                                        "No Video Ads",
                                        "CardToC result fail",
                                        Translate("@PopupError_Connect_GameServer"),
                                        missingReply.substr(0, missingReply.find('{')),
                                        lostConnection.substr(0, lostConnection.find('{'))};
  return std::ranges::any_of(expectedErrors,
                             [&](const std::string& expected) { return text.find(expected) != text.npos; });
}

struct MonkeyTest : testing::TestWithParam<const char*>, AppTestEnvironment {
  MonkeyTest() {
    savesAllScreenshots = true;
    RestartApp();
  }

  // ---- the phone
  void RestartApp() {
    app.reset();
    app = StartApp(GetParam());
    RunWithoutInput(0.1s);  // the first scene opens
    UsePortalClockForTimeouts();
  }
  void RunWithoutInput(Seconds seconds) {  // also draws the app; returns early if it quits
    playedSeconds += seconds.count();
    const double end = RealTime() + seconds.count();
    while (RealTime() < end && !Stage::current->hasQuit) {
      app->RunFrame();
      if (FrameNumber() % 10 == 0) app->GetScreen().DrawToBackBufferIfChanged();
    }
  }
  void PressBack() {
    Input::current->KeyDown(SDLK_AC_BACK);
    RunWithoutInput(0.05s);
    Input::current->KeyUp(SDLK_AC_BACK);
    RunWithoutInput(0.1s);
  }

  // ---- what the player does
  int RandomInt(int min, int max) { return std::uniform_int_distribution(min, max)(randomEngine); }
  template <class T, size_t size> const T& RandomElement(const T (&all)[size]) { return all[RandomInt(0, size - 1)]; }
  Vec2 RandomPoint() {
    const Vec2 half = app->GetScreen().VisibleSize() * 0.5f;
    return {float(RandomInt(-int(half.x), int(half.x))), float(RandomInt(-int(half.y), int(half.y)))};
  }
  void LogAction(const std::string& action) {
    lastActions.push_back(Format("\n{0} s: {1}", int(playedSeconds), action));
    if (lastActions.size() > 20) lastActions.pop_front();
  }
  std::string ActionLog() const {
    std::string log = Format("\nseed {0}, in {1}", seed, Stage::current->SceneName());
    for (const std::string& action : lastActions) log += action;
    return log;
  }

  // Taps a random descendant of `ancestor` that reacts to taps and is not covered. If `ancestor` is null, taps any such
  // object.
  void TapRandomDescendant(const Object* ancestor) {
    std::vector<TouchArea*> areas;
    Stage::current->ForEach<TouchArea>([&](TouchArea& area) {
      const bool isInside = !ancestor || area.object.IsSameOrDescendantOf(*ancestor);
      const bool hasCentre = MainWidgetInTree(area.object);  // CentreOf needs a widget
      if (area.IsTouchable() && isInside && hasCentre) areas.push_back(&area);
    });
    std::ranges::shuffle(areas, randomEngine);
    for (TouchArea* area : areas) {
      const Vec2 point = TestFinger::CentreOf(area->object);
      if (Input::current->FindTopmostTouchable(point) != &area->object) continue;
      LogAction("taps " + area->DebugName());
      return app->finger.Tap(point);
    }
  }
  void TapRandomObject() { TapRandomDescendant(/*ancestor=*/nullptr); }
  void TapRandomPoint() {
    LogAction("taps a random point");
    app->finger.Tap(RandomPoint());
  }
  void DragRandomly() {
    LogAction("drags");
    app->finger.Flick(RandomPoint(), RandomPoint(), Seconds(RandomInt(1, 30) * 0.02));
  }
  void DragWithSecondFingerDown() {  // the second finger does not move
    LogAction("drags with two fingers");
    TestFinger secondFinger(2, [this] { app->RunFrame(); });
    secondFinger.Press(RandomPoint());
    app->finger.Flick(RandomPoint(), RandomPoint(), 0.1s);
    secondFinger.Release();
  }
  void TypeIntoFocusedField() {
    static const char* const texts[] = {"Minh Anh", "5", "Chào cả nhà!", "[b]{0}@Ui_Shop", "Ưỡ", "  ", "1234567890"};
    static constexpr int keys[] = {SDLK_RETURN, SDLK_BACKSPACE, SDLK_LEFT};
    if (!TextInput::FocusedField()) return;
    LogAction("types");
    TextInput::FocusedField()->InsertTypedText(RandomElement(texts));
    RunWithoutInput(0.1s);
    if (TextInput::FocusedField()) TextInput::FocusedField()->HandleKeyPress(RandomElement(keys), /*modifiers=*/0);
  }
  void GoBack() {
    LogAction("goes back");
    PressBack();
  }
  // Makes one move or starts the next hand. Does nothing if the player is not at a table or a popup is open.
  void MakeMoveAtTable() {
    if (!app->IsAtTable() || TopPopup()) return;
    LogAction("plays a turn");
    app->autoPlayer.StartHandOrPlay();
  }

  // ---- what happens to the player
  void CauseRandomFault() {
    // An empty name stands for no particular message.
    static const char* const messages[] = {"",
                                           "EnterLobbyRes",
                                           "ExitLobbyRes",
                                           "AutoJoinRoomRes",
                                           "RoomListToC",
                                           "EnterChannelToC",
                                           "ExitChannelToC",
                                           "ExitRoomToC",
                                           "CreateRoomRes",
                                           "JoinRoomRes",
                                           "UserInfoReply",
                                           "FreeGoldToC",
                                           "ConsumeReply",
                                           "ReceiveMailItemReply",
                                           "ClaimPlazioMissionBonusResponse",
                                           "UpdateSafeMoneyReply"};
    const std::string message = RandomElement(messages);
    const int seconds = RandomInt(1, 9);  // shorter than the 12 s after which requests expire
    const auto dropConnection = [&](DropMoment moment) {
      if (message.empty()) {
        portal.DisconnectAllPlayers();
      } else {
        portal.DropConnection(moment, message);
      }
    };
    const auto dropText = [&](const std::string& moment) {
      return message.empty() ? "loses the connection" : "loses the connection " + moment + " " + message;
    };
    const std::string delayedMessage = message.empty() ? "the next message" : message;
    const struct {
      std::string text;
      std::function<void()> cause;
    } faults[] = {{"loses the connection", [&] { portal.DisconnectAllPlayers(); }},
                  {dropText("before"), [&] { dropConnection(DropMoment::BeforeSending); }},
                  {dropText("during"), [&] { dropConnection(DropMoment::WhileSending); }},
                  {dropText("after"), [&] { dropConnection(DropMoment::AfterSending); }},
                  {Format("gets {0} {1} s late", delayedMessage, seconds),
                   [&] { portal.DelayNextMessage(message, Seconds(seconds)); }},
                  {"loses the connection, but the portal does not notice",
                   [&] {
                     portal.MissNextDisconnect();
                     portal.DisconnectAllPlayers();
                   }},
                  {Format("is offline for {0} s", seconds),
                   [&] {
                     portal.RefuseConnections(Seconds(seconds));
                     portal.DisconnectAllPlayers();
                   }},
                  {Format("gets no messages for {0} s", seconds), [&] { portal.StopResponding(Seconds(seconds)); }}};
    const auto& fault = RandomElement(faults);
    LogAction(fault.text);
    fault.cause();
  }
  void PushRandomMessage() {
    Common::DisconnectInfoReply missedHand;
    missedHand.set_change_money(RandomInt(-5000, 5000));
    Common::UpGradeVipReply upgrade;
    upgrade.set_new_vip_level(RandomInt(0, 9));
    Common::DownGradeVipReply downgrade;
    downgrade.set_new_vip_level(RandomInt(0, 9));
    Common::DailyVipBonusReply bonus;
    bonus.set_bonusgold(RandomInt(0, 5000));
    Common::GoldBoxInfoReply goldBox;
    goldBox.set_gold(RandomInt(0, 1'000'000));
    Common::BroadcastNoticeToC notice;
    notice.set_message("Tú [b] vừa thắng 1,000,000 vàng!");
    const Message* const messages[] = {&missedHand, &upgrade, &downgrade, &bonus, &goldBox, &notice};
    const Message& message = *RandomElement(messages);
    LogAction("receives " + WireName(message));
    for (auto& [account, session] : portal.server.sessions) portal.Push(account, message);
  }
  void PauseForRandomTime() {
    const bool isShort = RandomInt(0, 3) > 0;
    const int seconds = isShort ? RandomInt(1, 20) : RandomInt(20, 900);
    LogAction(Format("pauses the app for {0} s", seconds));
    Input::current->CancelAll();
    PauseApp(seconds);
  }
  void ChangeScreenSize() {
    static constexpr Vec2 sizes[] = {{1280, 720}, {2400, 1080}, {1024, 768}, {960, 540}, {700, 900}};
    const Vec2 size = RandomElement(sizes);
    LogAction(Format("changes the screen size to {0} x {1}", int(size.x), int(size.y)));
    app->GetScreen().SetSize(int(size.x), int(size.y));
  }
  // Restarts the app. A player without a seat then has more or less gold. Sometimes, the player has signed in on
  // another phone in the meantime.
  void RestartWithOtherGold() {
    static constexpr int64_t amounts[] = {0, 300, 40'000, 30'000'000};
    const bool hasSignedInOnOtherPhone = RandomInt(0, 3) == 0;
    LogAction(hasSignedInOnOtherPhone ? "restarts, signed in on another phone" : "restarts");
    for (auto& [account, session] : portal.server.sessions) {
      if (!portal.server.rooms->FindSeat(account)) portal.SetGoldSilently(account, RandomElement(amounts));
      if (hasSignedInOnOtherPhone) session.clientRunId = "another phone";
    }
    // The portal keeps the old connection, so the next login finds the account in use on another phone.
    if (hasSignedInOnOtherPhone) portal.MissNextDisconnect();
    RestartApp();
  }

  void DoRandomActionOrFault() {
    using Action = void (MonkeyTest::*)();
    static constexpr std::pair<int, Action> actions[] = {
        // the share of each action, out of 200
        {110, &MonkeyTest::TapRandomObject},     {20, &MonkeyTest::TapRandomPoint},
        {15, &MonkeyTest::DragRandomly},         {5, &MonkeyTest::DragWithSecondFingerDown},
        {15, &MonkeyTest::TypeIntoFocusedField}, {10, &MonkeyTest::GoBack},
        {15, &MonkeyTest::MakeMoveAtTable},      {4, &MonkeyTest::CauseRandomFault},
        {2, &MonkeyTest::PushRandomMessage},     {2, &MonkeyTest::PauseForRandomTime},
        {1, &MonkeyTest::ChangeScreenSize},      {1, &MonkeyTest::RestartWithOtherGold}};
    int number = RandomInt(0, 199);
    for (auto [share, action] : actions) {
      if (number < share) {
        (this->*action)();
        break;
      }
      number -= share;
    }
    auto* phone = dynamic_cast<SimulatedAndroid*>(Android::current);
    if (phone && !phone->textMessages.empty()) {
      phone->textMessages.clear();
      PauseForRandomTime();  // The player sent a payment message in the phone's own app.
    }
    const bool isQuick = RandomInt(0, 4) > 0;
    RunWithoutInput(Seconds(isQuick ? RandomInt(0, 10) * 0.05 : RandomInt(1, 6)));
    if (Stage::current->hasQuit) RestartApp();
  }

  // ---- the return to a lobby or a table
  static PopupBase* TopPopup() { return AppDriver::TopPopup<PopupBase>(); }  // null if no popup is open
  // Returns whether the player is signed in at a lobby or a table that no popup or busy overlay covers.
  bool IsLobbyOrTableUsable() {
    if (TopPopup() || AppDriver::IsBusy() || !Util::GetUser() || !Util::GetUser()->IsLogind()) return false;
    return app->IsInLobby() ? MyInfo::Instance().isInitialized : app->IsAtTable();
  }
  // Calls `action` again and again until the condition holds. Returns false if it does not hold within this time.
  bool TryRunUntil(
      const std::function<bool()>& condition, const std::function<void()>& action = [] {}, Seconds seconds = 60s) {
    const double end = playedSeconds + seconds.count();
    while (playedSeconds < end) {
      if (condition()) return true;
      action();
      RunWithoutInput(0.1s);
    }
    return false;
  }
  // Presses the back key. If the popup stays open, types a name into its field and taps something in it.
  void TryToClosePopup() {
    const int seq = TopPopup()->seq;  // the popup's number, which no other popup has
    PressBack();
    PopupBase* popup = TopPopup();
    if (!popup || popup->seq != seq) return;  // the back key closed the popup
    if (auto* field = popup->object.GetInTree<TextInput>()) {
      app->finger.Tap(field->object);
      if (TextInput* name = TextInput::FocusedField()) {
        name->HandleKeyPress(SDLK_a, KMOD_CTRL);  // selects the text, so that typing replaces it
        name->InsertTypedText("Minh Anh " + std::to_string(RandomInt(10, 999)));
      }
    }
    TapRandomDescendant(&popup->object);
  }
  bool TryReachLobbyOrTable() {
    LogAction("returns to a lobby or a table");
    auto stepTowardsUsableScreen = [this] {
      if (Stage::current->hasQuit) RestartApp();
      if (TopPopup()) {
        TryToClosePopup();
      } else if (AppDriver::IsBusy()) {
        PressBack();  // after a few seconds, this cancels waiting for a lost reply
      } else if (app->IsInScene(AppBuild::LoginScene()) && app->IsObjectActive("guest")) {
        app->finger.Tap(app->Find("guest"));
      }
      RunWithoutInput(0.4s);
    };
    return TryRunUntil([this] { return IsLobbyOrTableUsable(); }, stepTowardsUsableScreen, 240s);
  }
  // Taps a button at the table, or presses the back key in the lobby, until something changes on the screen. Returns
  // false if nothing does.
  bool TryCauseReaction() {
    const auto stateBefore = LobbySceneManager::GetState();
    const bool wasAtTable = app->IsAtTable();
    const bool wasEmoticonPanelOpen = app->IsObjectActive("emoticonMain");
    auto hasChanged = [&] {
      return TopPopup() || app->IsAtTable() != wasAtTable || LobbySceneManager::GetState() != stateBefore ||
             app->IsObjectActive("emoticonMain") != wasEmoticonPanelOpen;
    };
    return TryRunUntil(hasChanged, [&] {
      if (wasAtTable) {
        app->finger.Tap(app->Find(app->IsObjectActive("emote") ? "emote" : "help"));  // not every table has emoticons
      } else if (!AppDriver::IsBusy()) {
        PressBack();
      }
    });
  }
  int64_t PortalGold() { return portal.GoldOf(std::stoll(MyInfo::Instance().UserID())); }
  // The tables of Mau binh and rummy have no ProcedureManager. There, returns the portal's value.
  int64_t ClientGold() {
    if (!app->IsAtTable()) return MyInfo::Instance().GameMoney();
    const auto table = ProcedureManager::Instance();
    return table ? table->PlayerManagerInst->User().player.gameMoney : PortalGold();
  }

  const int seed = IntFromEnvironment("PLAZIO_MONKEY_SEED", 1);
  std::minstd_rand randomEngine{unsigned(seed)};
  std::deque<std::string> lastActions;  // up to 20, for the text of a failure
  double playedSeconds = 0;
  ScopedSubscription loggedErrorCheck = LogLinePrinted().Add([this](const LogLine& line) {
    const bool isError = line.type != LogType::Warning && line.type != LogType::Log;
    if (isError && !IsExpectedError(line.text)) ADD_FAILURE() << line.text << ActionLog() << '\n' << line.stackTrace;
  });
  std::unique_ptr<AppDriver> app;
};

// Plays for a minute, or for PLAZIO_MONKEY minutes.
TEST_P(MonkeyTest, AlwaysReachesALobbyOrATable) {
  std::map<std::string, std::vector<size_t>> memoryByScene;  // allocated bytes after each round of actions
  const double end = IntFromEnvironment("PLAZIO_MONKEY", 1) * 60;
  while (playedSeconds < end && !HasFatalFailure()) {
    constexpr int actionsPerRound = 40;
    for (int i = 0; i < actionsPerRound; ++i) DoRandomActionOrFault();
    // A popup may open at any time. While it covers the screen, the gold and the reaction to input are not checked.
    std::string problem;
    if (!TryReachLobbyOrTable()) {
      problem = "the player reaches neither a lobby nor a table";
    } else if (!TryRunUntil([this] { return !IsLobbyOrTableUsable() || ClientGold() == PortalGold(); })) {
      problem = Format("the app shows {0} gold, but the portal has {1}", ClientGold(), PortalGold());
    } else if (IsLobbyOrTableUsable() && !TryCauseReaction()) {
      problem = "the app does not react to input";
    }
    if (!problem.empty()) {
      app->SaveScreenshotIfRequested("monkey");
      FAIL() << problem << ActionLog();
    }
    app->GetScreen().painter.DiscardLostTextures();  // as after a pause in which the phone deleted them
    if (const size_t bytes = AllocatedBytes()) memoryByScene[Stage::current->SceneName()].push_back(bytes);
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
  for (auto& [scene, bytes] : memoryByScene) {
    if (bytes.size() < 20) continue;  // too few values to compare; a short run has no more
    const auto half = bytes.begin() + bytes.size() / 2;
    // Compares the maxima, because pictures and glyphs that were shown stay in memory until the next start.
    const size_t firstMax = *std::max_element(bytes.begin(), half), secondMax = *std::max_element(half, bytes.end());
    EXPECT_LT(secondMax, firstMax * 1.25) << scene << " uses more and more memory";
  }
}

INSTANTIATE_TEST_SUITE_P(In, MonkeyTest, testing::Values("Tienlen", "AIO"),
                         [](auto& test) { return std::string(test.param); });

}  // namespace
}  // namespace plazio
