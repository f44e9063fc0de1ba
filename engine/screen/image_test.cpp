#include "engine/screen/image.h"

#include <SDL_image.h>
#include <gtest/gtest.h>

namespace engine {
namespace {

using namespace std::string_literals;

Image MakeColourfulImage(int width, int height) {  // Returns an image in which all pixels differ.
  Image image(width, height);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) image.At(x, y) = {uint8_t(x * 40), uint8_t(y * 40), 90, uint8_t(255 - x)};
  }
  return image;
}

std::string EncodeJpeg(const Image& image) {
  std::string bytes(100'000, 0);
  SDL_RWops* out = SDL_RWFromMem(bytes.data(), static_cast<int>(bytes.size()));
  IMG_SaveJPG_RW(image.Surface(), out, 0, 100);
  bytes.resize(SDL_RWtell(out));
  SDL_RWclose(out);
  return bytes;
}

TEST(Image, PngKeepsEveryPixel) {
  Image before = MakeColourfulImage(5, 3), after = Image::Decode(before.EncodePng());
  ASSERT_EQ(after.Width(), 5);
  ASSERT_EQ(after.Height(), 3);
  for (int i = 0; i < 15; ++i) EXPECT_EQ(after.At(i % 5, i / 5), before.At(i % 5, i / 5));
}

TEST(Image, PhotosAreRotatedAsTheirExifDataSays) {
  Image scene(32, 16);  // dark, with a light upper left corner
  SDL_FillRect(scene.Surface(), nullptr, 0xff000000);
  SDL_Rect corner{0, 0, 8, 8};
  SDL_FillRect(scene.Surface(), &corner, 0xffffffff);
  std::string plain = EncodeJpeg(scene);
  struct {
    char orientation;
    int x, y;  // the corner that must be light: 0 is left or top, 1 is right or bottom
    bool isOnSide;
  } cases[] = {{1, 0, 0, false}, {2, 1, 0, false}, {3, 1, 1, false}, {4, 0, 1, false},
               {5, 0, 0, true},  {6, 1, 0, true},  {7, 1, 1, true},  {8, 0, 1, true}};
  for (auto [orientation, x, y, isOnSide] : cases) {
    std::string exifSegment = "\xff\xe1\0\x22"s + "Exif\0\0"s + "MM\0\x2a\0\0\0\x08"s + "\0\x01"s +
                              "\x01\x12\0\x03\0\0\0\x01\0"s + orientation + "\0\0\0\0\0\0"s;
    Image read = Image::Decode(std::string(plain).insert(2, exifSegment));
    ASSERT_EQ(read.Width(), isOnSide ? 16 : 32) << int(orientation);
    EXPECT_GT(read.At(x ? read.Width() - 3 : 2, y ? read.Height() - 3 : 2).r, 200) << int(orientation);
    EXPECT_LT(read.At(x ? 2 : read.Width() - 3, y ? read.Height() - 3 : 2).r, 50) << int(orientation);
  }
}

TEST(Image, DamagedOrTooLargeImagesAreRejected) {
  std::string png = MakeColourfulImage(8, 8).EncodePng(), jpeg = EncodeJpeg(MakeColourfulImage(8, 8));
  std::string hugePng = png, hugeJpeg = jpeg;  // their headers say 65535 x 65535 pixels
  hugePng.replace(16, 8, "\0\0\xff\xff\0\0\xff\xff"s);
  size_t frameHeader = jpeg.find("\xff\xc0");
  hugeJpeg.replace(frameHeader + 5, 4, "\xff\xff\xff\xff");
  std::string manyScans = jpeg;
  for (int i = 0; i < 100; ++i) manyScans += jpeg.substr(jpeg.find("\xff\xda"));
  for (auto& bytes : {""s, "\xff\xd8"s, "GIF89a"s, hugePng, hugeJpeg, png.substr(0, 30), png.substr(0, png.size() / 2),
                      jpeg.substr(0, frameHeader + 6), manyScans}) {
    EXPECT_FALSE(Image::Decode(bytes));
  }
  EXPECT_TRUE(Image::Decode(png, 64));
  EXPECT_FALSE(Image::Decode(png, 63));
  // The application data contain a false frame header, which says 8x8. Decoders skip it and find the real one, which
  // says 32x32. The marker FF 01 has no length field. A size check that expects a length after this marker would find
  // the false header.
  const std::string withFalseSize =
      EncodeJpeg(MakeColourfulImage(32, 32))
          .insert(2, "\xff\x01\0\x06\xff\xe1\0\x13\xff\xc0\0\x11\x08\0\x08\0\x08\x03"s + std::string(7, '\0'));
  EXPECT_FALSE(Image::Decode(withFalseSize, 64));
}

TEST(Image, OnlyTheNecessaryPngDataIsDecoded) {
  const std::string png = MakeColourfulImage(8, 8).EncodePng();
  const size_t headerEnd = 33;
  // An unknown chunk that is marked as critical would make the decoder fail. It is removed first.
  EXPECT_TRUE(Image::Decode(std::string(png).insert(headerEnd, "\0\0\0\4NOTEabcd\0\0\0\0"s)));

  // Data after the last pixel would be decompressed, too, and could be gigabytes.
  std::string withExtraPixels = Image(512, 512).EncodePng();
  withExtraPixels.replace(16, 8, "\0\0\0\x40\0\0\0\x40"s);  // the header now says 64 x 64 pixels
  withExtraPixels.replace(29, 4, "\xaa\x69\x71\xde"s);      // the header's checksum
  EXPECT_FALSE(Image::Decode(withExtraPixels));
}

TEST(Image, ScalingAveragesTheCoveredPixels) {
  Image two(2, 1);
  two.At(0, 0) = {255, 0, 0, 255};
  two.At(1, 0) = {0, 0, 255, 0};  // transparent, so its blue must not show
  Image one = two.Scaled(1, 1), four = two.Scaled(4, 2), same = MakeColourfulImage(3, 3).Scaled(3, 3);
  EXPECT_EQ(one.At(0, 0), (Colour{255, 0, 0, 128}));
  EXPECT_EQ(four.At(0, 1), (Colour{255, 0, 0, 255}));
  EXPECT_EQ(four.At(1, 0), (Colour{255, 0, 0, 191}));
  EXPECT_EQ(four.At(3, 0).a, 0);
  EXPECT_EQ(same.At(2, 1), MakeColourfulImage(3, 3).At(2, 1));

  Image fine(64, 64);  // a fine chessboard becomes grey, not a coarser chessboard
  for (int i = 0; i < 64 * 64; ++i) fine.At(i % 64, i / 64) = (i + i / 64) % 2 ? Colour{0, 0, 0, 255} : Colour{};
  Image small = fine.Scaled(10, 10);
  for (int i = 0; i < 100; ++i) EXPECT_NEAR(small.At(i % 10, i / 10).g, 128, 8);
}

TEST(Image, HalvingIgnoresTheColourOfTransparentPixels) {
  Image three(3, 1);
  three.At(0, 0) = {255, 0, 0, 255};
  three.At(1, 0) = {0, 0, 255, 0};
  three.At(2, 0) = {0, 255, 0, 255};
  EXPECT_EQ(three.Halved().Width(), 1);
  EXPECT_EQ(three.Halved().At(0, 0), (Colour{255, 0, 0, 128}));
  EXPECT_EQ(three.Halved().Halved().At(0, 0), (Colour{255, 0, 0, 128}));

  Image four(2, 2);
  for (int i = 0; i < 4; ++i) four.At(i % 2, i / 2) = {static_cast<uint8_t>(i * 40), 200, 0, 255};
  EXPECT_EQ(four.Halved().At(0, 0), (Colour{60, 200, 0, 255}));
}

TEST(Image, CroppingBeyondTheEdgeGivesTransparentPixels) {
  Image cut = MakeColourfulImage(4, 4).Crop(3, -1, 2, 3);
  EXPECT_EQ(cut.At(0, 1), MakeColourfulImage(4, 4).At(3, 0));
  EXPECT_EQ(cut.At(0, 0).a, 0);
  EXPECT_EQ(cut.At(1, 1).a, 0);
}

}  // namespace
}  // namespace engine
