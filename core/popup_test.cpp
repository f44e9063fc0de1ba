#include "core/popup_util.h"

#include <SDL_keycode.h>

#include "core/testing.h"

namespace plazio {
namespace {

constexpr auto background = R"(<Sprite picture="painting"> <EscapeSignalSender/> </Sprite>)";

TEST_SCENE(APopupClosesBeforeItsCallbackRuns) {
  Show(background);
  std::string result;
  auto record = [&](const char* button) {
    return [&result, button] {
      result = button + std::string(PopupUtil::FindPopup<PopupMessage>() ? " while the popup is open" : "");
    };
  };
  auto showMessage = [&] { return PopupUtil::ShowMessagePopup("Thông báo", "Phòng đã đầy.", record("ok")); };
  auto showQuestion = [&] {
    return PopupUtil::ShowMessagePopup("Thông báo", "Bạn có chắc muốn rời sảnh\nvà thoát trò chơi không?", "Thoát",
                                       "Ở lại", record("ok"), record("cancel"));
  };
  auto pressBack = [&] {
    input.KeyDown(SDLK_ESCAPE);
    stage.Step();
    input.KeyUp(SDLK_ESCAPE);
    stage.Advance(0.2s);
  };
  Step("OK", [&] { finger.Tap(*showQuestion()->object.FindDescendant("btnOK")); });
  EXPECT_EQ(result, "ok");
  Step("Cancel", [&] { finger.Tap(*showQuestion()->object.FindDescendant("btnCancle")); });
  EXPECT_EQ(result, "cancel");

  Object& ok = *showMessage()->object.FindDescendant("btnOK");
  EXPECT_EQ(ok.FindDescendant("caption")->Get<Label>()->text, "Đồng ý") << "the button lost its own caption";
  EXPECT_EQ(ok.WorldPosition().x, 0) << "the only button is not centred";
  Step("the back key, with one button", pressBack);
  EXPECT_EQ(result, "ok");
  result.clear();
  showQuestion();
  Step("the back key, with two buttons", pressBack);
  EXPECT_EQ(result, "") << "the back key chose one of two options";
  EXPECT_TRUE(PopupUtil::FindPopup<PopupMessage>());
  PopupUtil::FindPopup<PopupMessage>()->Hide();
  PopupUtil::ShowMessagePopup("Thông báo", "Thoát trò chơi?", record("ok"), nullptr);
  Step("the back key, with a Cancel button that does nothing", pressBack);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupMessage>());
  EXPECT_EQ(result, "");
  showQuestion();  // for the preview, which keeps the last frame of the test
  stage.Advance(0.2s);
}

TEST_SCENE(ALongMessageGetsAHigherPopup) {
  Show(background);
  auto* popup = PopupUtil::ShowMessagePopup("", "", nullptr);
  auto heightWithSentences = [&](int sentenceCount) {  // changes the message and returns the popup's height
    std::string text;
    for (int i = 0; i < sentenceCount; ++i) text += "Máy chủ bảo trì từ 02:00 đến 05:00, bạn quay lại sau nhé. ";
    popup->SetData("Thông báo", text, PopupMessage::ButtonType::ONE, "", "", nullptr, nullptr);
    stage.Step();
    return popup->object.FindDescendant("back")->Get<Sprite>()->size.y;
  };
  const float maxPopupHeight = 640;  // the screen has 720 design pixels
  const float lineHeight = 40;
  const float normalHeight = heightWithSentences(1);
  EXPECT_LT(heightWithSentences(30), maxPopupHeight) << "the popup is too high for the screen";
  EXPECT_EQ(heightWithSentences(1), normalHeight) << "the popup stayed high after a long message";
  EXPECT_GT(heightWithSentences(5), normalHeight + 1.5f * lineHeight);
  stage.Advance(0.2s);
}

TEST_SCENE(APopupWithoutATemplateIsNotShown) {
  ExpectError("Can't Find popup popup/name : PopupMessage/PopupNowhere");
  EXPECT_FALSE(PopupUtil::ShowPopup<PopupMessage>("PopupNowhere"));
  ExpectError("Can't Find popup popup/name : PopupMessage/ButtonPrimary");
  EXPECT_FALSE(PopupUtil::ShowPopup<PopupMessage>("ButtonPrimary"));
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
  const ButtonParts send(*shown.FindDescendant("send"));
  const Colour normalColour = send.caption.colour;
  int clicks = 0;
  send.button.clicked.Add([&] { ++clicks; });

  send.button.SetState(PopupButton::State::Disable);
  Step("tap the disabled button", [&] { finger.Tap(send.button); });
  EXPECT_EQ(clicks, 0);
  EXPECT_EQ(send.background.picture, "btn-disabled");
  EXPECT_NE(send.caption.colour, normalColour);
  send.button.SetState(PopupButton::State::Normal);
  finger.TapWithoutWaiting(send.button.object);
  EXPECT_EQ(clicks, 0) << "a tap that began while the button was disabled was counted";
  Step("tap the enabled button", [&] { finger.Tap(send.button); });
  EXPECT_EQ(clicks, 1);
  stage.Advance(0.4s);  // the second of two quick taps would be ignored
  send.button.Enable(false);
  send.button.Enable(true);
  finger.TapWithoutWaiting(send.button.object);
  EXPECT_EQ(clicks, 2) << "a button that was disabled for less than a frame ignored a tap";
  EXPECT_EQ(send.background.picture, "btn-primary");
  EXPECT_EQ(send.caption.colour, normalColour);
}

TEST_SCENE(AButtonKeepsItsPictureInStatesWithoutOne) {
  const ButtonParts stake(Show(R"(
    <Sprite.PopupButton picture="choice" selectPicture="choice-on" selectColour="f7ecd6">
      <Label name="caption" colour="d2bb9c" text="5,000"/>
    </Sprite.PopupButton>)"));
  int clicks = 0;
  stake.button.SetState(PopupButton::State::Disable);
  stage.Advance(0.3s);
  EXPECT_EQ(stake.background.picture, "choice")
      << "a button without a picture for the disabled state changed its picture";
  stake.button.clicked.Add([&] { ++clicks; });
  stake.button.SetState(PopupButton::State::Select);
  EXPECT_EQ(stake.background.picture, "choice-on");
  finger.TapWithoutWaiting(stake.button.object);
  EXPECT_EQ(clicks, 0) << "a tap that began while the button was disabled was counted";
  stage.Advance(0.2s);
}

}  // namespace
}  // namespace plazio
