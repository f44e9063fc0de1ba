#include "engine/screen/fonts.h"

#include <gtest/gtest.h>

namespace engine {

TEST(Fonts, AnInvalidStyleIsReportedWithItsLine) {
  // An atlas needs a renderer, and a renderer without a window needs a surface.
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 8, 8, 32, SDL_PIXELFORMAT_RGBA32);
  SDL_Renderer* renderer = SDL_CreateSoftwareRenderer(surface);
  {
    constexpr int pageSide = 64;
    TextureAtlas atlas(renderer, pageSide);
    Fonts fonts(atlas);
    fonts.AddStyles("# remark\n\nhead a.ttf 26 f7ecd6\nbody a.ttf 24 f7ecd6 1.4");
    EXPECT_FLOAT_EQ(fonts.GetStyleOrDefault("head").lineHeight, TextStyle().lineHeight);  // the default
    EXPECT_FLOAT_EQ(fonts.GetStyleOrDefault("body").lineHeight, 1.4f);
    const std::string noColour = "head a.ttf 26", invalidColour = "head a.ttf 26 #f7ecd6";
    const std::string invalidLineHeight = "head a.ttf 26 f7ecd6 high";
    for (const std::string& line : {noColour, invalidColour, invalidLineHeight}) {
      try {
        fonts.AddStyles("# remark\n" + line);
        ADD_FAILURE() << "an invalid style was accepted: " << line;
      } catch (const std::runtime_error& error) {
        EXPECT_TRUE(std::string(error.what()).starts_with("fonts.txt:2: ")) << error.what();
      }
    }
  }
  SDL_DestroyRenderer(renderer);
  SDL_FreeSurface(surface);
}

}  // namespace engine
