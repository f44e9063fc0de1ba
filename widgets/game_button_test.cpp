#include "widgets/game_button.h"

#include "core/testing.h"

namespace plazio {
namespace {

using State = GameButton::State;

TEST_SCENE(OnlyEnabledGameButtonsCanBeClicked) {
  templates.Add("Buttons", R"(
    <Rows flow="Right" spacing="40">
      <IconButton icon.picture="i-next"/>
      <Sprite.GameButton picture="btn-primary" disablePicture="btn-disabled">
        <Label at="0 3" font="head" colour="2b1512" text="Bắt đầu"/>
      </Sprite.GameButton>
      <Sprite.GameButton picture="emo-laugh"/>
      <Sprite.GameButton picture="row" size="300 76">
        <Sprite at="-110 0" picture="avatar-woman" size="54 54"/> <Label at="30 0" text="Thu Hà"/>
      </Sprite.GameButton>
    </Rows>)");
  Object& rows = *Show(R"(
    <Sprite picture="panel" size="1000 560">
      <Rows name="rows" spacing="30"> <Buttons/> <Buttons/> <Buttons/> <Buttons/> </Rows>
    </Sprite>)")
                      .FindDescendant("rows");
  const State states[] = {State::Normal, State::Select, State::Disable, State::Hide};  // one for each row
  for (int row = 0; row < 4; ++row) {
    for (auto& button : rows.Children()[row]->Children()) button->Get<GameButton>()->SetState(states[row]);
  }
  int clicks = 0;
  rows.ForEachInTree<Button>([&](Button& button) { button.clicked.Add([&] { ++clicks; }); });
  for (auto& row : rows.Children()) finger.Tap(*row->Children().front());
  EXPECT_EQ(clicks, 2) << "a disabled or hidden button was clicked, or an enabled one was not";

  // A developer who previews this scene sees two pressed buttons.
  finger.Press(*rows.Children()[1]->Children()[0]);
  secondFinger.Press(*rows.Children()[1]->Children()[1]);
}

struct GameButtonTest : SceneTest {
  Object& shown = Show(
      R"(<Sprite.GameButton picture="row" size="300 76" colour="ff8040"> <Label text="Gửi"/> </Sprite.GameButton>)");
  GameButton& button = *shown.Get<GameButton>();
};

TEST_F(GameButtonTest, AnEnabledButtonHasItsOriginalColoursAgain) {
  Label& label = *shown.GetInTree<Label>();
  const Colour originalColour = label.colour;
  Label& addedLabel = NewObject(shown).Add<Label>();
  addedLabel.colour = {10, 20, 30};
  button.SetState(State::Disable);
  EXPECT_EQ(shown.Get<Sprite>()->colour, (Colour{128, 64, 32, 150})) << "the button was not dimmed by DisableColor";
  EXPECT_EQ(addedLabel.colour, (Colour{10, 20, 30})) << "a label that was added after the button's creation was dimmed";
  label.colour = {1, 2, 3};  // a change while the button is disabled
  button.SetState(State::Normal);
  EXPECT_EQ(label.colour, originalColour);
}

TEST_F(GameButtonTest, WithoutUseColorADisabledButtonLooksNormal) {
  button.useColor = false;
  button.SetState(State::Disable);
  EXPECT_EQ(shown.Get<Sprite>()->colour, (Colour{255, 128, 64}));
}

TEST_F(GameButtonTest, WithoutUseColorADisabledButtonCanBePressed) {
  button.useColor = false;
  button.SetState(State::Disable);
  finger.Press(shown);
  EXPECT_EQ(button.GetState(), State::Select);
  finger.Release();
  EXPECT_EQ(button.GetState(), State::Normal);
}

TEST_F(GameButtonTest, HandlersFindTheButtonInItsPressedState) {
  State stateInHandler = State::Normal;
  button.pressBegan.Add([&] { stateInHandler = button.GetState(); });
  finger.Press(shown);
  EXPECT_EQ(stateInHandler, State::Select);
}

TEST_F(GameButtonTest, LiftingTheFingerDoesNotEnableADisabledButton) {
  int clicks = 0;
  button.clicked.Add([&] {
    ++clicks;
    button.SetState(State::Disable);
  });
  finger.Tap(shown);
  EXPECT_EQ(button.GetState(), State::Disable) << "lifting the finger enabled a button that its handler had disabled";
  button.SetState(State::Normal);
  finger.Press(shown);
  Step("disable the button while it is pressed", [&] { button.SetState(State::Disable); });
  finger.Release();
  EXPECT_EQ(button.GetState(), State::Disable);
  EXPECT_EQ(clicks, 1);
}

class BetButton : public CustomButton {
 public:
  void ActionNormal() override { shownLook = "normal"; }
  void ActionTouch() override { shownLook = "touched"; }
  void ActionDisable() override { shownLook = "disabled"; }
  std::string shownLook;
  FIELDS(BetButton, CustomButton)
};
COMPONENT(BetButton)

struct CustomButtonTest : SceneTest {
  CustomButtonTest() {
    button.clicked.Add([this] { ++betCount; });
  }
  Object& shown = Show(R"(<Widget.BetButton size="200 72"/>)");
  BetButton& button = *shown.Get<BetButton>();
  int betCount = 0;
};

TEST_F(CustomButtonTest, IsClickedAsSoonAsItIsTouched) {
  finger.Press(shown);
  EXPECT_EQ(betCount, 1);
  EXPECT_EQ(button.shownLook, "touched");
  finger.Release();
  EXPECT_EQ(betCount, 1);
  EXPECT_EQ(button.shownLook, "normal");
}

TEST_F(CustomButtonTest, CannotBeClickedAfterItsHandlerDisabledIt) {
  button.clicked.Add([this] { button.SetState(State::Disable); });
  finger.Tap(shown);
  EXPECT_EQ(betCount, 1);
  EXPECT_EQ(button.shownLook, "disabled");
  EXPECT_FALSE(button.KeyPressAble());
  button.OnTouch();
  finger.Tap(shown);
  EXPECT_EQ(betCount, 1);
  EXPECT_EQ(button.shownLook, "disabled");
}

TEST_F(CustomButtonTest, StaysDisabledWhenItIsShownAgain) {
  shown.SetActive(false);
  EXPECT_EQ(button.shownLook, "disabled");
  shown.SetActive(true);
  finger.Tap(shown);
  EXPECT_EQ(betCount, 0) << "the button could be used before other code had enabled it again";
  button.SetState(State::Normal);
  button.OnTouch();
  EXPECT_EQ(betCount, 1);
}

}  // namespace
}  // namespace plazio
