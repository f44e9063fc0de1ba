#include "toolkit/popup_manager.h"

#include <SDL_keycode.h>

#include "engine/run/frame_pacer.h"
#include "engine/run/testing.h"
#include "platform/simulated/android.h"
#include "toolkit/indicator.h"

namespace plazio {
namespace {

class PopupQuestion : public PopupBase {
 public:
  void OnActive() override { ListenUntilInactive(ok_->clicked, &PopupQuestion::Accept); }
  void Accept() {
    Hide();
    onAccepted();  // must still work, although Hide destroyed this object
  }
  std::function<void()> onAccepted = [] {};

 private:
  Ref<Button> ok_;
  FIELDS(PopupQuestion, PopupBase, ok_)
};
COMPONENT(PopupQuestion)

constexpr auto questionTemplate = R"(
  <Panel.PopupQuestion>
    <Sprite picture="panel" size="680 380"/>
    <Label at="0 137" font="title" text="Thông báo"/>
    <Sprite picture="star-14" at="0 100" scale="0.36" colour="e8c07a"/>
    <Label at="0 12" font="body" fontSize="28" text="Bạn có chắc muốn rời sảnh&#10;và thoát trò chơi không?"/>
    <Sprite.Button at="-150 -118" picture="btn-secondary" size="284 72">
      <Label at="0 3" font="head" text="Ở lại"/>
    </Sprite.Button>
    <Sprite.Button name="ok" at="150 -118" picture="btn-primary" size="284 72">
      <Label at="0 3" font="head" colour="2b1512" text="Thoát"/>
    </Sprite.Button>
  </Panel.PopupQuestion>)";

std::vector<int> DepthsOf(const std::vector<Ref<PopupBase>>& popups) {
  std::vector<int> depths;
  for (auto& popup : popups) depths.push_back(popup->GetDepth());
  return depths;
}

// A popup needs 0.18 s to open and 0.12 s to close. A tap goes to what the player saw when they decided to tap, 0.25 s
// earlier. finger.Tap waits until the player has seen the target.
constexpr Seconds openingTime = 0.2s, untilPlayerSees = 0.4s;

TEST_SCENE(APopupBlocksWhatItCovers) {
  templates.Add("PopupQuestion", questionTemplate);
  Object& below = Show(R"(
    <Sprite picture="painting">
      <Sprite.Button name="play" at="470 -290" picture="btn-primary" size="290 84">
        <Label at="0 3" font="head" colour="2b1512" text="Chơi nhanh"/>
      </Sprite.Button>
    </Sprite>)");
  int playCount = 0;
  Button& play = *below.FindDescendant("play")->Get<Button>();
  play.clicked.Add([&] { ++playCount; });

  PopupManager& manager = *PopupManager::Instance();
  Ref popup = manager.Show<PopupQuestion>("PopupQuestion");
  finger.Tap(play);  // must have no effect, even while the popup opens
  Step("the popup opens", [&] { stage.RunFor(openingTime); });
  finger.Tap(play);
  EXPECT_EQ(playCount, 0);

  const Vec2 ok = TestFinger::CentreOf(*popup->object.FindDescendant("ok"));
  Step("tap OK", [&] { finger.Tap(ok); });
  EXPECT_FALSE(popup) << "the closed popup still exists";
  stage.RunFor(0.4s);  // the closing animation ends
  EXPECT_EQ(manager.object.Children().size(), 1u) << "the closed popup left objects next to initiateRoot";
  finger.Tap(play);
  EXPECT_EQ(playCount, 1);
  // Stays open, so that a developer can try it in the preview.
  Step("open another popup", [&] { manager.Show("PopupQuestion"); });
  stage.RunFor(openingTime);
}

TEST_SCENE(APopupIsAcceptedOnlyOnce) {
  templates.Add("PopupQuestion", questionTemplate);
  int acceptCount = 0, coveredClicks = 0;
  Button& covered = *Show(R"(<Widget.Button at="150 -118" size="284 72"/>)").Get<Button>();  // below the OK button
  covered.clicked.Add([&] { ++coveredClicks; });
  Ref popup = PopupManager::Instance()->Show<PopupQuestion>("PopupQuestion");
  popup->onAccepted = [&] { ++acceptCount; };
  stage.RunFor(openingTime);

  const Vec2 ok = TestFinger::CentreOf(*popup->object.FindDescendant("ok"));
  finger.Tap(ok);
  EXPECT_EQ(acceptCount, 1);
  finger.TapImmediately(ok);  // while the popup closes
  stage.RunFor(0.2s);         // the popup has disappeared, but the player has not noticed yet
  finger.TapImmediately(ok);
  EXPECT_EQ(acceptCount, 1);
  EXPECT_EQ(coveredClicks, 0) << "a tap that was meant for the popup reached the button below it";
  finger.Tap(ok);
  EXPECT_EQ(coveredClicks, 1);
}

TEST_SCENE(ATapOnlyAcceptsAPopupThatThePlayerHasSeen) {
  templates.Add("PopupQuestion", questionTemplate);
  Show(R"(<Widget.Button at="150 -118" size="284 72"/>)");  // below the popups' OK button
  const Vec2 ok{150, -118};
  PopupManager& manager = *PopupManager::Instance();

  // Two popups lie in the same place. The first tap closes the upper one.
  Ref lowerPopup = manager.Show("PopupQuestion");
  manager.Show("PopupQuestion");
  stage.RunFor(openingTime);
  finger.Tap(ok);
  finger.TapImmediately(ok);
  EXPECT_TRUE(lowerPopup) << "a tap accepted a popup that the player had not seen yet";
  stage.RunFor(untilPlayerSees);
  finger.Tap(ok);
  EXPECT_FALSE(lowerPopup);

  // The player taps the button below, and then a popup opens in the same place.
  finger.Tap(ok);
  stage.RunFor(0.3s);  // the player sees what the tap did
  Ref newPopup = manager.Show("PopupQuestion");
  finger.TapImmediately(ok);
  EXPECT_TRUE(newPopup) << "a tap accepted a popup that had only just appeared";
  stage.RunFor(untilPlayerSees);
  finger.Tap(ok);
  EXPECT_FALSE(newPopup);
}

// While a busy indicator is shown, the player waits for the popup and knows where its buttons will be.
TEST_SCENE(APopupThatThePlayerAwaitsCanBeTappedAtOnce) {
  templates.Add("PopupQuestion", questionTemplate);
  const Vec2 ok{150, -118}, elsewhere{0, 0};
  constexpr bool awaited = true, unexpected = false;
  // Returns whether a tap on the popup's button has an effect in the popup's first frame.
  auto acceptsFirstTap = [&](Vec2 earlierTap, bool isAwaited) {
    stage.RunFor(0.5s);  // so that the taps of the previous call have no effect
    finger.Tap(earlierTap);
    BusyIndicator busy;
    if (isAwaited) busy.Begin();
    stage.RunFor(0.2s);  // the reply takes this long
    busy.End();
    Ref popup = PopupManager::Instance()->Show("PopupQuestion");
    stage.Step();
    finger.TapImmediately(ok);
    if (!popup) return true;
    popup->Hide();
    return false;
  };
  EXPECT_TRUE(acceptsFirstTap(elsewhere, awaited));
  EXPECT_FALSE(acceptsFirstTap(elsewhere, unexpected)) << "an unexpected popup accepted a tap immediately";
  EXPECT_FALSE(acceptsFirstTap(ok, awaited))
      << "the second of two quick taps accepted the popup that the first one had opened";
}

// The first tap comes 10 ms before the end of a frame, the second one 150 ms later. No player can react to the first
// tap's effect so quickly.
TEST_SCENE(TheSecondOfTwoQuickTapsIsIgnoredAtAnyFrameRate) {
  Object& button = Show(R"(<Sprite.Button picture="btn-primary" size="284 72"/>)");
  int clickCount = 0;
  const ScopedSubscription subscription = button.Get<Button>()->clicked.Add([&] {
    ++clickCount;
    RejectStaleTaps(Stage::current->SceneRoot());  // as if the click had changed what the button does
  });
  FramePacer pacer;
  double now = 0;
  pacer.SkipTimeSinceLastFrame(now);
  for (double frameSeconds : {0.016, 0.3, 0.4, 1.}) {
    const auto runFrame = [&] {
      now += frameSeconds;
      pacer.BeginFrame(now);
      pacer.RunSteps();
    };
    clickCount = 0;
    const double firstTapAt = now + frameSeconds - 0.01;
    for (const double tapAt : {firstTapAt, firstTapAt + 0.15}) {
      while (now + frameSeconds < tapAt) runFrame();
      const Seconds ago{now + frameSeconds - tapAt};  // time between the tap and the frame that handles it
      const Vec2 position = Screen::current->ToReal({0, 0});
      Input::current->Down(/*finger=*/1, position, ago);
      Input::current->Up(/*finger=*/1, position, ago);
      runFrame();
    }
    EXPECT_EQ(clickCount, 1) << frameSeconds;
    stage.RunFor(1s);  // so that these taps have no effect on the next case
  }
}

// Players expect a popup that their own tap opens.
TEST_SCENE(APopupThatATapOpensCanBeTappedAtOnceAtAnotherPosition) {
  templates.Add("Choices", R"(
    <Panel.PopupBase>
      <Sprite picture="panel" size="680 380"/>
      <Grid pivot="0.5 0.5" cell="200 90" columns="2">
        <Widget.Button size="190 80"/> <Widget.Button size="190 80"/>
      </Grid>
    </Panel.PopupBase>)");
  Button& open = *Show(R"(<Sprite.Button picture="btn-primary" size="284 72" at="0 290"/>)").Get<Button>();
  Ref<PopupBase> popup;
  int opened = 0;
  open.clicked.Add([&] {
    ++opened;
    popup = PopupManager::Instance()->Show("Choices");
    popup->object.ForEachInTree<Button>([&](Button& choice) { choice.clicked.Add([&] { popup->Hide(); }); });
  });
  stage.RunFor(untilPlayerSees);
  for (const float choiceX : {-100.f, 100.f}) {  // the player taps every 0.1 s
    finger.TapImmediately(open.object);
    stage.RunFor(0.1s);
    finger.TapImmediately({choiceX, 0});
    EXPECT_FALSE(popup) << choiceX;
    stage.RunFor(0.1s);
  }
  finger.TapImmediately(open.object);
  EXPECT_EQ(opened, 3);
}

TEST_SCENE(AListCanBeDraggedAsSoonAsAPopupHasClosed) {
  templates.Add("Closable", R"(
    <Panel.PopupBase> <Sprite.Button name="close" picture="btn-secondary" size="284 72"/> </Panel.PopupBase>)");
  Object& below = Show(R"(
    <Panel.Scroll size="400 200" clip="true">
      <Rows name="content"> <Sprite.Button picture="btn-primary" size="400 900"/> </Rows>
    </Panel.Scroll>)");
  int clickCount = 0;
  below.GetInTree<Button>()->clicked.Add([&] { ++clickCount; });
  Ref popup = PopupManager::Instance()->Show("Closable");
  popup->object.FindDescendant("close")->Get<Button>()->clicked.Add([&] { popup->Hide(); });
  stage.RunFor(untilPlayerSees);
  finger.Tap({0, 0});  // on the popup's button
  EXPECT_FALSE(popup);
  finger.TapImmediately({0, 0});  // on the list, which the player cannot have seen yet
  EXPECT_EQ(clickCount, 0);
  stage.RunFor(0.15s);  // the closing animation ends
  finger.Drag({{0, 0}, {0, 90}}, 0.1s);
  EXPECT_GT(below.Get<Scroll>()->Position(), 50);  // the finger moved by 90
  EXPECT_EQ(clickCount, 0);
}

struct PopupManagerTest : SceneTest {
  PopupManagerTest() {
    templates.Add("PopupShop", R"(
      <Panel.PopupBase> <Panel depth="7"/> <Panel depth="3"> <Panel depth="3"/> </Panel> </Panel.PopupBase>)");
    templates.Add("Closable", R"(<Panel.PopupBase isEnableBackButtonAction="true"/>)");
  }
  Ref<PopupBase> Show(const char* name = "PopupShop") { return manager->Show(name); }
  std::vector<std::string> OpenPopups() {
    std::vector<std::string> names;
    stage.ForEach<PopupBase>([&](PopupBase& popup) { names.push_back(popup.object.name); });
    return names;
  }
  Ref<PopupManager> manager = PopupManager::Instance();
};

TEST_F(PopupManagerTest, ANewPopupOpensAboveAllOthers) {
  std::vector popups{Show(), Show(), Show()};
  EXPECT_EQ(DepthsOf(popups), (std::vector{500, 510, 520}));
  EXPECT_EQ(popups[1]->object.name, "[02] PopupShop");
  std::vector<int> panels;
  popups[1]->object.ForEachInTree<Panel>([&](Panel& panel) { panels.push_back(panel.depth); });
  EXPECT_EQ(panels, (std::vector{510, 512, 511, 511}));  // the popup itself, and its panels with depths 7, 3 and 3

  popups[1]->Hide();
  EXPECT_FALSE(popups[1]);
  popups[1] = Show();
  EXPECT_EQ(DepthsOf(popups), (std::vector{500, 530, 520}));
  EXPECT_EQ(manager->dimPanel->depth, 529);  // directly below the topmost popup

  while (!OpenPopups().empty()) manager->HideHighestOne();
  EXPECT_EQ(Show()->GetDepth(), 500);
}

TEST_F(PopupManagerTest, ReservedPopupsWaitUntilAllOthersAreClosed) {
  Ref first = Show(), second = Show();
  ExpectError("[PopupGone]");
  manager->Reserve("PopupGone");  // has no template, and must not stop the next ones
  manager->Reserve("Closable");
  manager->Reserve("PopupShop");
  second->Hide();
  EXPECT_EQ(OpenPopups(), std::vector<std::string>{"[01] PopupShop"});
  first->Hide();
  EXPECT_EQ(OpenPopups(), std::vector<std::string>{"[03] Closable"});
  manager->HideHighestOne();
  EXPECT_EQ(OpenPopups(), std::vector<std::string>{"[04] PopupShop"});
}

TEST_F(PopupManagerTest, AnUnknownNameOpensTheDefaultPopup) {
  ExpectError("[PopupBanner]");
  EXPECT_FALSE(Show("PopupBanner"));
  ExpectError("[PopupBanner]");
  manager->prefabPopupDefault.prototype = templates.Get("Closable");
  EXPECT_EQ(manager->Show<PopupQuestion>("PopupBanner"), nullptr) << "Show returned a popup of another type";
  EXPECT_EQ(OpenPopups(), std::vector<std::string>{"[01] Closable"});
}

TEST_F(PopupManagerTest, ANewSceneStartsWithoutOldPopups) {
  struct PopupOpener : Component {
    void OnActive() override { PopupManager::Instance()->Show("PopupShop"); }
  };
  std::vector<bool> dims;
  manager->onAdjustDimPanel.Add([&](bool isDimmed) { dims.push_back(isDimmed); });
  Show();
  Show();
  manager->Reserve("Closable");
  stage.buildScene = [](const std::string&, Object& scene) { scene.Add<PopupOpener>(); };
  stage.LoadScene("lobby");
  stage.Step();
  EXPECT_EQ(OpenPopups(), std::vector<std::string>{"[03] PopupShop"})
      << "an old popup stayed, or the one of the new scene did not";
  // Two popups opened, the new scene closed both, and its own popup opened.
  EXPECT_EQ(dims, (std::vector{true, true, false, true}));
}

TEST_F(PopupManagerTest, HoldingTheBackKeyClosesPopupsThatAllowIt) {
  Ref lowest = Show("Closable"), blocking = Show(), higher = Show("Closable"), highest = Show("Closable");
  input.KeyDown(SDLK_ESCAPE);
  stage.Step();
  EXPECT_TRUE(highest) << "the held key closed a popup although this is no phone";
  SimulatedAndroid android;
  stage.Step();
  EXPECT_TRUE(higher);
  EXPECT_FALSE(highest);
  for (int i = 0; i < 5; ++i) stage.Step();
  EXPECT_FALSE(higher);
  EXPECT_TRUE(blocking);
  EXPECT_TRUE(lowest);
}

}  // namespace
}  // namespace plazio
