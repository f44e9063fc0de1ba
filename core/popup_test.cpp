#include "core/popup_util.h"

#include <SDL_keycode.h>

#include "core/testing.h"

namespace plazio {
namespace {

using State = PopupButton::State;

// The EscapeSignalSender passes the back key to the popups.
constexpr auto background = R"(<Sprite picture="painting"> <EscapeSignalSender/> </Sprite>)";

struct ButtonPressRecorder {
  explicit ButtonPressRecorder(SceneTest& test) : test(test) { test.Show(background); }
  PopupUtil::Action Record(const char* button) {
    return [this, button] {
      lastPressed = button + std::string(PopupUtil::FindPopup<PopupMessage>() ? " while the popup is open" : "");
    };
  }
  PopupMessage& ShowQuestion() {
    return *PopupUtil::ShowMessagePopup("Thông báo", "Bạn có chắc muốn rời sảnh\nvà thoát trò chơi không?", "Thoát",
                                        "Ở lại", Record("ok"), Record("cancel"));
  }
  void PressBackKey() {
    test.input.KeyDown(SDLK_ESCAPE);
    test.stage.Step();
    test.input.KeyUp(SDLK_ESCAPE);  // popups react to the release
    test.stage.RunFor(0.2s);
  }
  SceneTest& test;
  std::string lastPressed;
};

TEST_SCENE(APopupClosesBeforeItsCallbackRuns) {
  ButtonPressRecorder recorder(*this);
  Step("OK", [&] { finger.Tap(*recorder.ShowQuestion().object.FindDescendant("btnOK")); });
  EXPECT_EQ(recorder.lastPressed, "ok");
  Step("Cancel", [&] { finger.Tap(*recorder.ShowQuestion().object.FindDescendant("btnCancle")); });
  EXPECT_EQ(recorder.lastPressed, "cancel");
  recorder.ShowQuestion();
  stage.RunFor(0.2s);  // for the preview, which shows the last frame
}

TEST_SCENE(TheOnlyButtonOfAMessageIsCentred) {
  Show(background);
  auto* popup = PopupUtil::ShowMessagePopup("Thông báo", "Phòng đã đầy.", nullptr);
  Object& ok = *popup->object.FindDescendant("btnOK");
  EXPECT_EQ(ok.WorldPosition().x, 0);
  EXPECT_EQ(ok.FindDescendant("caption")->Get<Label>()->text, "Đồng ý") << "the button lost its own caption";
  stage.RunFor(0.2s);  // for the preview, which shows the last frame
}

TEST_SCENE(TheBackKeyPressesTheOnlyButton) {
  ButtonPressRecorder recorder(*this);
  PopupUtil::ShowMessagePopup("Thông báo", "Phòng đã đầy.", recorder.Record("ok"));
  recorder.PressBackKey();
  EXPECT_EQ(recorder.lastPressed, "ok");
}

TEST_SCENE(TheBackKeyDoesNotChooseBetweenTwoActions) {
  ButtonPressRecorder recorder(*this);
  recorder.ShowQuestion();
  recorder.PressBackKey();
  EXPECT_EQ(recorder.lastPressed, "");
  EXPECT_TRUE(PopupUtil::FindPopup<PopupMessage>());
}

TEST_SCENE(TheBackKeyPressesACancelButtonThatDoesNothing) {
  ButtonPressRecorder recorder(*this);
  PopupUtil::ShowMessagePopup("Thông báo", "Thoát trò chơi?", recorder.Record("ok"), /*onCancle=*/nullptr);
  recorder.PressBackKey();
  EXPECT_EQ(recorder.lastPressed, "");
  EXPECT_FALSE(PopupUtil::FindPopup<PopupMessage>());
}

TEST_SCENE(ALongMessageMakesThePopupTaller) {
  Show(background);
  auto* popup = PopupUtil::ShowPopup<PopupMessage>();
  auto heightWithSentences = [&](int sentenceCount) {  // changes the message and returns the popup's height
    std::string text;
    for (int i = 0; i < sentenceCount; ++i) text += "Máy chủ bảo trì từ 02:00 đến 05:00, bạn quay lại sau nhé. ";
    popup->SetData("Thông báo", text, PopupMessage::ButtonType::ONE, /*okBtnString=*/"", /*cancleBtnString=*/"",
                   /*onOK=*/nullptr, /*onCancle=*/nullptr);
    stage.Step();
    return popup->object.FindDescendant("back")->Get<Sprite>()->size.y;
  };
  const float maxPopupHeight = 640;  // the screen has 720 design pixels
  const float lineHeight = 40;
  const float normalHeight = heightWithSentences(1);
  EXPECT_LT(heightWithSentences(30), maxPopupHeight) << "the popup is too tall for the screen";
  EXPECT_EQ(heightWithSentences(1), normalHeight) << "the popup stayed tall after a long message";
  EXPECT_GT(heightWithSentences(5), normalHeight + 1.5f * lineHeight) << "the popup did not grow by two lines";
  stage.RunFor(0.2s);  // for the preview, which shows the last frame
}

TEST_SCENE(APopupWithoutATemplateIsNotShown) {
  ExpectError("Can't Find popup popup/name : PopupMessage/PopupNowhere");
  EXPECT_FALSE(PopupUtil::ShowPopup<PopupMessage>("PopupNowhere"));
  ExpectError("Can't Find popup popup/name : PopupMessage/ButtonPrimary");
  EXPECT_FALSE(PopupUtil::ShowPopup<PopupMessage>("ButtonPrimary"));  // a template, but not of a popup
}

struct ButtonParts {
  explicit ButtonParts(Object& object)
      : button(*object.Get<PopupButton>()), background(*object.Get<Sprite>()), caption(*object.GetInTree<Label>()) {}
  PopupButton& button;
  Sprite& background;
  Label& caption;
};

TEST_SCENE(ADisabledButtonIgnoresTaps) {
  Object& shown = Show(R"(<Object> <ButtonPrimary name="send" caption.text="Gửi"/> </Object>)");
  PopupButton& send = *shown.FindDescendant("send")->Get<PopupButton>();
  int clicks = 0;
  send.clicked.Add([&] { ++clicks; });
  send.SetState(State::Disable);
  Step("tap the disabled button", [&] { finger.Tap(send); });
  EXPECT_EQ(clicks, 0);
  for (const State newState : {State::Normal, State::Select}) {
    send.SetState(State::Disable);
    stage.RunFor(0.3s);  // the player sees the disabled button
    send.SetState(newState);
    finger.TapImmediately(send.object);
    EXPECT_EQ(clicks, 0) << "a tap on what the player saw as a disabled button was counted";
  }
  Step("tap the enabled button", [&] { finger.Tap(send); });
  EXPECT_EQ(clicks, 1);
}

TEST_SCENE(AButtonThatIsDisabledForLessThanAFrameTakesTaps) {
  Object& shown = Show(R"(<Object> <ButtonPrimary name="send" caption.text="Gửi"/> </Object>)");
  PopupButton& send = *shown.FindDescendant("send")->Get<PopupButton>();
  int clicks = 0;
  send.clicked.Add([&] { ++clicks; });
  stage.RunFor(0.4s);  // a new button ignores taps
  send.Enable(false);
  send.Enable(true);
  finger.TapImmediately(send.object);
  EXPECT_EQ(clicks, 1);
}

TEST_SCENE(AnEnabledButtonHasItsNormalLookAgain) {
  Object& shown = Show(R"(<Object> <ButtonPrimary name="send" caption.text="Gửi"/> </Object>)");
  const ButtonParts send(*shown.FindDescendant("send"));
  const Colour normalColour = send.caption.colour;
  send.button.Enable(false);
  EXPECT_EQ(send.background.picture, "btn-disabled");
  EXPECT_NE(send.caption.colour, normalColour);
  send.button.Enable(true);
  EXPECT_EQ(send.background.picture, "btn-primary");
  EXPECT_EQ(send.caption.colour, normalColour);
}

TEST_SCENE(AButtonKeepsItsPictureInStatesWithoutOne) {
  const ButtonParts stake(Show(R"(
    <Sprite.PopupButton picture="choice" selectPicture="choice-on" selectColour="f7ecd6">
      <Label name="caption" colour="d2bb9c" text="5,000"/>
    </Sprite.PopupButton>)"));
  stake.button.SetState(State::Disable);
  EXPECT_EQ(stake.background.picture, "choice");
  stake.button.SetState(State::Select);
  EXPECT_EQ(stake.background.picture, "choice-on");
  stage.RunFor(0.2s);  // for the preview, which shows the last frame
}

}  // namespace
}  // namespace plazio
