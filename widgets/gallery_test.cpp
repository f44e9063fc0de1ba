// Shows all widgets from which screens are built. To look at them: ./dev scene AllWidgetsReactToTouches
#include "core/popup_button.h"
#include "core/testing.h"
#include "engine/widgets/dice_view.h"
#include "engine/widgets/text_input.h"
#include "widgets/radio_group.h"

namespace plazio {
namespace {

TEST_SCENE(AllWidgetsReactToTouches) {
  Object& shown = Show(R"(
    <Object>
      <Sprite picture="plain" size="1280 720" colour="1a0d0b"/>
      <Object name="buttons" at="-440 0">
        <PopupBack size="360 660"/>
        <PopupHead at="0 280" title.text="Plazio"/>
        <ButtonPrimary name="ok" at="0 180" caption.text="@Ui_Play"/>
        <ButtonSecondary name="sort" at="0 96" caption.text="@Tienlen_UserButton_Sort"/>
        <ButtonDanger name="danger" at="0 12" caption.text="@Ui_LogOut"/>
        <ButtonPrimary name="disabled" at="0 -72" caption.text="@Ui_Join"/>
        <IconButton name="friends" at="-100 -160" icon.picture="i-friends"/>
        <IconButton name="mail" at="0 -160" icon.picture="i-mail"/>
        <IconButton name="shop" at="100 -160" icon.picture="i-shop"/>
        <Rows.RidioButtonController name="stakes" at="0 -250" flow="Right" spacing="10" selectIndex="1">
          <Choice size="92 72" buttonText.text="100"/> <Choice size="92 72" buttonText.text="500"/> <Choice size="92 72" buttonText.text="1K"/>
        </Rows.RidioButtonController>
      </Object>
      <Object name="inputs" at="0 0">
        <Sprite.TextInput name="name" at="0 280" picture="input" focusPicture="input-focus" size="420 72" maxLetters="12"> <Label name="hint" colour="8c7264" text="@Ui_NameHint"/> </Sprite.TextInput>
        <Sprite.TextInput name="password" at="0 190" picture="input" focusPicture="input-focus" size="420 72" hidden="true" value="bí mật"/>
        <Sprite.Toggle name="music" at="-150 100" picture="toggle" onPicture="toggle-on" area="0 72"/>
        <Sprite.Slider name="volume" at="60 100" picture="slider-track" size="260 12" area="0 72" value="0.4"> <Sprite name="fill" picture="slider-fill" size="0 12"/> <Sprite name="knob" picture="slider-knob"/> </Sprite.Slider>
        <Sprite.Gauge at="0 40" picture="bar-track" size="420 16" value="0.7"> <Sprite name="fill" picture="bar-gold" size="0 12"/> </Sprite.Gauge>
        <Panel.Scroll name="list" at="0 -110" size="420 230" clip="true">
          <Rows name="content" spacing="6">
            <Sprite picture="row" size="420 72"> <Sprite at="-170 0" picture="coin"/> <Label at="-130 0" pivot="0 0.5" font="num" text="1,284,000"/> </Sprite>
            <Sprite picture="row-alt" size="420 72"> <Sprite at="-170 0" picture="avatar-woman" size="52 52"/> <Label at="-130 0" pivot="0 0.5" text="Nguyễn Thị Hồng Hạnh"/> </Sprite>
            <Sprite picture="row-me" size="420 72"> <Label at="-190 0" pivot="0 0.5" font="body" text="[f7dfa8]Tiến lên[-] · Phòng 128"/> </Sprite>
            <Sprite picture="row" size="420 72"/>
          </Rows>
        </Panel.Scroll>
        <Label at="0 -270" font="title" text="Tiếng Việt có dấu"/>
        <Label at="0 -315" font="small" text="ắ ằ ẳ ẵ ặ · ấ ầ ẩ ẫ ậ · ế ề ể ễ ệ"/>
      </Object>
      <Object name="pictures" at="440 0">
        <Sprite at="-110 250" picture="avatar-man"/> <Sprite at="30 250" picture="avatar-woman"/> <Sprite at="130 250" picture="avatar-unknown" scale="0.5"/>
        <Sprite at="-110 130" picture="grade-3"/> <Sprite at="-50 130" picture="vip-2"/> <Sprite at="20 130" picture="badge"/> <Sprite at="90 130" picture="tag"/>
        <Particles name="dust" at="0 20" size="300 10" picture="star-14" rate="30" height="8 18" speed="40 90" direction="60 120" life="1 2"/>
        <DiceView name="dice" at="0 -160"> <Cube place="-1.6 0.5 0"/> <Cube place="0 0.5 0.4" faces="3 4 1 6 2 5"/> <Cube place="1.6 0.5 -0.3" faces="6 1 5 2 3 4"/> </DiceView>
        <Sprite.Animator at="0 -290" picture="busy-sun" clip="BusySun" playing="true"/>
      </Object>
    </Object>)");
  LocalizingStringManager::LocalizeGameObject(shown);
  shown.FindDescendant("disabled")->Get<PopupButton>()->SetState(PopupButton::State::Disable);
  stage.RunFor(1.5s);  // the particles appear

  Object& music = *shown.FindDescendant("music");
  finger.Tap(music);
  EXPECT_TRUE(music.Get<Toggle>()->on);
  Slider& volume = *shown.FindDescendant("volume")->Get<Slider>();
  finger.Drag({TestFinger::CentreOf(volume.object), TestFinger::CentreOf(volume.object) + Vec2{400, 0}}, 0.2s);
  EXPECT_EQ(volume.value, 1);
  auto& stakes = *shown.FindDescendant("stakes")->Get<RidioButtonController>();
  finger.Tap(*stakes.object.Children()[2]);
  EXPECT_EQ(stakes.GetSelectIndex(), 2);
  finger.Flick({0, -150}, {0, -50}, 0.1s);
  EXPECT_GT(shown.FindDescendant("list")->Get<Scroll>()->Position(), 0);
  finger.Tap(*shown.FindDescendant("name"));
  TextInput::FocusedField()->InsertTypedText("Hồng Hạnh");
  EXPECT_EQ(shown.FindDescendant("name")->Get<TextInput>()->value, "Hồng Hạnh");
  int clicks = 0;
  for (const char* name : {"ok", "disabled"}) {
    shown.FindDescendant(name)->Get<Button>()->clicked.Add([&] { ++clicks; });
    finger.Tap(*shown.FindDescendant(name));
  }
  EXPECT_EQ(clicks, 1);
}

}  // namespace
}  // namespace plazio
