#include "engine/screen/image.h"

#include <SDL_image.h>
#include <zlib.h>

#include <set>
#include <stdexcept>
#include <vector>

namespace engine {

namespace {

// The format and size of a picture, read from the beginning of its file before anything is decoded.
struct ImageHeader {
  const char* type = nullptr;     // the format's name in SDL_image; null for other formats and suspicious files
  int64_t width = 0, height = 0;  // pixels, before the picture is turned upright
  int exifOrientation = 1;        // 1 upright, 3 upside down, 6 and 8 on a side; others up to 8 are mirrored
};

class ImageBytes {
 public:
  explicit ImageBytes(std::string_view bytes) : bytes_(bytes) {}
  // Bytes after the end count as 0.
  int64_t ReadInteger(size_t offset, int byteCount, bool isLittleEndian = false) const {
    int64_t value = 0;
    for (int i = 0; i < byteCount; ++i) {
      const size_t at = offset + (isLittleEndian ? byteCount - 1 - i : i);
      const uint8_t byte = at < bytes_.size() ? static_cast<uint8_t>(bytes_[at]) : 0;
      value = value << 8 | byte;
    }
    return value;
  }
  bool HasAt(size_t offset, std::string_view text) const {
    return offset < bytes_.size() && bytes_.substr(offset).starts_with(text);
  }
  int CountOccurrences(std::string_view text) const {
    int count = 0;
    for (size_t offset = bytes_.find(text); offset != bytes_.npos; offset = bytes_.find(text, offset + text.size())) {
      ++count;
    }
    return count;
  }
  size_t Size() const { return bytes_.size(); }

 private:
  std::string_view bytes_;
};

// Returns 1, which means upright, if the Exif data do not contain the orientation.
int ReadRawExifOrientation(const ImageBytes& bytes, size_t exifOffset) {
  constexpr int orientationTag = 0x112;
  constexpr int directoryOffsetAt = 4;            // says where the first directory begins
  constexpr int countBytes = 2, entryBytes = 12;  // a directory begins with the number of its entries
  constexpr int valueInEntryAt = 8;
  bool isLittleEndian = bytes.HasAt(exifOffset, "II");
  size_t directory = exifOffset + bytes.ReadInteger(exifOffset + directoryOffsetAt, 4, isLittleEndian);
  for (int i = 0, count = bytes.ReadInteger(directory, 2, isLittleEndian); i < count; ++i) {
    size_t entry = directory + countBytes + i * entryBytes;
    if (bytes.ReadInteger(entry, 2, isLittleEndian) == orientationTag)
      return static_cast<int>(bytes.ReadInteger(entry + valueInEntryAt, 2, isLittleEndian));
  }
  return 1;
}

// Returns a header without a type if the file is neither PNG nor JPEG, if the size of the picture cannot be found
// reliably, or if decoding it could take very long.
ImageHeader ReadHeader(const ImageBytes& bytes) {
  using namespace std::string_view_literals;
  if (bytes.HasAt(0, "\x89PNG\r\n\x1a\n\0\0\0\rIHDR"sv))
    return {.type = "PNG", .width = bytes.ReadInteger(16, 4), .height = bytes.ReadInteger(20, 4)};
  // Progressive JPEGs have several scans, usually about ten. For each scan, the decoder goes through the whole picture,
  // even if the scan has only a few bytes. A malicious file with thousands of scans would take very long.
  constexpr int maxScans = 100;
  if (!bytes.HasAt(0, "\xff\xd8") || bytes.CountOccurrences("\xff\xda") > maxScans) return {};
  int exifOrientation = 1;
  for (size_t offset = 2; offset + 4 < bytes.Size() && bytes.ReadInteger(offset, 1) == 0xff;) {
    int marker = static_cast<int>(bytes.ReadInteger(offset + 1, 1));
    if (marker == 0xff) {  // padding
      ++offset;
      continue;
    }
    const int64_t length = bytes.ReadInteger(offset + 2, 2);  // includes its own two bytes, but not the marker
    // The frame header has the size of the picture. Its marker depends on the kind of compression.
    const bool isFrameHeader = marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
    // Tables, settings, application data and comments. Files with anything else before the frame header are refused: a
    // decoder might read them differently, and find a large picture where this loop finds a small one.
    const bool canBeSkipped = (marker >= 0xdb && marker <= 0xdd) || (marker >= 0xe0 && marker <= 0xef) ||
                              marker == 0xfe || marker == 0xc4 || marker == 0xcc;
    const size_t data = offset + 4;  // after the marker and the length
    constexpr std::string_view exifName = "Exif\0\0"sv;
    if (marker == 0xe1 && bytes.HasAt(data, exifName))
      exifOrientation = ReadRawExifOrientation(bytes, data + exifName.size());
    if (isFrameHeader) {  // its data begin with a byte for the colour depth, the height and the width
      return {.type = "JPG",
              .width = bytes.ReadInteger(data + 3, 2),
              .height = bytes.ReadInteger(data + 1, 2),
              .exifOrientation = exifOrientation};
    }
    if (!canBeSkipped || length < 2) return {};
    offset += 2 + length;
  }
  return {};
}

bool InflatesToMoreThan(std::string_view packed, uint64_t maxBytes) {
  std::vector<Bytef> unpacked(1 << 16);
  z_stream stream{};
  inflateInit(&stream);
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
  stream.avail_in = static_cast<uInt>(packed.size());
  for (int state = Z_OK; state == Z_OK && stream.total_out <= maxBytes;) {
    stream.next_out = unpacked.data();
    stream.avail_out = static_cast<uInt>(unpacked.size());
    state = inflate(&stream, Z_NO_FLUSH);
  }
  inflateEnd(&stream);
  return stream.total_out > maxBytes;
}

// Returns the PNG with only those chunks that make its picture, or an empty string if the pixel data unpack to more
// bytes than a picture of this width and height can have. The decoder unpacks all chunks, even texts and data after the
// last pixel, and a malicious chunk can unpack to a thousand times its size.
std::string SanitisePng(std::string_view png, const ImageHeader& header) {
  constexpr std::string_view neededKinds[] = {"IHDR", "PLTE", "tRNS", "IDAT", "IEND"};
  constexpr size_t signatureBytes = 8;
  constexpr size_t lengthBytes = 4, checksumBytes = 4;  // before and after each chunk
  std::string picture(png.substr(0, signatureBytes)), pixels;
  std::set<std::string_view> addedKinds;
  for (size_t offset = signatureBytes; offset + lengthBytes < png.size();) {
    const int64_t dataBytes = ImageBytes(png).ReadInteger(offset, lengthBytes);
    const std::string_view kind = png.substr(offset + lengthBytes, 4);
    const int64_t chunkBytes = lengthBytes + kind.size() + dataBytes + checksumBytes;
    // Without std::min, a 32-bit size_t would turn a false length of nearly 4 GB into 0, and the loop would not end.
    const std::string_view chunk = png.substr(offset, std::min<int64_t>(chunkBytes, png.size()));
    offset += chunk.size();
    if (!std::ranges::count(neededKinds, kind)) continue;
    const bool isFirstOfKind = addedKinds.insert(kind).second;
    const bool isPixels = kind == "IDAT";  // the only kind that may occur several times
    if (isPixels) pixels += chunk.substr(lengthBytes + kind.size(), dataBytes);
    if (isPixels || isFirstOfKind) picture += chunk;
  }
  // A pixel has at most 8 bytes. `+ 1` and `+ 8` leave enough space for the filter type, a byte at the beginning of
  // each row, even in an interlaced picture, which has more rows.
  const int64_t maxPixelBytes = 8 * (header.width + 1) * (header.height + 8);
  return InflatesToMoreThan(pixels, maxPixelBytes) ? "" : picture;
}

// The old pixels that make one pixel of the new row or column, and their weights. When the picture grows, these are the
// two nearest pixels. When it shrinks, they are all pixels that the new one covers, and some on both sides of them.
struct SourcePixelWeights {
  int first;  // index of the first old pixel
  std::vector<float> weights;
};
std::vector<SourcePixelWeights> CalculateResampleWeights(int oldSize, int newSize) {
  std::vector<SourcePixelWeights> all;
  const float step = static_cast<float>(oldSize) / newSize;  // old pixels per new one
  const float reach = std::max(step, 1.f);  // old pixels farther from the centre than this have no weight
  for (int i = 0; i < newSize; ++i) {
    float centre = (i + 0.5f) * step, sum = 0;
    int from = std::max(0, static_cast<int>(centre - reach)),
        to = std::min(oldSize, static_cast<int>(centre + reach) + 1);
    SourcePixelWeights pixel{from, {}};
    for (int k = from; k < to; ++k) {
      pixel.weights.push_back(std::max(0.f, 1 - std::abs(k + 0.5f - centre) / reach));
      sum += pixel.weights.back();
    }
    for (float& weight : pixel.weights) weight /= sum;
    all.push_back(std::move(pixel));
  }
  return all;
}

}  // namespace

Image::Image(int width, int height)
    : Image(SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32)) {
  if (!surface_) throw std::runtime_error("no memory for a picture");
}

Pixel& Image::At(int x, int y) const {
  return reinterpret_cast<Pixel*>(static_cast<char*>(surface_->pixels) + y * surface_->pitch)[x];
}

Image Image::Decode(std::string_view bytes, int maxPixels) {
  constexpr int maxSidePixels = 16384;  // decoders need memory for each row, even if it is only one pixel wide
  ImageHeader header = ReadHeader(ImageBytes(bytes));
  if (!header.type || !header.width || !header.height) return {};
  if (std::max(header.width, header.height) > maxSidePixels) return {};  // also keeps the product from overflowing
  if (header.width * header.height > maxPixels) return {};
  std::string picture;
  if (std::string_view(header.type) == "PNG") {
    picture = SanitisePng(bytes, header);
    if (picture.empty()) return {};
    bytes = picture;
  }
  SDL_RWops* source = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
  Image decoded(IMG_LoadTyped_RW(source, /*freesrc=*/1, header.type));
  if (!decoded) return {};
  Image image(SDL_ConvertSurfaceFormat(decoded.Surface(), SDL_PIXELFORMAT_RGBA32, 0));
  return image ? image.ApplyOrientation(header.exifOrientation) : image;
}

Image Image::ApplyOrientation(int exifOrientation) const {
  if (exifOrientation < 2 || exifOrientation > 8) return *this;
  const bool isOnSide = exifOrientation >= 5;
  const bool isXReversed = exifOrientation == 2 || exifOrientation == 3 || exifOrientation == 7 || exifOrientation == 8;
  const bool isYReversed = exifOrientation == 3 || exifOrientation == 4 || exifOrientation == 6 || exifOrientation == 7;
  Image upright(isOnSide ? Height() : Width(), isOnSide ? Width() : Height());
  for (int y = 0; y < upright.Height(); ++y) {
    for (int x = 0; x < upright.Width(); ++x) {
      int fromX = isOnSide ? y : x, fromY = isOnSide ? x : y;
      if (isXReversed) fromX = Width() - 1 - fromX;
      if (isYReversed) fromY = Height() - 1 - fromY;
      upright.At(x, y) = At(fromX, fromY);
    }
  }
  return upright;
}

std::string Image::EncodePng() const {
  std::string bytes;
  std::unique_ptr<SDL_RWops, decltype(&SDL_FreeRW)> out(SDL_AllocRW(), SDL_FreeRW);
  out->hidden.unknown.data1 = &bytes;
  out->write = [](SDL_RWops* self, const void* data, size_t size, size_t count) {
    static_cast<std::string*>(self->hidden.unknown.data1)->append(static_cast<const char*>(data), size * count);
    return count;
  };
  if (IMG_SavePNG_RW(surface_.get(), out.get(), /*freedst=*/0)) {
    throw std::runtime_error(std::string("cannot encode a PNG: ") + IMG_GetError());
  }
  return bytes;
}

Image Image::Scaled(int width, int height) const {
  Image scaled(width, height);
  const auto columnWeights = CalculateResampleWeights(Width(), width);
  const auto rowWeights = CalculateResampleWeights(Height(), height);
  struct PremultipliedColour {  // so that transparent pixels add no colour
    // `a` is 0 to 255. The others are multiplied by it, so they are up to 255 * 255.
    float r = 0, g = 0, b = 0, a = 0;
    void Add(const PremultipliedColour& other, float weight) {
      r += other.r * weight;
      g += other.g * weight;
      b += other.b * weight;
      a += other.a * weight;
    }
  };
  std::vector<PremultipliedColour> row(Width());
  for (int y = 0; y < height; ++y) {
    std::ranges::fill(row, PremultipliedColour());
    for (size_t k = 0; k < rowWeights[y].weights.size(); ++k) {
      const Pixel* from = &At(0, rowWeights[y].first + static_cast<int>(k));
      for (int x = 0; x < Width(); ++x) {
        float a = from[x].a;
        row[x].Add({from[x].r * a, from[x].g * a, from[x].b * a, a}, rowWeights[y].weights[k]);
      }
    }
    for (int x = 0; x < width; ++x) {
      PremultipliedColour sum;
      for (size_t k = 0; k < columnWeights[x].weights.size(); ++k)
        sum.Add(row[columnWeights[x].first + k], columnWeights[x].weights[k]);
      if (sum.a <= 0) continue;
      auto toChannel = [&](float value) { return static_cast<uint8_t>(std::min(value / sum.a + 0.5f, 255.f)); };
      scaled.At(x, y) = {toChannel(sum.r), toChannel(sum.g), toChannel(sum.b), static_cast<uint8_t>(sum.a + 0.5f)};
    }
  }
  return scaled;
}

Image Image::Halved() const {
  Image half(std::max(Width() / 2, 1), std::max(Height() / 2, 1));
  // From a pixel to its neighbours; 0 if the image has only one column or row.
  const int toRight = std::min(Width() - 1, 1), toBelow = std::min(Height() - 1, 1);
  for (int y = 0; y < half.Height(); ++y) {
    const Pixel *upper = &At(0, 2 * y), *lower = &At(0, 2 * y + toBelow);
    Pixel* to = &half.At(0, y);
    for (int x = 0; x < half.Width(); ++x, upper += 2, lower += 2) {
      const Pixel& a = upper[0];
      const Pixel& b = upper[toRight];
      const Pixel& c = lower[0];
      const Pixel& d = lower[toRight];
      const int alpha = a.a + b.a + c.a + d.a;
      auto mean = [&](uint8_t Pixel::*channel) {  // transparent pixels add no colour
        if (alpha == 4 * 255) return static_cast<uint8_t>((a.*channel + b.*channel + c.*channel + d.*channel + 2) / 4);
        const int sum = a.*channel * a.a + b.*channel * b.a + c.*channel * c.a + d.*channel * d.a;
        return static_cast<uint8_t>(alpha ? (sum + alpha / 2) / alpha : 0);
      };
      to[x] = {mean(&Pixel::r), mean(&Pixel::g), mean(&Pixel::b), static_cast<uint8_t>((alpha + 2) / 4)};
    }
  }
  return half;
}

Image Image::Crop(int x, int y, int width, int height) const {
  Image cropped(width, height);
  for (int toY = std::max(0, -y); toY < std::min(height, Height() - y); ++toY) {
    for (int toX = std::max(0, -x); toX < std::min(width, Width() - x); ++toX)
      cropped.At(toX, toY) = At(x + toX, y + toY);
  }
  return cropped;
}

}  // namespace engine
