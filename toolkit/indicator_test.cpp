#include "toolkit/indicator.h"

#include <SDL_keycode.h>

#include "engine/run/testing.h"
#include "toolkit/popup_manager.h"

namespace plazio {
namespace {

TEST_SCENE(NothingBelowTheBusyOverlayCanBeTouched) {
  Indicator::localize = [&](Object& object) {
    object.ForEachInTree<Label>([&](Label& label) { label.text = *texts.Find(label.text, Language::Vietnamese); });
  };
  Object& below = Show(R"(
    <Sprite picture="painting">
      <Sprite.Button name="join" at="0 -160" picture="btn-secondary" size="290 84">
        <Label at="0 3" font="head" text="Vào"/>
      </Sprite.Button>
    </Sprite>)");
  int joinCount = 0;
  Button& join = *below.FindDescendant("join")->Get<Button>();
  join.clicked.Add([&] {
    Indicator::Instance()->Show();
    ++joinCount;
  });
  Step("tap the button, which sends a request", [&] { finger.Tap(join); });
  finger.Tap(join);
  Step("wait for the reply", [&] { stage.RunFor(1s); });
  finger.Tap(join);
  EXPECT_EQ(joinCount, 1);
  Step("the reply comes", [&] { Indicator::Instance()->Hide("RcvJoin"); });
  Step("tap the button again", [&] { finger.Tap(join); });
  EXPECT_EQ(joinCount, 2);
  stage.RunFor(0.3s);  // for the preview, which shows the scene as the test leaves it
}

struct IndicatorTest : SceneTest {
  IndicatorTest() {
    stage.buildScene = [](const std::string&, Object&) {};  // all scenes stay empty
    indicator = Indicator::Instance();
    indicator->onIndicatorShowed.Add([this] { overlayEvents += "shown "; });
    indicator->onIndicatorHided.Add([this] { overlayEvents += "hidden "; });
  }
  bool IsShown() { return indicator->object.FindDescendant("shade")->Get<TouchArea>()->IsTouchable(); }
  Ref<Indicator> indicator;
  std::string overlayEvents;
};

TEST_F(IndicatorTest, StaysVisibleUntilTheLastWaitEnds) {
  BusyIndicator lobby, photo;
  lobby.Begin();
  photo.Begin();
  lobby.End();
  EXPECT_TRUE(IsShown()) << "the end of one wait ended the other one";
  {
    BusyIndicator moved = std::move(photo);
    EXPECT_FALSE(photo.IsWaiting());
    stage.RunFor(60s);
    EXPECT_TRUE(IsShown()) << "a wait ended by itself";
  }
  EXPECT_FALSE(IsShown()) << "the wait outlived its owner";
  EXPECT_EQ(overlayEvents, "shown hidden ");
}

TEST_F(IndicatorTest, ThePlayerCanCancelAfterTenSeconds) {
  BusyIndicator lobby, room;
  std::string overlayInCallback;
  lobby.Begin();
  room.Begin([&] { overlayInCallback += IsShown() ? "shown " : "hidden "; });
  Object& cancelButton = *indicator->object.FindDescendant("cancelButton");
  stage.RunFor(9.8s);
  EXPECT_FALSE(cancelButton.IsActive());
  stage.RunFor(0.4s);
  ASSERT_TRUE(cancelButton.IsActive());
  finger.TapImmediately(cancelButton);
  EXPECT_TRUE(IsShown()) << "a tap counted before the player could read the new button";
  finger.Tap(cancelButton);
  EXPECT_FALSE(IsShown());
  EXPECT_FALSE(lobby.IsWaiting());
  EXPECT_FALSE(room.IsWaiting());
  EXPECT_EQ(overlayInCallback, "hidden ") << "the callback ran before the overlay was hidden, or not exactly once";
  lobby.Begin();
  EXPECT_FALSE(cancelButton.IsActive()) << "a new wait can be cancelled immediately";
}

TEST_F(IndicatorTest, ShowEndsAfterItsTimeout) {
  BusyIndicator otherWait;
  indicator->Show(3);
  otherWait.Begin();
  stage.RunFor(3.2s);
  EXPECT_TRUE(IsShown()) << "the timeout of Show also ended the other wait";
  otherWait.End();
  EXPECT_FALSE(IsShown());
}

TEST_F(IndicatorTest, OnlyTheTimeoutOfTheLastShowCounts) {
  indicator->Show(20);
  indicator->Show();  // now the timeout is 10 seconds
  stage.RunFor(9.8s);
  EXPECT_TRUE(IsShown());
  stage.RunFor(0.4s);
  EXPECT_FALSE(IsShown());
}

TEST_F(IndicatorTest, HideEndsAllCallsOfShow) {
  indicator->Show();
  indicator->Show();
  indicator->Hide("RcvMailBox");
  EXPECT_FALSE(IsShown());
}

TEST_F(IndicatorTest, TheOverlayClosesWithItsSceneUnlessTheNextSceneWaits) {
  struct Table : Component {
    void OnActive() override { entering.Begin(); }
    BusyIndicator entering;
  };
  indicator->Show();
  stage.buildScene = [](const std::string&, Object& scene) { scene.Add<Table>(); };
  stage.LoadScene("table");
  stage.Step();
  EXPECT_TRUE(IsShown());
  stage.buildScene = [](const std::string&, Object&) {};
  stage.LoadScene("lobby");
  stage.Step();
  EXPECT_FALSE(IsShown()) << "the wait of the old scene did not end with it";
}

TEST_F(IndicatorTest, BlockUILastsForItsTimeoutAndShowsNothing) {
  indicator->BlockUI(5);
  stage.RunFor(4.9s);
  EXPECT_EQ(overlayEvents, "shown ");  // BlockUI calls the overlay's events, although the overlay stays hidden
  EXPECT_FALSE(IsShown());
  stage.RunFor(0.2s);
  EXPECT_EQ(overlayEvents, "shown hidden ");
  indicator->BlockUI();  // without a timeout
  stage.RunFor(60s);
  EXPECT_EQ(overlayEvents, "shown hidden shown ");
}

class KeyCounter : public Component, public IEscapeSignalReceiver {
 public:
  void OnReceiveEscape() override { ++pressCount; }
  int pressCount = 0;
};

struct BackKeyOrderTest : IndicatorTest {
  KeyCounter& AddReceiverForOnePress() {  // is removed after its first key press
    Object& object = NewObject(stage.SceneRoot());
    object.Add<EscapeSignalReceiver>();
    return object.Add<KeyCounter>();
  }
  KeyCounter& AddPermanentReceiver() {
    KeyCounter& receiver = AddReceiverForOnePress();
    receiver.object.Get<EscapeSignalReceiver>()->isUnremovable = true;
    return receiver;
  }
  void PressBack(Seconds waitAfterwards = 0.2s) {
    input.KeyDown(SDLK_ESCAPE);
    stage.Step();
    input.KeyUp(SDLK_ESCAPE);
    stage.RunFor(waitAfterwards);
  }
};

TEST_F(BackKeyOrderTest, OnlyTheNewestReceiverGetsAKeyPress) {
  KeyCounter& lobby = AddPermanentReceiver();
  KeyCounter& popup = AddPermanentReceiver();
  PressBack();
  EXPECT_EQ(popup.pressCount, 1);
  EXPECT_EQ(lobby.pressCount, 0);
  lobby.object.SetActive(false);
  lobby.object.SetActive(true);
  PressBack();
  EXPECT_EQ(lobby.pressCount, 1) << "a receiver that became active again is not the newest one";
  EXPECT_EQ(popup.pressCount, 1);
  lobby.object.DestroyNow();
  PressBack();  // must not use the destroyed receiver
  EXPECT_EQ(popup.pressCount, 2);
}

TEST_F(BackKeyOrderTest, ASecondPressThatComesTooSoonIsIgnored) {
  KeyCounter& lobby = AddPermanentReceiver();
  KeyCounter& popup = AddReceiverForOnePress();
  PressBack(0.05s);
  PressBack();
  EXPECT_EQ(popup.pressCount, 1);
  EXPECT_EQ(lobby.pressCount, 0) << "a press that was meant for the popup counted for the lobby";
}

TEST_F(BackKeyOrderTest, OnlyPermanentReceiversGetMoreThanOnePress) {
  KeyCounter& lobby = AddPermanentReceiver();
  KeyCounter& popup = AddReceiverForOnePress();
  for (int press = 0; press < 3; ++press) PressBack();
  EXPECT_EQ(popup.pressCount, 1);
  EXPECT_EQ(lobby.pressCount, 2);
}

TEST_F(BackKeyOrderTest, TheBackKeyReachesNothingBehindTheOverlay) {
  KeyCounter& lobby = AddPermanentReceiver();
  indicator->Show();
  KeyCounter& popup = AddPermanentReceiver();
  indicator->Show();  // takes the back key from the popup, which was added after the first Show
  PressBack();
  PressBack();
  EXPECT_EQ(lobby.pressCount + popup.pressCount, 0);
  indicator->Hide("");
  PressBack();
  EXPECT_EQ(popup.pressCount, 1);
}

TEST_F(BackKeyOrderTest, APopupThatOpensBehindTheOverlayStaysOpen) {
  templates.Add("PopupShop", "<Panel.PopupBase/>");
  indicator->Show();
  const Ref popup = PopupManager::Instance()->Show("PopupShop");
  PressBack();
  EXPECT_TRUE(popup) << "the back key closed a popup that the player cannot touch";
  indicator->Hide("");
  PressBack();
  EXPECT_FALSE(popup);
}

}  // namespace
}  // namespace plazio
