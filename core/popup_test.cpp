#include "core/popup_util.h"

#include <SDL_keycode.h>

#include "core/testing.h"

namespace plazio {
namespace {

constexpr auto behind = R"(<Sprite picture="painting"> <EscapeSignalSender/> </Sprite>)";

TEST_SCENE(APopupClosesBeforeItsCallbackRuns) {
  Show(behind);
  std::string told;
  auto tell = [&](const char* what) {
    return [&told, what] { told = what + std::string(PopupUtil::FindPopup<PopupMessage>() ? " while it shows" : ""); };
  };
  auto say = [&] { return PopupUtil::ShowMessagePopup("Thông báo", "Phòng đã đầy.", tell("ok")); };
  auto ask = [&] {
    return PopupUtil::ShowMessagePopup("Thông báo", "Bạn có chắc muốn rời sảnh\nvà thoát trò chơi không?", "Thoát",
                                       "Ở lại", tell("ok"), tell("cancel"));
  };
  auto pressBack = [&] {
    input.KeyDown(SDLK_ESCAPE);
    stage.Step();
    input.KeyUp(SDLK_ESCAPE);
    stage.Advance(0.2s);
  };
  Step("OK", [&] { finger.Tap(*ask()->object.FindDescendant("btnOK")); });
  EXPECT_EQ(told, "ok");
  Step("Cancel", [&] { finger.Tap(*ask()->object.FindDescendant("btnCancle")); });
  EXPECT_EQ(told, "cancel");

  Object& ok = *say()->object.FindDescendant("btnOK");
  EXPECT_EQ(ok.FindDescendant("caption")->Get<Label>()->text, "Đồng ý") << "the button lost its own caption";
  EXPECT_EQ(ok.WorldPosition().x, 0);
  Step("the back key, where there is only OK", pressBack);
  EXPECT_EQ(told, "ok");
  told.clear();
  ask();
  Step("the back key, where there is a choice", pressBack);
  EXPECT_EQ(told, "") << "the back key chose one of two options";
  EXPECT_TRUE(PopupUtil::FindPopup<PopupMessage>());
  PopupUtil::FindPopup<PopupMessage>()->Hide();
  PopupUtil::ShowMessagePopup("Thông báo", "Thoát trò chơi?", tell("ok"), nullptr);
  Step("the back key, where one answer does nothing", pressBack);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupMessage>());
  EXPECT_EQ(told, "");
  ask();
  stage.Advance(0.2s);
}

TEST_SCENE(ALongMessageGetsALargerBox) {
  Show(behind);
  auto* popup = PopupUtil::ShowMessagePopup("", "", nullptr);
  auto show = [&](int sentences) {
    std::string text;
    while (sentences-- > 0) text += "Máy chủ bảo trì từ 02:00 đến 05:00, bạn quay lại sau nhé. ";
    popup->SetData("Thông báo", text, PopupMessage::ButtonType::ONE, "", "", nullptr, nullptr);
    stage.Step();
    return popup->object.FindDescendant("back")->Get<Sprite>()->size.y;
  };
  float usual = show(1);
  EXPECT_LT(show(30), 640) << "the box is higher than the screen";
  EXPECT_EQ(show(1), usual);
  EXPECT_GT(show(5), usual + 60);
  stage.Advance(0.2s);
}

TEST_SCENE(APopupWithoutATemplateIsNotShown) {
  ExpectError("Can't Find popup popup/name : PopupMessage/PopupNowhere");
  EXPECT_FALSE(PopupUtil::ShowPopup<PopupMessage>("PopupNowhere"));
  ExpectError("Can't Find popup popup/name : PopupMessage/ButtonPrimary");
  EXPECT_FALSE(PopupUtil::ShowPopup<PopupMessage>("ButtonPrimary"));
}

TEST_SCENE(AButtonShowsItsState) {
  Object& shown = Show(R"(
    <Object>
      <ButtonPrimary name="send" at="-200 0" caption.text="Gửi"/>
      <Sprite.PopupButton name="stake" at="200 0" picture="choice" selectPicture="choice-on" selectColour="f7ecd6">
        <Label name="caption" colour="d2bb9c" text="5,000"/>
      </Sprite.PopupButton>
    </Object>)");
  struct Seen {
    PopupButton& button;
    Sprite& face;
    Label& caption;
  };
  auto see = [&](const char* name) {
    Object& object = *shown.FindDescendant(name);
    return Seen{*object.Get<PopupButton>(), *object.Get<Sprite>(), *object.GetInChildren<Label>()};
  };
  Seen send = see("send"), stake = see("stake");
  const Colour own = send.caption.colour;
  int clicks = 0;
  send.button.clicked.Add([&] { ++clicks; });

  send.button.SetState(PopupButton::State::Disable);
  Step("tap what is disabled", [&] { finger.Tap(send.button); });
  EXPECT_EQ(clicks, 0);
  EXPECT_EQ(send.face.picture, "btn-disabled");
  EXPECT_NE(send.caption.colour, own);
  send.button.SetState(PopupButton::State::Normal);
  finger.TapWithoutWaiting(send.button.object);
  EXPECT_EQ(clicks, 0) << "a tap that began while the button was disabled was counted";
  Step("tap it", [&] { finger.Tap(send.button); });
  EXPECT_EQ(clicks, 1);
  stage.Advance(0.4s);
  send.button.Enable(false);
  send.button.Enable(true);
  finger.TapWithoutWaiting(send.button.object);
  EXPECT_EQ(clicks, 2) << "a button that was disabled for less than a frame ignored a tap";
  EXPECT_EQ(send.face.picture, "btn-primary");
  EXPECT_EQ(send.caption.colour, own);

  stake.button.SetState(PopupButton::State::Disable);
  stage.Advance(0.3s);
  EXPECT_EQ(stake.face.picture, "choice") << "a button without a picture for the disabled state changed its picture";
  stake.button.clicked.Add([&] { ++clicks; });
  stake.button.SetState(PopupButton::State::Select);
  EXPECT_EQ(stake.face.picture, "choice-on");
  finger.TapWithoutWaiting(stake.button.object);
  EXPECT_EQ(clicks, 2) << "a tap that began while the button was disabled was counted";
  stage.Advance(0.2s);
}

}  // namespace
}  // namespace plazio
