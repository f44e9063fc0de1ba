// A player who taps, drags, types and goes back at random, while the connection is lost and the phone sleeps.
// Afterwards the player always reaches a lobby or a table that reacts and shows the gold of the portal, and nothing has
// failed on the way.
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

extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes();  // absent in a build without sanitizers

namespace plazio {
namespace {

struct MonkeyTest : testing::TestWithParam<const char*>, AppWithPortal {
  MonkeyTest() { RestartApp(); }
  ~MonkeyTest() override {
    app.reset();
    logSubscription.end();
  }

  // ---- the phone
  void RestartApp() {
    app.reset();
    app = StartApp(GetParam());
    RunFor(0.1);
    BrovikCoreInspector::Instance()->connector.clock = [this] {
      return portalTime;
    };  // the clock by which requests expire
  }
  void RunFor(double seconds) {
    playedSeconds += seconds;
    for (const double end = RealTime() + seconds; RealTime() < end && !Stage::current->hasQuit;) {
      app->RunFrame();
      if (FrameNumber() % 10 == 0) app->GetScreen().Draw();
    }
  }
  void PressBack() {
    Input::current->KeyDown(SDLK_AC_BACK);
    RunFor(0.05);
    Input::current->KeyUp(SDLK_AC_BACK);
    RunFor(0.1);
  }

  // ---- what the player does
  int RandomInt(int least, int most) { return std::uniform_int_distribution(least, most)(randomEngine); }
  template <class T, size_t size> const T& RandomElement(const T (&all)[size]) { return all[RandomInt(0, size - 1)]; }
  Vec2 RandomPlace() {
    const Vec2 half = app->GetScreen().VisibleSize() * 0.5f;
    return {float(RandomInt(-int(half.x), int(half.x))), float(RandomInt(-int(half.y), int(half.y)))};
  }
  void LogAction(const std::string& what) {
    lastActions.push_back(Format("\n{0} s: {1}", int(playedSeconds), what));
    if (lastActions.size() > 20) lastActions.pop_front();
  }
  std::string ActionLog() const {
    std::string all = Format("\nseed {0}, in {1}", seed, Stage::current->SceneName());
    for (const std::string& what : lastActions) all += what;
    return all;
  }

  void TapRandomDescendant(const Object* top) {  // Taps any descendant of `top` that can be tapped and is not covered.
    std::vector<TouchArea*> areas;
    Stage::current->ForEach<TouchArea>([&](TouchArea& area) {
      if (area.IsUsable() && MainWidgetOf(area.object) && (!top || area.object.IsInTreeOf(*top)))
        areas.push_back(&area);
    });
    std::ranges::shuffle(areas, randomEngine);
    for (TouchArea* area : areas) {
      const Vec2 place = TestFinger::MiddleOf(area->object);
      if (Input::current->FindTouchable(place) != &area->object) continue;
      LogAction("taps " + area->DebugName());
      return app->finger.Tap(place);
    }
  }
  void TapRandomObject() { TapRandomDescendant(nullptr); }
  void TapRandomPlace() {
    LogAction("taps");
    app->finger.Tap(RandomPlace());
  }
  void DragRandomly() {
    LogAction("drags");
    app->finger.Flick(RandomPlace(), RandomPlace(), Seconds(RandomInt(1, 30) * 0.02));
  }
  void DragWithTwoFingers() {
    LogAction("drags with two fingers");
    TestFinger other(2, [this] { app->RunFrame(); });
    other.Press(RandomPlace());
    app->finger.Flick(RandomPlace(), RandomPlace(), 0.1s);
    other.Release();
  }
  void TypeRandomText() {
    static const char* const words[] = {"Minh Anh", "5", "Chào cả nhà!", "[b]{0}@Ui_Shop", "Ưỡ", "  ", "1234567890"};
    static constexpr int keys[] = {SDLK_RETURN, SDLK_BACKSPACE, SDLK_LEFT};
    if (!TextInput::Focused()) return;
    LogAction("types");
    TextInput::Focused()->InsertTypedText(RandomElement(words));
    RunFor(0.1);
    if (TextInput::Focused()) TextInput::Focused()->PressKey(RandomElement(keys), 0);
  }
  void GoBack() {
    LogAction("goes back");
    PressBack();
  }
  void PlayTurn() {  // as a bot would
    if (!app->IsAtTable() || TopPopup()) return;
    LogAction("plays");
    app->autoPlayer.StartHandOrPlayTurn();
  }

  // ---- what happens to the player
  void CauseRandomFault() {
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
    const double seconds = RandomInt(1, 9);  // requests wait for 10
    const Fault faults[] = {{.kind = "drop"},
                            {.kind = "drop", .name = message, .variant = "before"},
                            {.kind = "drop", .name = message, .variant = "mid"},
                            {.kind = "drop", .name = message, .variant = "after"},
                            {.kind = "late", .name = message, .seconds = seconds},
                            {.kind = "unnoticed"},
                            {.kind = "refuse", .seconds = seconds},
                            {.kind = "silent", .seconds = seconds}};
    const Fault& fault = RandomElement(faults);
    LogAction(Format("has trouble: {0} {1} {2} {3}", fault.kind, fault.name, fault.variant, int(fault.seconds)));
    portal.InjectFault(fault);
    if (fault.kind == "refuse" || fault.kind == "unnoticed") portal.InjectFault({.kind = "drop"});
  }
  void SendRandomMessage() {
    Common::DisconnectInfoReply hand;
    hand.set_change_money(RandomInt(-5000, 5000));
    Common::UpGradeVipReply higher;
    higher.set_new_vip_level(RandomInt(0, 9));
    Common::DownGradeVipReply lower;
    lower.set_new_vip_level(RandomInt(0, 9));
    Common::DailyVipBonusReply bonus;
    bonus.set_bonusgold(RandomInt(0, 5000));
    Common::GoldBoxInfoReply jar;
    jar.set_gold(RandomInt(0, 1'000'000));
    Common::BroadcastNoticeToC notice;
    notice.set_message("Tú [b] vừa thắng 1,000,000 vàng!");
    const Message* const all[] = {&hand, &higher, &lower, &bonus, &jar, &notice};
    const Message& news = *RandomElement(all);
    LogAction("is told of " + WireName(news));
    for (auto& [account, session] : portal.server.sessions) portal.Push(account, news);
  }
  void PauseApp() {
    const int seconds = RandomInt(0, 3) ? RandomInt(1, 20) : RandomInt(20, 900);
    LogAction(Format("sleeps for {0} s", seconds));
    Input::current->Cancel();
    Stage::current->SetPaused(true);
    Stage::current->Step(0s);
    for (int i = 0; i < seconds; ++i) {
      portalTime += std::chrono::seconds(1);
      portal.Poll();
    }
    Stage::current->SetPaused(false);
  }
  void ChangeScreenSize() {
    static constexpr Vec2 shapes[] = {{1280, 720}, {2400, 1080}, {1024, 768}, {960, 540}, {700, 900}};
    const Vec2 shape = RandomElement(shapes);
    app->GetScreen().SetSize(int(shape.x), int(shape.y));
  }
  void RestartWithOtherGold() {  // with more or less gold, and perhaps after the player has signed in on another phone
    static constexpr int64_t gold[] = {0, 300, 40'000, 30'000'000};
    const bool isElsewhere = RandomInt(0, 3) == 0;
    LogAction(isElsewhere ? "starts anew, signed in elsewhere" : "starts anew");
    for (auto& [account, session] : portal.server.sessions) {
      if (!portal.server.rooms->FindSeat(account)) portal.SetGold(account, RandomElement(gold));
      if (isElsewhere) session.clientRunId = "another phone";
    }
    if (isElsewhere) portal.InjectFault({.kind = "unnoticed"});
    RestartApp();
  }

  void DoRandomAction() {
    using Deed = void (MonkeyTest::*)();
    static constexpr std::pair<int, Deed> deeds[] = {
        // how many of 200 actions
        {110, &MonkeyTest::TapRandomObject}, {20, &MonkeyTest::TapRandomPlace},
        {15, &MonkeyTest::DragRandomly},     {5, &MonkeyTest::DragWithTwoFingers},
        {15, &MonkeyTest::TypeRandomText},   {10, &MonkeyTest::GoBack},
        {15, &MonkeyTest::PlayTurn},         {4, &MonkeyTest::CauseRandomFault},
        {2, &MonkeyTest::SendRandomMessage}, {2, &MonkeyTest::PauseApp},
        {1, &MonkeyTest::ChangeScreenSize},  {1, &MonkeyTest::RestartWithOtherGold}};
    int number = RandomInt(0, 199);
    for (auto [count, deed] : deeds) {
      if (number >= 0 && number < count) (this->*deed)();
      number -= count;
    }
    auto* phone = dynamic_cast<SimulatedAndroid*>(Android::current);
    // The player has paid by text message, in another app.
    if (phone && !std::exchange(phone->textMessages, {}).empty()) PauseApp();
    RunFor(RandomInt(0, 4) ? RandomInt(0, 10) * 0.05 : RandomInt(1, 6));
    if (Stage::current->hasQuit) RestartApp();
  }

  // ---- the way back to a lobby or a table
  static PopupBase* TopPopup() {  // the topmost one
    PopupBase* top = nullptr;
    Stage::current->ForEach<PopupBase>([&](PopupBase& popup) {
      if (!top || popup.GetDepth() > top->GetDepth()) top = &popup;
    });
    return top;
  }
  bool IsReadyToPlay() {
    if (TopPopup() || AppDriver::IsBusy() || !Util::GetUser() || !Util::GetUser()->IsLogind()) return false;
    return app->IsInLobby() ? MyInfo::Instance().isInitialized : app->IsAtTable();
  }
  bool RunUntil(const std::function<bool()>& holds, double seconds = 60) {
    for (const double end = playedSeconds + seconds; playedSeconds < end; RunFor(0.1)) {
      if (holds()) return true;
    }
    return false;
  }
  void TryToClosePopup() {
    const int seq = TopPopup()->seq;
    PressBack();
    PopupBase* popup = TopPopup();
    if (!popup || popup->seq != seq) return;
    if (auto* field = popup->object.GetInChildren<TextInput>()) {
      app->finger.Tap(field->object);
      if (TextInput* name = TextInput::Focused()) {
        name->PressKey(SDLK_a, KMOD_CTRL);  // replaces the text
        name->InsertTypedText("Minh Anh " + std::to_string(RandomInt(10, 999)));
      }
    }
    TapRandomDescendant(&popup->object);
  }
  bool ReturnToLobbyOrTable() {
    LogAction("wants to go on");
    return RunUntil(
        [this] {
          if (IsReadyToPlay()) return true;
          if (Stage::current->hasQuit) RestartApp();
          if (TopPopup()) {
            TryToClosePopup();
          } else if (AppDriver::IsBusy()) {
            PressBack();  // a reply is lost; after a while the player can stop waiting for it
          } else if (app->IsInScene(AppBuild::LoginScene()) && app->IsShown("guest")) {
            app->finger.Tap(app->Find("guest"));
          }
          RunFor(0.4);
          return false;
        },
        240);
  }
  bool ReactsToInput() {  // Returns whether the app reacts to the player.
    const auto state = LobbySceneManager::GetState();
    const bool isTable = app->IsAtTable();
    const bool isOpen = app->IsShown("emoticonMain");
    return RunUntil([&] {
      if (TopPopup() || app->IsAtTable() != isTable || LobbySceneManager::GetState() != state) return true;
      if (isTable) {
        app->finger.Tap(app->Find(app->IsShown("emote") ? "emote" : "help"));  // not every table has emoticons
        return app->IsShown("emoticonMain") != isOpen;
      }
      if (!AppDriver::IsBusy()) PressBack();
      return false;
    });
  }
  int64_t PortalGold() { return portal.server.accounts.Find(std::stoll(MyInfo::Instance().UserID()))->gold; }
  int64_t ShownGold() {
    if (!app->IsAtTable()) return MyInfo::Instance().GameMoney();
    const auto table = ProcedureManager::Instance();  // not every game has one
    return table ? table->PlayerManagerInst->User().player.gameMoney : PortalGold();
  }

  const int seed = IntFromEnvironment("PLAZIO_MONKEY_SEED", 1);
  std::minstd_rand randomEngine{unsigned(seed)};
  std::deque<std::string> lastActions;  // the last actions
  double playedSeconds = 0;             // seconds
  Subscription logSubscription = LogLinePrinted().Add([this](const LogLine& line) {
    if (line.type == LogType::Warning || line.type == LogType::Log) return;
    // Expected errors: a lost connection, a reply during a pause, a choice that came too late, a bot that has just
    // left.
    const std::string told = Translate("@PopupError_Connect_LostConnection");
    const std::string unanswered = Translate("@PopupError_Connect_ServerError");
    for (const std::string& lost : {std::string("Need Connection For Request."),
                                    std::string("Socket Exception"),
                                    std::string("ReceiveUserDetailInfo fail"),
                                    std::string("RcvUserDetailInfo Failed"),
                                    std::string("Wrong to get config classinfo"),
                                    std::string("LoginSceneManager"),
                                    std::string("Restore Fail"),
                                    std::string("Relogin-"),
                                    std::string("CLOSE_SOCKET"),
                                    std::string("WepAPI fail"),
                                    std::string("LoadImage fail"),
                                    std::string("LoadIconTexture error"),
                                    std::string("Image Download fail"),
                                    std::string("RcvAuthentication Fail"),
                                    std::string("Error Server Not Connected"),
                                    std::string("Logout failed"),
                                    std::string("No Video Ads"),
                                    std::string("CardToC result fail"),
                                    Translate("@PopupError_Connect_GameServer"),
                                    unanswered.substr(0, unanswered.find('{')),
                                    told.substr(0, told.find('{'))}) {
      if (line.text.find(lost) != line.text.npos) return;
    }
    ADD_FAILURE() << line.text << ActionLog() << '\n' << line.stackTrace;
  });
  std::unique_ptr<AppDriver> app;
};

// Plays for a minute, or for PLAZIO_MONKEY minutes.
TEST_P(MonkeyTest, AlwaysReachesALobbyOrATable) {
  std::map<std::string, std::vector<size_t>> memory;  // bytes, by scene
  for (const double end = IntFromEnvironment("PLAZIO_MONKEY", 1) * 60; playedSeconds < end && !HasFatalFailure();) {
    for (int i = 0; i < 40; ++i) DoRandomAction();
    const bool isHome = ReturnToLobbyOrTable();
    const bool showsGold = isHome && RunUntil([this] { return !IsReadyToPlay() || ShownGold() == PortalGold(); });
    if (!showsGold || (IsReadyToPlay() && !ReactsToInput())) {
      if (const char* pictures = std::getenv("PLAZIO_PICTURES"))
        app->GetScreen().SaveScreenshot(pictures + std::string("/monkey.png"));
      FAIL() << (!isHome     ? "there is no way out"
                 : showsGold ? "nothing answers"
                             : Format("{0} is shown, the portal holds {1}", ShownGold(), PortalGold()))
             << ActionLog();
    }
    app->GetScreen().painter.HandleLostTextures();  // as phones do now and then
    if (__sanitizer_get_current_allocated_bytes) {
      memory[Stage::current->SceneName()].push_back(__sanitizer_get_current_allocated_bytes());
    }
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
  for (auto& [scene, bytes] : memory) {
    if (bytes.size() < 20) continue;
    const auto half = bytes.begin() + bytes.size() / 2;
    // Compares the largest sizes, because pictures and characters that were shown stay in memory until the next start.
    const size_t before = *std::max_element(bytes.begin(), half), after = *std::max_element(half, bytes.end());
    EXPECT_LT(after, before * 1.25) << scene << " uses more and more memory";
  }
}

INSTANTIATE_TEST_SUITE_P(In, MonkeyTest, testing::Values("Tienlen", "AIO"),
                         [](auto& test) { return std::string(test.param); });

}  // namespace
}  // namespace plazio
