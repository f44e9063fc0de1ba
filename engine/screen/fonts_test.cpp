#include "engine/screen/fonts.h"

#include <gtest/gtest.h>

namespace engine {

TEST(Fonts, AnInvalidStyleIsReportedWithItsLine) {
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 8, 8, 32, SDL_PIXELFORMAT_RGBA32);
  SDL_Renderer* renderer = SDL_CreateSoftwareRenderer(surface);
  {
    TextureAtlas pages(renderer, 64);
    Fonts fonts(pages);
    fonts.AddStyles("# remark\n\nhead a.ttf 26 f7ecd6\nbody a.ttf 24 f7ecd6 1.4");
    EXPECT_FLOAT_EQ(fonts.GetStyleOrDefault("head").lineHeight, 1.35f);
    EXPECT_FLOAT_EQ(fonts.GetStyleOrDefault("body").lineHeight, 1.4f);
    for (std::string line : {"head a.ttf 26", "head a.ttf 26 #f7ecd6", "head a.ttf 26 f7ecd6 high"}) {
      try {
        fonts.AddStyles("# remark\n" + line);
        ADD_FAILURE() << line;
      } catch (const std::runtime_error& error) {
        EXPECT_TRUE(std::string(error.what()).starts_with("fonts.txt:2: ")) << error.what();
      }
    }
  }
  SDL_DestroyRenderer(renderer);
  SDL_FreeSurface(surface);
}

}  // namespace engine
