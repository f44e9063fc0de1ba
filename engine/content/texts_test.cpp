#include "engine/content/texts.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace engine {

TEST(Texts, AreReadFromATableInTwoLanguages) {
  Texts texts;
  texts.AddMissingTexts(
      "# key\tvi\ten\tnotes\n"
      "@Ui_Ok\tĐồng ý\tOK\tbutton\n"
      "@Wait\tChờ chút.\\nVào lại nhé.\tWait.\\nTry again.\n"
      "@Ui_Ok\tsecond\tsecond");  // ignored, because the key exists already
  EXPECT_EQ(*texts.Find("@Ui_Ok", Language::Vietnamese), "Đồng ý");
  EXPECT_EQ(*texts.Find("@Wait", Language::English), "Wait.\nTry again.");
  EXPECT_EQ(texts.Find("@None", Language::English), nullptr);
  EXPECT_EQ(texts.textsByKey.size(), 2u);
}

TEST(Texts, APlaceholderStaysIfItHasNoValueOrIsInsideAValue) {
  EXPECT_EQ(Format("{1}, {0}", "a", 7), "7, a");
  EXPECT_EQ(Format("{0} {1} {x} {", "a"), "a {1} {x} {");
  EXPECT_EQ(Format("{0} {1}", "{1}", 7), "{1} 7");
  EXPECT_EQ(Format("{{0}} {0 {0x", std::string("a")), "{a} {0 {0x");  // "{0" without "}" is no placeholder
  EXPECT_EQ(Format("{a}{b}{a}{a", {{"a", "{b}"}, {"b", ""}}), "{b}{b}{a");
}

TEST(Texts, CombiningMarksAreJoinedWithTheirCharacter) {
  EXPECT_EQ(NormalizeUnicode("a\u0306\u0301 Y\u0300 o\u031b\u0323"), "ắ Ỳ ợ");
  EXPECT_EQ(NormalizeUnicode("a\u0323\u0302"), "ậ");  // some keyboards send the lower mark first
  EXPECT_EQ(NormalizeUnicode("Ẩn Ỗi"), "Ẩn Ỗi");      // already joined
}

TEST(Texts, ACharacterIncludesItsCombiningMarks) {
  EXPECT_EQ(SplitCharacters("Ỗo\u0302\u0303 👨‍👩‍👧").size(), 4u);  // two letters, a space and a family
  EXPECT_EQ(SplitCharacters("ếch")[0], "ế");
}

TEST(Texts, VietnameseCapitalsHaveALowerCase) { EXPECT_EQ(LowerCase("ĐẸP QUÁ, Ỗ!"), "đẹp quá, ỗ!"); }

TEST(Texts, NamesAreSortedAsInAVietnameseDictionary) {
  std::vector<std::string> names{"Đào", "dung", "Ân", "Ăn", "an", "Ánh", "Bé", "Áo"};
  std::ranges::sort(names, [](auto& a, auto& b) { return CompareInVietnameseOrder(a, b) < 0; });
  EXPECT_EQ(names, (std::vector<std::string>{"an", "Ánh", "Áo", "Ăn", "Ân", "Bé", "dung", "Đào"}));
}

}  // namespace engine
