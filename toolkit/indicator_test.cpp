#include "toolkit/indicator.h"

#include <SDL_keycode.h>

#include "engine/run/testing.h"

namespace plazio {
namespace {

TEST_SCENE(NothingBelowTheBusyOverlayCanBeTouched) {
  Indicator::localize = [&](Object& object) {
    object.EachBelow<Label>([&](Label& label) { label.text = *texts.Find(label.text, Language::Vietnamese); });
  };
  Object& below = Show(R"(
    <Sprite picture="painting">
      <Sprite.Button name="join" at="0 -160" picture="btn-secondary" size="290 84">
        <Label at="0 3" font="head" text="Vào"/>
      </Sprite.Button>
    </Sprite>)");
  int joined = 0;
  Button& join = *below.FindBelow("join")->Get<Button>();
  join.clicked.Add([&] { Indicator::Instance()->Show(), ++joined; });
  Step("a request", [&] { finger.Tap(join); });
  finger.Tap(join);
  Step("the reply takes its time", [&] { stage.Advance(1s); });
  finger.Tap(join);
  EXPECT_EQ(joined, 1);
  Step("it comes", [&] { Indicator::Instance()->Hide("RcvJoin"); });
  Step("another request", [&] { finger.Tap(join); });
  stage.Advance(0.3s);
  EXPECT_EQ(joined, 2);
}

struct IndicatorTest : SceneTest {
  IndicatorTest() {
    stage.buildScene = [](const std::string&, Object&) {};
    Indicator::localize = nullptr;
    Indicator::showMessage = [this](std::string_view title, std::string_view text, std::function<void()> onOK) {
      EXPECT_EQ(title, "@Popup_Notice");
      EXPECT_EQ(text, "@popup_reconnect_fail");
      quit = onOK;
    };
    indicator = Indicator::Instance();
    indicator->onIndicatorShowed.Add([this] { told += "shows "; });
    indicator->onIndicatorHided.Add([this] { told += "hides "; });
  }
  bool IsShown() { return indicator->object.FindBelow("shade")->Get<TouchArea>()->IsUsable(); }
  Ref<Indicator> indicator;
  std::string told;
  std::function<void()> quit;
};

TEST_F(IndicatorTest, EndsItselfAndTheAppOnlyAfterALongWait) {
  const struct {
    const char* what;
    float earlier;  // time-out of a request before it; 0: there is none
    float timeout;
    bool mayQuit;
    double hidesAfter;
    bool quits;
  } cases[] = {
      {"both are due after 10 s: it only hides", 0, 0, true, 10, false},
      {"a longer time-out comes to the quit", 0, 20, true, 10, true},
      {"unless nobody asked for it", 0, 20, false, 20, false},
      {"a short one", 0, 3, true, 3, false},
      {"the quit of an earlier request does not count", 2000, 15, false, 15, false},
  };
  for (auto& test : cases) {
    SCOPED_TRACE(test.what);
    quit = nullptr;
    if (test.earlier > 0) indicator->Show(test.earlier);
    indicator->Show(test.timeout, test.mayQuit);
    stage.Advance(Seconds(test.hidesAfter - 0.1));
    EXPECT_TRUE(IsShown());
    EXPECT_FALSE(quit);
    stage.Advance(0.2s);
    EXPECT_FALSE(IsShown());
    stage.Advance(15s);
    EXPECT_EQ(bool(quit), test.quits);
  }
  indicator->Show(20);
  stage.Advance(11s);
  quit();
  EXPECT_TRUE(stage.hasQuit);
}

TEST_F(IndicatorTest, OneReplyEndsItHoweverOftenItWasShown) {
  indicator->Show(20);
  stage.Advance(3s);
  indicator->Show(20);
  indicator->Hide("RcvMailBox");
  EXPECT_FALSE(IsShown());
  stage.Advance(30s);
  EXPECT_EQ(told, "shows shows hides ");
  EXPECT_FALSE(quit);
}

TEST_F(IndicatorTest, ASceneBeginsWithoutItUnlessItAsks) {
  struct Table : Component {
    void OnActive() override { Indicator::Instance()->Show(); }
  };
  indicator->Show();
  stage.LoadScene("lobby");
  stage.Step();
  EXPECT_FALSE(IsShown());
  stage.buildScene = [](const std::string&, Object& scene) { scene.Add<Table>(); };
  stage.LoadScene("table");
  stage.Step();
  EXPECT_TRUE(IsShown());
}

TEST_F(IndicatorTest, ABlockShowsNothing) {
  indicator->BlockUI(5);
  stage.Advance(4.9s);
  EXPECT_EQ(told, "shows ");
  EXPECT_FALSE(IsShown());
  stage.Advance(0.2s);
  EXPECT_EQ(told, "shows hides ");
  indicator->BlockUI();
  stage.Advance(60s);
  EXPECT_EQ(told, "shows hides shows ");
}

class Screen1 : public Component, public IEscapeSignalReceiver {
 public:
  void OnReceiveEscape() override { ++keys; }
  int keys = 0;
};

struct BackKeyTest : IndicatorTest {
  Screen1& Add(bool isUnremovable = false) {
    Object& object = NewObject(stage.Scene());
    object.Add<EscapeSignalReceiver>().isUnremovable = isUnremovable;
    return object.Add<Screen1>();
  }
  void PressBack(Seconds time = 0.2s) {
    input.KeyDown(SDLK_ESCAPE);
    stage.Step();
    input.KeyUp(SDLK_ESCAPE);
    stage.Advance(time);
  }
};

TEST_F(BackKeyTest, GoesToTheNewestReceiverOnce) {
  Screen1 &lobby = Add(true), &popup = Add();
  PressBack(0.05s);
  EXPECT_EQ(popup.keys, 1);
  PressBack();
  EXPECT_EQ(lobby.keys, 0) << "too fast to be meant for the lobby";
  PressBack();
  PressBack();
  EXPECT_EQ(lobby.keys, 2) << "it stays a receiver";
  EXPECT_EQ(popup.keys, 1);
  popup.object.SetActive(false);
  popup.object.SetActive(true);
  PressBack();
  EXPECT_EQ(popup.keys, 2) << "active again, it is the newest one";
  lobby.object.DestroyNow();
  PressBack();
}

TEST_F(BackKeyTest, IsForNobodyWhileTheAppIsBusy) {
  Screen1& before = Add(true);
  indicator->Show();
  Screen1& opened = Add(true);
  indicator->Show();
  PressBack();
  PressBack();
  EXPECT_EQ(before.keys + opened.keys, 0);
  indicator->Hide("");
  PressBack();
  EXPECT_EQ(opened.keys, 1);
}

}  // namespace
}  // namespace plazio
