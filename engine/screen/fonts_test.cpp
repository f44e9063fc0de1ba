#include "engine/screen/fonts.h"

#include "engine/run/testing.h"

namespace engine {

TEST_SCENE(TheLineHeightOfATextStyleIsOptional) {
  screen.fonts.AddStyles("# remark\n\nhead a.ttf 26 f7ecd6\nbody a.ttf 24 f7ecd6 1.4");
  EXPECT_FLOAT_EQ(screen.fonts.GetStyleOrDefault("head").lineHeight, TextStyle().lineHeight);
  EXPECT_FLOAT_EQ(screen.fonts.GetStyleOrDefault("body").lineHeight, 1.4f);
}

TEST_SCENE(AnInvalidTextStyleIsReportedWithItsLine) {
  const std::string noColour = "head a.ttf 26", invalidColour = "head a.ttf 26 #f7ecd6";
  const std::string invalidLineHeight = "head a.ttf 26 f7ecd6 high";
  for (const std::string& line : {noColour, invalidColour, invalidLineHeight}) {
    try {
      screen.fonts.AddStyles("# remark\n" + line);
      ADD_FAILURE() << "an invalid style was accepted: " << line;
    } catch (const std::runtime_error& error) {
      EXPECT_TRUE(std::string(error.what()).starts_with("fonts.txt:2: ")) << error.what();
    }
  }
}

}  // namespace engine
