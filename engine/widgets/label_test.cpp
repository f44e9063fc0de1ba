#include "engine/widgets/label.h"

#include "engine/content/texts.h"
#include "engine/run/testing.h"

namespace engine {

struct LabelTest : SceneTest {
  LabelTest() { screen.fonts.AddStyles("label Lato-Bold.ttf 20 ff8040\nnum Lato-Black.ttf 20 40ff80 1.5\n"); }
  Label& Add(std::string text) {
    Label& label = NewObject(stage.SceneRoot()).Add<Label>();
    label.text = std::move(text);
    return label;
  }
  Colour ColourInTheMiddle() { return screen.TakeScreenshot().At(640, 360); }
};

TEST_F(LabelTest, StyleGivesTheColourUntilTheLabelHasOne) {
  Label& label = Add("I");
  label.fontSize = 200;
  EXPECT_EQ(ColourInTheMiddle(), (Colour{0xff, 0x80, 0x40}));
  label.font = "num";
  EXPECT_EQ(ColourInTheMiddle(), (Colour{0x40, 0xff, 0x80}));
  label.text = "[0000ff]I";
  EXPECT_EQ(ColourInTheMiddle(), (Colour{0, 0, 0xff}));

  Colour before = label.colour, half{128, 128, 128};  // as a disabled button darkens its label
  label.colour = before * half;
  EXPECT_EQ(ColourInTheMiddle(), (Colour{0, 0, 0x80}));
  label.text = "I";
  EXPECT_EQ(ColourInTheMiddle(), (Colour{0x20, 0x80, 0x40}));
  label.colour = before;
  EXPECT_EQ(ColourInTheMiddle(), (Colour{0x40, 0xff, 0x80}));

  label.colour = {255, 255, 255};
  EXPECT_EQ(ColourInTheMiddle(), (Colour{}));
  label.text = "[0000ff]I";
  label.colour = {0, 0, 0};
  EXPECT_EQ(ColourInTheMiddle(), (Colour{0, 0, 0xff}));
}

TEST_F(LabelTest, CharactersThatNoFontHasShareOneGlyph) {
  Label& label = Add("中");
  screen.DrawIfChanged();
  const auto changes = screen.painter.atlas.WriteCount();
  label.text = "国人民日本語 𐀀𐀁";
  screen.DrawIfChanged();
  EXPECT_EQ(screen.painter.atlas.WriteCount(), changes);
  EXPECT_GT(label.MeasureText().x, 50);
}

TEST_F(LabelTest, TintBeginsAtTheStylesColour) {
  Label& label = Add("I");
  label.fontSize = 200;
  label.TintTo({0, 0, 0}, 1s);
  stage.Advance(0.1s);
  Colour early = ColourInTheMiddle();
  EXPECT_GT(early.r, 0xe0);
  EXPECT_LT(early.b, 0x48);
  stage.Advance(1s);
  EXPECT_EQ(ColourInTheMiddle(), (Colour{0, 0, 0}));
}

TEST_F(LabelTest, LongTextShrinksAndThenEndsInDots) {
  Label& label = Add("Nguyễn Thị Hoàng Phương");
  Vec2 natural = label.MeasureText();
  EXPECT_FLOAT_EQ(natural.y, 27);
  auto fitted = [&](float width) {
    label.size.x = width;
    screen.DrawIfChanged();
    return std::pair(label.MeasureText(), screen.painter.QuadCount());
  };
  auto [whole, characters] = fitted(natural.x + 1);
  EXPECT_EQ(whole, natural);
  auto [shrunk, sameQuads] = fitted(natural.x * 0.85f);
  EXPECT_FLOAT_EQ(shrunk.y, natural.y * 0.8f);
  EXPECT_EQ(sameQuads, characters);
  auto [cut, fewer] = fitted(natural.x * 0.5f);
  EXPECT_FLOAT_EQ(cut.y, natural.y * 0.8f);
  EXPECT_LE(cut.x, natural.x * 0.5f);
  EXPECT_GT(cut.x, natural.x * 0.4f);
  EXPECT_LT(fewer, characters);
  label.fit = TextFit::Free;
  EXPECT_EQ(fitted(natural.x * 0.5f), std::pair(natural, characters));

  label.fit = TextFit::Shrink;
  label.text = "9,000,000K";
  auto [amount, digits] = fitted(0);
  EXPECT_EQ(fitted(amount.x * 0.55f).second, digits) << "digits were cut off, which makes it another amount";
}

TEST_F(LabelTest, OnlyWordsLongerThanALineAreBroken) {
  Label& label = Add("một hai ba bốn năm sáu bảy tám");
  float line = label.MeasureText().y, width = label.MeasureText().x;
  label.fit = TextFit::Wrap;
  label.size.x = width * 0.55f;
  EXPECT_FLOAT_EQ(label.MeasureText().y, line * 2);
  label.text = "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa";
  EXPECT_GT(label.MeasureText().y, line * 2);
  EXPECT_LE(label.MeasureText().x, label.size.x);
  label.maxLines = 2;
  EXPECT_FLOAT_EQ(label.MeasureText().y, line * 2 * 0.8f);
  label.text = "a\nb\n";
  EXPECT_FLOAT_EQ(label.MeasureText().y, line * 2 * 0.8f);
  label.maxLines = 0;
  EXPECT_FLOAT_EQ(label.MeasureText().y, line * 3);
}

TEST_F(LabelTest, GlyphsAreDrawnAgainAfterTheAtlasWasCleared) {
  Label& label = Add("Ẩ");
  screen.DrawIfChanged();
  screen.painter.atlas.Clear();
  screen.DrawIfChanged();
  EXPECT_EQ(screen.painter.QuadCount(), 1u);
  label.font = "unknown";
  ExpectError("no text style \"unknown\"");
  for (int frame = 0; frame < 2; ++frame) screen.DrawIfChanged();
  EXPECT_EQ(screen.painter.QuadCount(), 1u);
}

TEST_F(LabelTest, EmojiInATextAreDrawnAsPictures) {
  if (!screen.emoji.Find(0x1f600)) GTEST_SKIP() << "this system has no emoji";
  Label& label = Add("a");
  const float character = label.MeasureText().x;
  label.text = "a\U0001f600";
  const float both = label.MeasureText().x;
  EXPECT_GT(both, character + 10);
  label.text = "a\U0001f600\ufe0f\U0001f3fd";
  EXPECT_EQ(label.MeasureText().x, both) << "a modifier that only colours the emoji takes space";
}

TEST_F(LabelTest, FontsHaveEveryCharacterOfTheTexts) {
  std::map<uint32_t, std::string> characters;  // each with the first text that needs it
  for (auto& [key, translations] : texts.textsByKey) {
    for (auto& text : translations) {
      for (MarkupReader reader(text, Markup::Off); reader.ReadCharacterOrPicture();)
        characters.emplace(reader.code, key);
    }
  }
  EXPECT_GT(characters.size(), 130u);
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
