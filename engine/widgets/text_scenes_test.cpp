// Labels and text inputs in the style of the app. These tests also serve as previews.
#include <SDL_keycode.h>

#include "engine/run/testing.h"
#include "engine/widgets/text_input.h"

namespace engine {

TEST_SCENE(LabelsWrapAndShrinkToFit) {
  Show(R"(
    <Object>
      <Label at="-620 290" pivot="0 0.5" font="display" text="Ẩn Ỗi Ữa Ế Ằng Tài Xỉu"/>
      <Label at="-620 210" pivot="0 0.5" font="title" text="Ẩn Ỗi Ữa Ế Ằng ậ ợ ệ ỹ ặ ẵ Ẵ Ư ₫ gjpq ĐẸP QUÁ 1,284K"/>
      <Label at="-620 165" pivot="0 0.5" font="head" text="Ẩn Ỗi Ữa Ế Ằng ậ ợ ệ ỹ ặ ẵ Ẵ Ư ₫ gjpq ĐẸP QUÁ 1,284K"/>
      <Label at="-620 125" pivot="0 0.5" font="num" text="Ẩn Ỗi Ữa Ế Ằng ậ ợ ệ ỹ ặ ẵ Ẵ Ư ₫ gjpq ĐẸP QUÁ 1,284K"/>
      <Label at="-620 85" pivot="0 0.5" font="label" text="Ẩn Ỗi Ữa Ế Ằng ậ ợ ệ ỹ ặ ẵ Ẵ Ư ₫ gjpq ĐẸP QUÁ 1,284K"/>
      <Label at="-620 45" pivot="0 0.5" font="body" text="Ẩn Ỗi Ữa Ế Ằng ậ ợ ệ ỹ ặ ẵ Ẵ Ư ₫ gjpq ĐẸP QUÁ 1,284K"/>
      <Label at="-620 5" pivot="0 0.5" font="small" text="Ẩn Ỗi Ữa Ế Ằng ậ ợ ệ ỹ ặ ẵ Ẵ Ư ₫ gjpq ĐẸP QUÁ 1,284K"/>

      <Sprite at="-470 -170" picture="panel" size="300 200"/>
      <Label name="wrapped" at="-470 -170" font="body" size="260 140" fit="Wrap"
             text="Bạn vẫn còn chỗ ở một phòng khác. Hãy chờ một chút rồi vào lại nhé."/>
      <Sprite at="-150 -170" picture="panel" size="300 200"/>
      <Label name="tooLong" at="-150 -170" font="body" size="260 100" fit="Wrap"
             text="Bạn vẫn còn chỗ ở một phòng khác. Hãy chờ một chút rồi vào lại nhé, hoặc thử vào một phòng khác ở sảnh."/>
      <Sprite at="140 -110" picture="btn-primary" size="240 72"/>
      <Label at="140 -107" font="head" colour="2b1512" size="200 0" text="Đồng ý"/>
      <Sprite at="140 -200" picture="btn-secondary" size="240 72"/>
      <Label name="shrunk" at="140 -197" font="head" size="200 0" text="Sắp xếp lại bài nhé"/>

      <Label at="300 -60" pivot="0 0.5" font="title" colour="ffe08a" lowerColour="e07a20" text="Thắng trắng! Ẩ Ỗ"/>
      <Label at="300 -110" pivot="0 0.5" font="head" outline="3" edgeColour="a62d1f" text="Rìa dày Ẩ Ỗ Ữ ậ ợ"/>
      <Label at="300 -155" pivot="0 0.5" font="head" outline="0.7" edgeColour="ffffff" colour="a62d1f" text="Rìa mỏng Ẩ Ỗ Ữ"/>
      <Label at="300 -200" pivot="0 0.5" font="head" shadow="2 -2" text="Bóng đổ [ffd060]vàng[-] [Minh]"/>
      <Label at="300 -245" pivot="0 0.5" font="body" markup="Tags" text="&lt;#ff8000&gt;&lt;b&gt;Thu Hà&lt;/b&gt;&lt;/color&gt; : đánh đi"/>
    </Object>)");
  screen.DrawToBackBufferIfChanged();
  auto measure = [&](const char* name) { return stage.Find(name).Get<Label>()->MeasureText(); };
  const float bodyLineHeight = 24 * 1.4f, headLineHeight = 26 * 1.35f;  // as in fonts.txt
  EXPECT_FLOAT_EQ(measure("wrapped").y, 3 * bodyLineHeight);
  EXPECT_FLOAT_EQ(measure("tooLong").y, 3 * bodyLineHeight * 0.8f);  // shrunk as far as possible
  EXPECT_FLOAT_EQ(measure("shrunk").y, headLineHeight * 0.9f);       // shrunk by one step to fit its width
  EXPECT_EQ(screen.painter.atlas.PageCount(), 1u) << "the texts and pictures need more than one texture";
  EXPECT_FALSE(screen.DrawToBackBufferIfChanged());  // nothing changes by itself
}

TEST_SCENE(TheFocusedTextInputIsHighlighted) {
  Show(R"(
    <Sprite picture="panel" size="920 420">
      <Sprite.TextInput name="name" at="-210 120" picture="input" focusPicture="input-focus" size="376 68" maxLetters="12">
        <Label name="hint" colour="8c7264" text="Tên hiển thị"/>
      </Sprite.TextInput>
      <Sprite.TextInput name="password" at="210 120" picture="input" focusPicture="input-focus" size="376 68" hidden="true">
        <Label name="hint" colour="8c7264" text="Mật khẩu"/>
      </Sprite.TextInput>
      <Sprite.TextInput name="message" at="0 20" picture="input" focusPicture="input-focus" size="796 68"
                        value="Tối nào cũng có mặt ở phòng 128"/>
      <Sprite.TextInput name="amount" at="-210 -80" picture="input" focusPicture="input-focus" size="376 68"
                        digitsOnly="true"/>
    </Sprite>)");
  TextInput& name = *stage.Find("name").Get<TextInput>();
  TextInput& password = *stage.Find("password").Get<TextInput>();
  finger.Tap(name);
  Step("type a name", [&] {
    name.InsertTypedText("Minh ");
    name.SetComposition("Châu");
  });
  EXPECT_EQ(name.value, "Minh Châu");
  Step("go on to the password", [&] { name.HandleKeyPress(SDLK_TAB, 0); });
  Step("type a password", [&] { password.InsertTypedText("bí mật"); });
  EXPECT_EQ(name.object.Get<Sprite>()->picture, "input");
  EXPECT_EQ(password.object.Get<Sprite>()->picture, "input-focus");
}

}  // namespace engine
