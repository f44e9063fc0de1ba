#include "engine/screen/image.h"

#include <SDL_image.h>
#include <gtest/gtest.h>

namespace engine {
namespace {

using namespace std::string_literals;

// Offsets in the files that the tests damage.
constexpr size_t pngSizeAt = 16;            // width and height, with 4 bytes each
constexpr size_t pngHeaderChecksumAt = 29;  // 4 bytes
constexpr size_t pngHeaderEnd = 33;         // other chunks can be inserted here
constexpr size_t jpegSegmentsAt = 2;        // other segments can be inserted here

Image MakeColourfulImage(int width, int height) {  // all pixels differ
  Image image(width, height);
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) image.At(x, y) = {uint8_t(x * 40), uint8_t(y * 40), 90, uint8_t(255 - x)};
  }
  return image;
}

std::string EncodeJpeg(const Image& image) {
  std::string bytes(100'000, 0);
  SDL_RWops* out = SDL_RWFromMem(bytes.data(), static_cast<int>(bytes.size()));
  IMG_SaveJPG_RW(image.Surface(), out, /*freedst=*/0, /*quality=*/100);
  bytes.resize(SDL_RWtell(out));
  SDL_RWclose(out);
  return bytes;
}

std::string FindLightCorners(const Image& image) {
  const int left = 2, top = 2, right = image.Width() - 3, bottom = image.Height() - 3;  // a little inside
  const auto isLight = [&](int x, int y) { return image.At(x, y).r > 128; };
  std::string found;
  if (isLight(left, top)) found += "upper left";
  if (isLight(right, top)) found += "upper right";
  if (isLight(left, bottom)) found += "lower left";
  if (isLight(right, bottom)) found += "lower right";
  return found;
}

TEST(Image, PngKeepsEveryPixel) {
  Image before = MakeColourfulImage(5, 3), after = Image::Decode(before.EncodePng());
  ASSERT_EQ(after.Width(), 5);
  ASSERT_EQ(after.Height(), 3);
  for (int y = 0; y < 3; ++y) {
    for (int x = 0; x < 5; ++x) EXPECT_EQ(after.At(x, y), before.At(x, y));
  }
}

TEST(Image, PhotosAreRotatedAsTheirExifDataSays) {
  Image scene(32, 16);  // dark, with a light upper left corner
  constexpr uint32_t black = 0xff000000, white = 0xffffffff;
  SDL_FillRect(scene.Surface(), nullptr, black);
  SDL_Rect corner{0, 0, 8, 8};
  SDL_FillRect(scene.Surface(), &corner, white);
  std::string plain = EncodeJpeg(scene);
  struct {
    char orientation;  // as Exif numbers it
    const char* lightCorner;
    int width;
  } cases[] = {{1, "upper left", 32}, {2, "upper right", 32}, {3, "lower right", 32}, {4, "lower left", 32},
               {5, "upper left", 16}, {6, "upper right", 16}, {7, "lower right", 16}, {8, "lower left", 16}};
  for (auto [orientation, lightCorner, width] : cases) {
    const std::string segmentStart = "\xff\xe1\0\x22"s + "Exif\0\0"s;  // marker, length, name
    const std::string byteOrder = "MM\0\x2a\0\0\0\x08"s;               // the high byte comes first
    const std::string entryCount = "\0\x01"s;
    const std::string orientationEntry = "\x01\x12\0\x03\0\0\0\x01\0"s + orientation + "\0\0"s;
    const std::string end = "\0\0\0\0"s;  // no other directory follows
    const std::string exifSegment = segmentStart + byteOrder + entryCount + orientationEntry + end;
    Image photo = Image::Decode(std::string(plain).insert(jpegSegmentsAt, exifSegment));
    ASSERT_EQ(photo.Width(), width) << int(orientation);
    EXPECT_EQ(FindLightCorners(photo), lightCorner) << int(orientation);
  }
}

TEST(Image, InvalidFilesAreRejected) {
  const std::string png = MakeColourfulImage(8, 8).EncodePng(), jpeg = EncodeJpeg(MakeColourfulImage(8, 8));
  const size_t jpegFrameHeader = jpeg.find("\xff\xc0");
  const std::pair<const char*, std::string> cases[] = {
      {"nothing", ""},
      {"only a JPEG marker", "\xff\xd8"},
      {"another format", "GIF89a"},
      {"a PNG that ends in its header", png.substr(0, pngHeaderEnd - 3)},
      {"a PNG that ends in its pixels", png.substr(0, png.size() / 2)},
      {"a JPEG that ends in its size", jpeg.substr(0, jpegFrameHeader + 6)},
  };
  for (auto& [fault, bytes] : cases) EXPECT_FALSE(Image::Decode(bytes)) << fault;
}

TEST(Image, ImagesThatNeedTooMuchMemoryOrTimeAreRejected) {
  const std::string png = MakeColourfulImage(8, 8).EncodePng(), jpeg = EncodeJpeg(MakeColourfulImage(8, 8));
  const auto pngWithSize = [&](const std::string& size) { return std::string(png).replace(pngSizeAt, 8, size); };
  std::string hugeJpeg = jpeg;
  const size_t jpegSizeAt = jpeg.find("\xff\xc0") + 5;
  hugeJpeg.replace(jpegSizeAt, 4, "\xff\xff\xff\xff");
  std::string manyScans = jpeg;  // each scan makes the decoder go through the whole picture
  for (int i = 0; i < 100; ++i) manyScans += jpeg.substr(jpeg.find("\xff\xda"));
  const std::pair<const char*, std::string> cases[] = {
      {"a PNG of 65535 x 65535 pixels", pngWithSize("\0\0\xff\xff\0\0\xff\xff"s)},
      {"a PNG whose number of pixels overflows int64_t", pngWithSize(std::string(8, '\xff'))},
      {"a JPEG of 65535 x 65535 pixels", hugeJpeg},
      {"a JPEG with 101 scans", manyScans},
  };
  for (auto& [fault, bytes] : cases) EXPECT_FALSE(Image::Decode(bytes)) << fault;
}

TEST(Image, TheCallerCanLimitTheNumberOfPixels) {
  const std::string png = MakeColourfulImage(8, 8).EncodePng();
  EXPECT_TRUE(Image::Decode(png, 8 * 8));
  EXPECT_FALSE(Image::Decode(png, 8 * 8 - 1));
}

TEST(Image, AFalseSizeInAJpegDoesNotHideTheRealOne) {
  // The marker FF 01 has no length field. A size check that expects a length would skip to the false frame header,
  // which says 8x8. Decoders skip that header, because it is inside application data, and find the real one: 32x32.
  const std::string markerWithoutLength = "\xff\x01"s;
  const std::string falseLength = "\0\x06"s;              // covers these two bytes and the next four
  const std::string applicationData = "\xff\xe1\0\x13"s;  // marker, length
  const std::string falseFrameHeader = "\xff\xc0\0\x11\x08\0\x08\0\x08\x03"s + std::string(7, '\0');
  const std::string withFalseSize =
      EncodeJpeg(MakeColourfulImage(32, 32))
          .insert(jpegSegmentsAt, markerWithoutLength + falseLength + applicationData + falseFrameHeader);
  EXPECT_FALSE(Image::Decode(withFalseSize, 8 * 8));
}

TEST(Image, AnUnknownPngChunkIsIgnored) {
  // The capital N marks the chunk as critical. A decoder that received it would refuse the file.
  EXPECT_TRUE(Image::Decode(MakeColourfulImage(8, 8).EncodePng().insert(pngHeaderEnd, "\0\0\0\4NOTEabcd\0\0\0\0"s)));
}

TEST(Image, APngWithMorePixelsThanItsSizeAllowsIsRejected) {
  // Data after the last pixel would also be decompressed, and could be gigabytes.
  std::string withExtraPixels = Image(512, 512).EncodePng();
  withExtraPixels.replace(pngSizeAt, 8, "\0\0\0\x40\0\0\0\x40"s);  // the header now says 64 x 64 pixels
  withExtraPixels.replace(pngHeaderChecksumAt, 4, "\xaa\x69\x71\xde"s);
  EXPECT_FALSE(Image::Decode(withExtraPixels));
}

TEST(Image, ScalingAveragesTheCoveredPixels) {
  Image two(2, 1);
  two.At(0, 0) = {255, 0, 0, 255};
  two.At(1, 0) = {0, 0, 255, 0};  // transparent, so its blue must not be visible
  Image one = two.Scaled(1, 1), four = two.Scaled(4, 2), same = MakeColourfulImage(3, 3).Scaled(3, 3);
  EXPECT_EQ(one.At(0, 0), (Colour{255, 0, 0, 128}));
  EXPECT_EQ(four.At(0, 1), (Colour{255, 0, 0, 255}));
  EXPECT_EQ(four.At(1, 0), (Colour{255, 0, 0, 191}));  // 3/4 of the red pixel, 1/4 of the transparent one
  EXPECT_EQ(four.At(3, 0).a, 0);
  EXPECT_EQ(same.At(2, 1), MakeColourfulImage(3, 3).At(2, 1));
}

TEST(Image, AFineChessboardShrinksToEvenGrey) {
  const Colour black{0, 0, 0, 255}, white{255, 255, 255, 255};
  Image fine(64, 64);
  for (int y = 0; y < 64; ++y) {
    for (int x = 0; x < 64; ++x) fine.At(x, y) = (x + y) % 2 ? black : white;
  }
  const Image small = fine.Scaled(10, 10);
  constexpr int grey = 128, maxError = 8;
  for (int y = 0; y < 10; ++y) {
    for (int x = 0; x < 10; ++x) EXPECT_NEAR(small.At(x, y).g, grey, maxError);
  }
}

TEST(Image, HalvingIgnoresTheColourOfTransparentPixels) {
  Image three(3, 1);  // the last pixel is dropped, because the width is odd
  three.At(0, 0) = {255, 0, 0, 255};
  three.At(1, 0) = {0, 0, 255, 0};
  three.At(2, 0) = {0, 255, 0, 255};
  EXPECT_EQ(three.Halved().Width(), 1);
  EXPECT_EQ(three.Halved().At(0, 0), (Colour{255, 0, 0, 128}));
  EXPECT_EQ(three.Halved().Halved().At(0, 0), (Colour{255, 0, 0, 128})) << "the only column was dropped";
}

TEST(Image, HalvingAveragesFourPixels) {
  Image four(2, 2);
  four.At(0, 0) = {0, 200, 0, 255};
  four.At(1, 0) = {40, 200, 0, 255};
  four.At(0, 1) = {80, 200, 0, 255};
  four.At(1, 1) = {120, 200, 0, 255};
  EXPECT_EQ(four.Halved().At(0, 0), (Colour{60, 200, 0, 255}));
}

TEST(Image, CroppingBeyondTheEdgeGivesTransparentPixels) {
  const Image image = MakeColourfulImage(4, 4);
  const Image cropped = image.Crop(3, -1, 2, 3);  // one row above the image, and one column to the right of it
  EXPECT_EQ(cropped.At(0, 1), image.At(3, 0));
  EXPECT_EQ(cropped.At(0, 0).a, 0);
  EXPECT_EQ(cropped.At(1, 1).a, 0);
}

}  // namespace
}  // namespace engine
