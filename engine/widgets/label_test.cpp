#include "engine/widgets/label.h"

#include "engine/content/texts.h"
#include "engine/run/difference.h"
#include "engine/run/testing.h"

namespace engine {

struct LabelTest : SceneTest {
  // Each line is a style: its name, font file, size and colour.
  LabelTest() { screen.fonts.AddStyles("label Lato-Bold.ttf 20 ff8040\nnum Lato-Black.ttf 20 40ff80\n"); }
  Label& Add(std::string text) {
    Label& label = NewObject(stage.SceneRoot()).Add<Label>();
    label.text = std::move(text);
    return label;
  }
  // The letter covers the centre of the screen.
  Label& AddLargeI() {
    Label& label = Add("I");
    label.fontSize = 200;
    return label;
  }
  Colour ColourAtScreenCentre() { return ColourAt({0, 0}); }
};

TEST_F(LabelTest, StyleGivesTheColourUntilTheLabelHasOne) {
  Label& label = AddLargeI();
  EXPECT_EQ(ColourAtScreenCentre(), (Colour{0xff, 0x80, 0x40}));
  label.font = "num";
  EXPECT_EQ(ColourAtScreenCentre(), (Colour{0x40, 0xff, 0x80}));
  label.colour = {255, 255, 255};
  EXPECT_EQ(ColourAtScreenCentre(), (Colour{255, 255, 255}));
}

TEST_F(LabelTest, MarkupReplacesTheColourOfTheLabel) {
  Label& label = AddLargeI();
  label.text = "[0000ff]I";
  EXPECT_EQ(ColourAtScreenCentre(), (Colour{0, 0, 0xff}));
  label.colour = {0, 0, 0};
  EXPECT_EQ(ColourAtScreenCentre(), (Colour{0, 0, 0xff}));
}

TEST_F(LabelTest, ADisabledButtonDarkensEachColourOfItsLabel) {
  Label& label = AddLargeI();
  const Colour unsetColour = label.colour, darkening{128, 128, 128};
  label.colour = unsetColour * darkening;  // as core/state_button.cpp does
  EXPECT_EQ(ColourAtScreenCentre(), (Colour{0x80, 0x40, 0x20}));
  label.text = "[0000ff]I";
  EXPECT_EQ(ColourAtScreenCentre(), (Colour{0, 0, 0x80}));
  label.text = "I";
  label.colour = unsetColour;
  EXPECT_EQ(ColourAtScreenCentre(), (Colour{0xff, 0x80, 0x40}));
}

TEST_F(LabelTest, CharactersThatNoFontHasShareOneGlyph) {
  Label& label = Add("中");
  screen.DrawToBackBufferIfChanged();
  const auto writesForOneCharacter = screen.painter.atlas.WriteCount();
  label.text = "国人民日本語 𐀀𐀁";
  screen.DrawToBackBufferIfChanged();
  EXPECT_EQ(screen.painter.atlas.WriteCount(), writesForOneCharacter);
  EXPECT_GT(label.MeasureText().x, 50) << "the unknown characters take no space";
}

TEST_F(LabelTest, TintBeginsAtTheStylesColour) {
  Label& label = AddLargeI();
  label.TintTo({0, 0, 0}, 1s);
  stage.RunFor(0.1s);
  const Colour early = ColourAtScreenCentre();  // still close to the style's ff8040
  EXPECT_GT(early.r, 0xe0);
  EXPECT_LT(early.b, 0x48);
  stage.RunFor(1s);
  EXPECT_EQ(ColourAtScreenCentre(), (Colour{0, 0, 0}));
}

struct LabelFitTest : LabelTest {
  struct DrawnText {
    Vec2 size;
    size_t characterCount;
  };
  DrawnText DrawInWidth(float width) {
    label.size.x = width;
    screen.DrawToBackBufferIfChanged();
    return {label.MeasureText(), screen.painter.QuadCount()};
  }
  Label& label = Add("Nguyễn Thị Hoàng Phương");
  const Vec2 naturalSize = label.MeasureText();
  const DrawnText whole = DrawInWidth(naturalSize.x + 1);
};

TEST_F(LabelFitTest, LongTextShrinksAndThenEndsInDots) {
  EXPECT_FLOAT_EQ(naturalSize.y, 20 * TextStyle().lineHeight);  // the style's font size is 20
  EXPECT_EQ(whole.size, naturalSize);
  const DrawnText shrunk = DrawInWidth(naturalSize.x * 0.85f);  // text shrinks in steps of 10 %, but not below 80 %
  EXPECT_FLOAT_EQ(shrunk.size.y, naturalSize.y * 0.8f);
  EXPECT_EQ(shrunk.characterCount, whole.characterCount);
  const DrawnText cut = DrawInWidth(naturalSize.x * 0.5f);
  EXPECT_FLOAT_EQ(cut.size.y, naturalSize.y * 0.8f);
  EXPECT_LE(cut.size.x, naturalSize.x * 0.5f);
  EXPECT_GT(cut.size.x, naturalSize.x * 0.4f) << "more was cut off than necessary";
  EXPECT_LT(cut.characterCount, whole.characterCount);
}

TEST_F(LabelFitTest, FreeTextExtendsBeyondTheWidth) {
  label.fit = TextFit::Free;
  const DrawnText drawn = DrawInWidth(naturalSize.x * 0.5f);
  EXPECT_EQ(drawn.size, naturalSize);
  EXPECT_EQ(drawn.characterCount, whole.characterCount);
}

TEST_F(LabelFitTest, NoDigitOfANumberIsCutOff) {
  label.text = "9,000,000K";
  const DrawnText number = DrawInWidth(0);  // no limit
  EXPECT_EQ(DrawInWidth(number.size.x * 0.55f).characterCount, number.characterCount);
}

TEST_F(LabelTest, TextAndVeryLongWordsAreBrokenIntoLines) {
  Label& label = Add("một hai ba bốn năm sáu bảy tám");
  const float lineHeight = label.MeasureText().y, naturalWidth = label.MeasureText().x;
  label.fit = TextFit::Wrap;
  label.size.x = naturalWidth * 0.55f;
  EXPECT_FLOAT_EQ(label.MeasureText().y, lineHeight * 2);
  label.text = "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa";
  EXPECT_GT(label.MeasureText().y, lineHeight * 2);
  EXPECT_LE(label.MeasureText().x, label.size.x);
}

TEST_F(LabelTest, TextWithTooManyLinesShrinks) {
  Label& label = Add("một hai ba bốn năm sáu bảy tám");
  const float lineHeight = label.MeasureText().y;
  label.fit = TextFit::Wrap;
  label.size.x = label.MeasureText().x * 0.3f;
  label.maxLines = 2;
  EXPECT_FLOAT_EQ(label.MeasureText().y, lineHeight * 2 * 0.8f);  // it shrinks, since it needs more lines
  label.text = "a\nb\n";                                          // three lines, the last one empty
  EXPECT_FLOAT_EQ(label.MeasureText().y, lineHeight * 2 * 0.8f);
  label.maxLines = 0;
  EXPECT_FLOAT_EQ(label.MeasureText().y, lineHeight * 3);
}

TEST_F(LabelTest, DotsInAnEmptyLineHaveTheColourOfTheLabel) {
  Label& label = Add("…");
  label.fontSize = 200;
  label.fit = TextFit::Cut;
  label.maxLines = 1;
  const Image dots = screen.TakeScreenshot();
  label.text = "\nb";  // the first line is empty, and the second one is replaced by dots
  EXPECT_EQ(ShareOfDifferentPixels(screen.TakeScreenshot(), dots), 0);
}

TEST_F(LabelTest, GlyphsAreWrittenToAClearedAtlasAgain) {
  Add("Ẩ");
  screen.DrawToBackBufferIfChanged();
  const auto writesBeforeClear = screen.painter.atlas.WriteCount();
  screen.painter.atlas.Clear();
  screen.DrawToBackBufferIfChanged();
  EXPECT_GT(screen.painter.atlas.WriteCount(), writesBeforeClear);
}

TEST_F(LabelTest, AnUnknownStyleIsReportedOnce) {
  Label& label = Add("I");
  label.font = "unknown";
  ExpectError("no text style \"unknown\"");  // once, not in each frame
  for (int frame = 0; frame < 2; ++frame) screen.DrawToBackBufferIfChanged();
  EXPECT_EQ(screen.painter.QuadCount(), 1u) << "the text is not drawn in the default style";
}

TEST_F(LabelTest, ModifiersOfAnEmojiTakeNoSpace) {
  if (!screen.emoji.Find(0x1f600)) GTEST_SKIP() << "this system has no emoji";
  Label& label = Add("a");
  const float widthOfLetter = label.MeasureText().x;
  label.text = "a\U0001f600";
  const float widthWithEmoji = label.MeasureText().x;
  EXPECT_GT(widthWithEmoji, widthOfLetter + 10);
  label.text = "a\U0001f600\ufe0f\U0001f3fd";  // the emoji has a variation selector and a skin tone
  EXPECT_EQ(label.MeasureText().x, widthWithEmoji) << "a modifier that only colours the emoji takes space";
}

TEST_F(LabelTest, FontsHaveEveryCharacterOfTheTexts) {
  std::map<uint32_t, std::string> characters;  // each with the first text that needs it
  for (auto& [key, translations] : texts.textsByKey) {
    for (auto& text : translations) {
      for (MarkupReader reader(text, Markup::Off); reader.ReadCharacterOrPicture();)
        characters.emplace(reader.code, key);
    }
  }
  EXPECT_GT(characters.size(), 130u) << "the Vietnamese texts were not loaded";
  for (auto& file : packages.FilePathsIn("core")) {
    if (!file.starts_with("fonts/")) continue;
    FontFile font(packages.ReadIfExists(file));
    for (auto& [character, key] : characters) {
      EXPECT_TRUE(character == '\n' || font.Has(character))
          << file << " lacks U+" << std::hex << character << " of " << key;
    }
  }
}

}  // namespace engine
