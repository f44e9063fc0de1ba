#include "engine/widgets/markup.h"

#include <gtest/gtest.h>

namespace engine {

// Returns the drawn characters, with "(ff0000ff)" where the colour changes, "()" where the label's own colour returns,
// "*" before bold characters, and "{w1}" for a picture.
std::string DrawnTextWithStyles(std::string_view text, Markup markup) {
  std::string seen;
  Colour last{.multipliesStyleColour = true};
  for (MarkupReader reader(text, markup); reader.ReadCharacterOrPicture();) {
    if (reader.colour != last) {
      char name[16];
      std::snprintf(name, sizeof name, "(%02x%02x%02x%02x)", reader.colour.r, reader.colour.g, reader.colour.b,
                    reader.colour.a);
      seen += reader.colour.multipliesStyleColour ? "()" : name;
      last = reader.colour;
    }
    if (reader.bold) seen += '*';
    seen += reader.code ? std::string(1, static_cast<char>(reader.code)) : "{" + std::string(reader.picture) + "}";
  }
  return seen;
}

TEST(Markup, BracketsSetColoursExceptInPlayerText) {
  const std::pair<std::string, std::string> cases[] = {
      {"a[ff0000]b[-]c", "a(ff0000ff)b()c"},
      {"[68FF0080]a", "(68ff0080)a"},
      {"[ff0000]a[00ff00]b[-]c[-]d[-]e", "(ff0000ff)a(00ff00ff)b(ff0000ff)c()de"},
      {"[Minh] [5] [ff00] [-", "[Minh] [5] [ff00] [-"},
      {"<b>a</b>", "<b>a</b>"},
      {"[ff0000]" + PlayerText("[-][00ff00]x").EscapedForMarkup() + "[-]y", "(ff0000ff)[-][00ff00]x()y"},
      {"[" + PlayerText("ff0000").EscapedForMarkup() + "] hi", "[ff0000] hi"},
      {PlayerText("[").EscapedForMarkup() + "ff0000]", "[ff0000]"}};
  for (auto& [text, expected] : cases) EXPECT_EQ(DrawnTextWithStyles(text, Markup::Brackets), expected) << text;
  EXPECT_EQ(DrawnTextWithStyles("[ff0000]a[-]", Markup::Off), "[ff0000]a[-]") << "markup was read although it is off";
}

TEST(Markup, TagsSetColoursBoldAndPictures) {
  const std::pair<std::string, std::string> cases[] = {{"<#FF8000><b>Ha</b></color> : hi", "(ff8000ff)*H*a() : hi"},
                                                       {"<color=#ffcc00>a</color>b", "(ffcc00ff)a()b"},
                                                       {"<sprite name=w1><sprite name=w+>K", "{w1}{w+}K"},
                                                       {"3 < 4 <i>a</i> [ff0000]", "3 < 4 <i>a</i> [ff0000]"},
                                                       {PlayerText("<b>x").EscapedForMarkup() + "</b>", "<b>x"}};
  for (auto& [text, expected] : cases) EXPECT_EQ(DrawnTextWithStyles(text, Markup::Tags), expected) << text;
}

}  // namespace engine
