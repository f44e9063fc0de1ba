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
  MonkeyTest() { Start(); }
  ~MonkeyTest() override {
    app.reset();
    logged.end();
  }

  // ---- the phone
  void Start() {
    app.reset();
    app = StartApp(GetParam());
    Rest(0.1);
    BrovikCoreInspector::Instance()->connector.clock = [this] { return now; };  // the clock by which requests expire
  }
  void Rest(double seconds) {
    played += seconds;
    for (const double end = RealTime() + seconds; RealTime() < end && !Stage::current->hasQuit;) {
      app->RunFrame();
      if (FrameNumber() % 10 == 0) app->GetScreen().Draw();
    }
  }
  void PressBack() {
    Input::current->KeyDown(SDLK_AC_BACK);
    Rest(0.05);
    Input::current->KeyUp(SDLK_AC_BACK);
    Rest(0.1);
  }

  // ---- what the player does
  int Any(int least, int most) { return std::uniform_int_distribution(least, most)(chance); }
  template <class T, size_t size> const T& Any(const T (&all)[size]) { return all[Any(0, size - 1)]; }
  Vec2 AnyPlace() {
    const Vec2 half = app->GetScreen().VisibleSize() * 0.5f;
    return {float(Any(-int(half.x), int(half.x))), float(Any(-int(half.y), int(half.y)))};
  }
  void Note(const std::string& what) {
    did.push_back(Format("\n{0} s: {1}", int(played), what));
    if (did.size() > 20) did.pop_front();
  }
  std::string Did() const {
    std::string all = Format("\nseed {0}, in {1}", seed, Stage::current->SceneName());
    for (const std::string& what : did) all += what;
    return all;
  }

  void TapBelow(const Object* top) {  // Taps any descendant of `top` that can be tapped and is not covered.
    std::vector<TouchArea*> areas;
    Stage::current->ForEach<TouchArea>([&](TouchArea& area) {
      if (area.IsUsable() && MainWidgetOf(area.object) && (!top || area.object.IsInTreeOf(*top)))
        areas.push_back(&area);
    });
    std::ranges::shuffle(areas, chance);
    for (TouchArea* area : areas) {
      const Vec2 place = TestFinger::MiddleOf(area->object);
      if (Input::current->FindTouchable(place) != &area->object) continue;
      Note("taps " + area->DebugName());
      return app->finger.Tap(place);
    }
  }
  void TapSomething() { TapBelow(nullptr); }
  void TapAnywhere() {
    Note("taps");
    app->finger.Tap(AnyPlace());
  }
  void Drag() {
    Note("drags");
    app->finger.Flick(AnyPlace(), AnyPlace(), Seconds(Any(1, 30) * 0.02));
  }
  void UseTwoFingers() {
    Note("drags with two fingers");
    TestFinger other(2, [this] { app->RunFrame(); });
    other.Press(AnyPlace());
    app->finger.Flick(AnyPlace(), AnyPlace(), 0.1s);
    other.Release();
  }
  void Type() {
    static const char* const words[] = {"Minh Anh", "5", "Chào cả nhà!", "[b]{0}@Ui_Shop", "Ưỡ", "  ", "1234567890"};
    static constexpr int keys[] = {SDLK_RETURN, SDLK_BACKSPACE, SDLK_LEFT};
    if (!TextInput::Focused()) return;
    Note("types");
    TextInput::Focused()->Type(Any(words));
    Rest(0.1);
    if (TextInput::Focused()) TextInput::Focused()->Press(Any(keys), 0);
  }
  void GoBack() {
    Note("goes back");
    PressBack();
  }
  void Play() {  // as a bot would
    if (!app->IsAtTable() || Popup()) return;
    Note("plays");
    app->autoPlayer.StartHandOrPlayTurn();
  }

  // ---- what happens to the player
  void LoseLine() {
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
    const std::string message = Any(messages);
    const double seconds = Any(1, 9);  // requests wait for 10
    const Fault faults[] = {{.kind = "drop"},
                            {.kind = "drop", .name = message, .variant = "before"},
                            {.kind = "drop", .name = message, .variant = "mid"},
                            {.kind = "drop", .name = message, .variant = "after"},
                            {.kind = "late", .name = message, .seconds = seconds},
                            {.kind = "unnoticed"},
                            {.kind = "refuse", .seconds = seconds},
                            {.kind = "silent", .seconds = seconds}};
    const Fault& fault = Any(faults);
    Note(Format("has trouble: {0} {1} {2} {3}", fault.kind, fault.name, fault.variant, int(fault.seconds)));
    portal.Fail(fault);
    if (fault.kind == "refuse" || fault.kind == "unnoticed") portal.Fail({.kind = "drop"});
  }
  void HearNews() {
    Common::DisconnectInfoReply hand;
    hand.set_change_money(Any(-5000, 5000));
    Common::UpGradeVipReply higher;
    higher.set_new_vip_level(Any(0, 9));
    Common::DownGradeVipReply lower;
    lower.set_new_vip_level(Any(0, 9));
    Common::DailyVipBonusReply bonus;
    bonus.set_bonusgold(Any(0, 5000));
    Common::GoldBoxInfoReply jar;
    jar.set_gold(Any(0, 1'000'000));
    Common::BroadcastNoticeToC notice;
    notice.set_message("Tú [b] vừa thắng 1,000,000 vàng!");
    const Message* const all[] = {&hand, &higher, &lower, &bonus, &jar, &notice};
    const Message& news = *Any(all);
    Note("is told of " + WireName(news));
    for (auto& [account, session] : portal.server.sessions) portal.Push(account, news);
  }
  void Sleep() {
    const int seconds = Any(0, 3) ? Any(1, 20) : Any(20, 900);
    Note(Format("sleeps for {0} s", seconds));
    Input::current->Cancel();
    Stage::current->SetPaused(true);
    Stage::current->Step(0s);
    for (int i = 0; i < seconds; ++i) {
      now += std::chrono::seconds(1);
      portal.Poll();
    }
    Stage::current->SetPaused(false);
  }
  void TurnPhone() {
    static constexpr Vec2 shapes[] = {{1280, 720}, {2400, 1080}, {1024, 768}, {960, 540}, {700, 900}};
    const Vec2 shape = Any(shapes);
    app->GetScreen().SetSize(int(shape.x), int(shape.y));
  }
  void StartAnotherDay() {  // with more or less gold, and perhaps after the player has signed in on another phone
    static constexpr int64_t gold[] = {0, 300, 40'000, 30'000'000};
    const bool isElsewhere = Any(0, 3) == 0;
    Note(isElsewhere ? "starts anew, signed in elsewhere" : "starts anew");
    for (auto& [account, session] : portal.server.sessions) {
      if (!portal.server.rooms->Of(account)) portal.SetGold(account, Any(gold));
      if (isElsewhere) session.id = "another phone";
    }
    if (isElsewhere) portal.Fail({.kind = "unnoticed"});
    Start();
  }

  void Act() {
    using Deed = void (MonkeyTest::*)();
    static constexpr std::pair<int, Deed> deeds[] = {
        // how many of 200 actions
        {110, &MonkeyTest::TapSomething}, {20, &MonkeyTest::TapAnywhere}, {15, &MonkeyTest::Drag},
        {5, &MonkeyTest::UseTwoFingers},  {15, &MonkeyTest::Type},        {10, &MonkeyTest::GoBack},
        {15, &MonkeyTest::Play},          {4, &MonkeyTest::LoseLine},     {2, &MonkeyTest::HearNews},
        {2, &MonkeyTest::Sleep},          {1, &MonkeyTest::TurnPhone},    {1, &MonkeyTest::StartAnotherDay}};
    int number = Any(0, 199);
    for (auto [count, deed] : deeds) {
      if (number >= 0 && number < count) (this->*deed)();
      number -= count;
    }
    auto* phone = dynamic_cast<SimulatedAndroid*>(Android::current);
    // The player has paid by text message, in another app.
    if (phone && !std::exchange(phone->textMessages, {}).empty()) Sleep();
    Rest(Any(0, 4) ? Any(0, 10) * 0.05 : Any(1, 6));
    if (Stage::current->hasQuit) Start();
  }

  // ---- the way back to a lobby or a table
  static PopupBase* Popup() {  // the topmost one
    PopupBase* top = nullptr;
    Stage::current->ForEach<PopupBase>([&](PopupBase& popup) {
      if (!top || popup.GetDepth() > top->GetDepth()) top = &popup;
    });
    return top;
  }
  bool IsHome() {
    if (Popup() || AppDriver::IsBusy() || !Util::GetUser() || !Util::GetUser()->IsLogind()) return false;
    return app->IsInLobby() ? MyInfo::Instance().isInitialized : app->IsAtTable();
  }
  bool Until(const std::function<bool()>& holds, double seconds = 60) {
    for (const double end = played + seconds; played < end; Rest(0.1)) {
      if (holds()) return true;
    }
    return false;
  }
  void ClosePopup() {
    const int seq = Popup()->seq;
    PressBack();
    PopupBase* popup = Popup();
    if (!popup || popup->seq != seq) return;
    if (auto* field = popup->object.GetInChildren<TextInput>()) {
      app->finger.Tap(field->object);
      if (TextInput* name = TextInput::Focused()) {
        name->Press(SDLK_a, KMOD_CTRL);  // replaces the text
        name->Type("Minh Anh " + std::to_string(Any(10, 999)));
      }
    }
    TapBelow(&popup->object);
  }
  bool GoHome() {
    Note("wants to go on");
    return Until(
        [this] {
          if (IsHome()) return true;
          if (Stage::current->hasQuit) Start();
          if (Popup()) {
            ClosePopup();
          } else if (AppDriver::IsBusy()) {
            PressBack();  // a reply is lost; after a while the player can stop waiting for it
          } else if (app->IsInScene(AppBuild::LoginScene()) && app->IsShown("guest")) {
            app->finger.Tap(app->Find("guest"));
          }
          Rest(0.4);
          return false;
        },
        240);
  }
  bool Answers() {  // Returns whether the app reacts to the player.
    const auto state = LobbySceneManager::GetState();
    const bool isTable = app->IsAtTable();
    const bool isOpen = app->IsShown("emoticonMain");
    return Until([&] {
      if (Popup() || app->IsAtTable() != isTable || LobbySceneManager::GetState() != state) return true;
      if (isTable) {
        app->finger.Tap(app->Find(app->IsShown("emote") ? "emote" : "help"));  // not every table has emoticons
        return app->IsShown("emoticonMain") != isOpen;
      }
      if (!AppDriver::IsBusy()) PressBack();
      return false;
    });
  }
  int64_t HeldGold() { return portal.server.accounts.Find(std::stoll(MyInfo::Instance().UserID()))->gold; }
  int64_t ShownGold() {
    if (!app->IsAtTable()) return MyInfo::Instance().GameMoney();
    const auto table = ProcedureManager::Instance();  // not every game has one
    return table ? table->PlayerManagerInst->User().player.gameMoney : HeldGold();
  }

  const int seed = IntFromEnvironment("PLAZIO_MONKEY_SEED", 1);
  std::minstd_rand chance{unsigned(seed)};
  std::deque<std::string> did;  // the last actions
  double played = 0;            // seconds
  Subscription logged = Printed().Add([this](const LogLine& line) {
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
    ADD_FAILURE() << line.text << Did() << '\n' << line.stackTrace;
  });
  std::unique_ptr<AppDriver> app;
};

// Plays for a minute, or for PLAZIO_MONKEY minutes.
TEST_P(MonkeyTest, AlwaysReachesALobbyOrATable) {
  std::map<std::string, std::vector<size_t>> memory;  // bytes, by scene
  for (const double end = IntFromEnvironment("PLAZIO_MONKEY", 1) * 60; played < end && !HasFatalFailure();) {
    for (int i = 0; i < 40; ++i) Act();
    const bool isHome = GoHome();
    const bool showsGold = isHome && Until([this] { return !IsHome() || ShownGold() == HeldGold(); });
    if (!showsGold || (IsHome() && !Answers())) {
      if (const char* pictures = std::getenv("PLAZIO_PICTURES"))
        app->GetScreen().Save(pictures + std::string("/monkey.png"));
      FAIL() << (!isHome     ? "there is no way out"
                 : showsGold ? "nothing answers"
                             : Format("{0} is shown, the portal holds {1}", ShownGold(), HeldGold()))
             << Did();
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
