// Players' photos. Each upload is checked, so that it can't harm the apps of other players.
#include "portal/players.h"

#include <png.h>
#include <zlib.h>

#include <boost/json.hpp>

#include "portal/calendar.h"
#include "portal/digest.h"
#include "portal/form.h"
#include "protocol/limits.h"
#include "protocol/numbers.h"

namespace plazio {

namespace {

// Returns whether the compressed pixels unpack to no more than the largest allowed photo. A small file can unpack to a
// thousand times its size, and PNG readers also unpack data after the last pixel. Damaged pixels are not refused here,
// but by IsValidPngPhoto.
bool UnpacksWithinPhotoLimit(const std::string& compressed) {
  constexpr uLong maxBytesPerPixel = 8;  // four channels of 16 bits
  // A filter byte precedes each row of pixels. An interlaced picture has almost twice as many rows, which are shorter.
  constexpr uLong maxFilterBytesPerRow = 2;
  std::vector<Bytef> pixels(maxPhotoSidePixels * (maxPhotoSidePixels * maxBytesPerPixel + maxFilterBytesPerRow));
  uLongf size = pixels.size();
  const int result =
      uncompress(pixels.data(), &size, reinterpret_cast<const Bytef*>(compressed.data()), compressed.size());
  return result != Z_BUF_ERROR;
}

// Returns the PNG with only the chunks that the picture needs, or an empty string if its pixels are too much data.
// Other chunks, such as compressed text, could fill the memory of every app that shows the photo.
std::string StripPng(std::string_view png) {
  constexpr std::string_view keptChunks[] = {"IHDR", "PLTE", "tRNS", "IDAT", "IEND"};
  // Sizes in bytes. A chunk has its length, its name, its data and a checksum.
  constexpr size_t signatureSize = 8, nameStart = 4, nameSize = 4, dataStart = 8, sizeWithoutData = 12;
  std::string stripped(png.substr(0, signatureSize)), compressedPixels;
  size_t chunkStart = signatureSize;
  while (chunkStart + sizeWithoutData <= png.size()) {
    const size_t dataSize = png_get_uint_32(reinterpret_cast<const png_byte*>(png.data() + chunkStart));
    const std::string_view chunk = png.substr(chunkStart, sizeWithoutData + dataSize),
                           name = chunk.substr(nameStart, nameSize);
    if (std::ranges::count(keptChunks, name)) stripped += chunk;
    if (name == "IDAT") compressedPixels += chunk.substr(dataStart, dataSize);
    chunkStart += sizeWithoutData + dataSize;
  }
  return UnpacksWithinPhotoLimit(compressedPixels) ? stripped : "";
}

// Returns whether the photo is a complete PNG within the limits for file size, width and height.
bool IsValidPngPhoto(const std::string& bytes) {
  png_image photo{.version = PNG_IMAGE_VERSION};
  if (std::ssize(bytes) > maxPhotoBytes || !png_image_begin_read_from_memory(&photo, bytes.data(), bytes.size()))
    return false;
  photo.format = PNG_FORMAT_RGBA;
  const bool isSmallEnough = std::max(photo.width, photo.height) <= maxPhotoSidePixels;
  std::vector<char> pixels(isSmallEnough ? PNG_IMAGE_SIZE(photo) : 0);
  const bool isComplete = isSmallEnough && png_image_finish_read(&photo, nullptr, pixels.data(), 0, nullptr);
  png_image_free(&photo);
  return isComplete;
}

HttpResponse FailureResponse(int code, const char* reason) {
  return JsonResponse({{"Status", "fail"}, {"ErrorCode", code}, {"ErrorMessage", reason}});
}

HttpResponse ChangePhoto(Server& server, const HttpRequest& request) {
  auto form = ParseMultipartForm(request);
  const auto owner = server.accounts.Authenticate(form["TokenID"], Accounts::TokenKind::WebApi);
  const auto player = owner ? server.accounts.Find(*owner) : std::nullopt;
  const std::string clientId = "korvex";
  if (!player || request.Header("Authorization") != "Bearer " + form["TokenID"] || form["UserID"] != player->plazioId ||
      form["Signature"] != HexDigest(EVP_sha1(), clientId + server.options.requestSigningSecret + player->plazioId)) {
    return FailureResponse(401, "signature");
  }
  auto photo = std::make_shared<std::string>(std::move(form["PhotoAvatar"]));
  auto isValid = std::make_shared<bool>();
  return {.backgroundWork =
              [photo, isValid] {
                *photo = StripPng(*photo);
                *isValid = IsValidPngPhoto(*photo);
              },
          .makeResponseAfterWork = [&server, player, photo, isValid]() -> HttpResponse {
            if (!*isValid) return FailureResponse(400, "photo");
            // UnixMilliseconds is the same for two uploads in one second. `at + 1` gives the later photo its own URL.
            server.database.Run(
                "INSERT INTO photos VALUES(?, ?, ?) ON CONFLICT DO UPDATE SET "
                "at = max(excluded.at, at + 1), png = excluded.png",
                player->id, UnixMilliseconds(server), *photo);
            return JsonResponse({{"Status", "success"}, {"PhotoUploadUrl", PhotoUrl(server, *player)}});
          }};
}

void RegisterPhotos(Server& server) {
  server.database.EnsureTable("photos", "account INTEGER PRIMARY KEY, at INTEGER, png BLOB");
  server.AddHttpHandler("POST", "/server/api/v3/user/ChangeAvatar",
                        [&server](const HttpRequest& request) { return ChangePhoto(server, request); });
  // The query is the account and the time of the upload, such as "100001-1735700400000". So a new photo has a new URL.
  server.AddHttpHandler("GET", "/photo", [&server](const HttpRequest& request) -> HttpResponse {
    // Without a dash, `dashAndTime` is empty, and no photo is found.
    const size_t dash = std::min(request.query.find('-'), request.query.size());
    const std::string account = request.query.substr(0, dash), dashAndTime = request.query.substr(dash);
    auto photo = server.database.Query("SELECT png FROM photos WHERE account = ? AND '-' || at = ?",
                                       ParseInteger(account).value_or(0), dashAndTime);
    if (!photo.executeStep()) return {404, ""};
    return {200, photo.getColumn(0).getString(), "image/png"};
  });
}
const ServiceRegistration photosService(RegisterPhotos);

}  // namespace

std::string PhotoUrl(Server& server, const Account& player) {
  auto photo = server.database.Query("SELECT at FROM photos WHERE account = ?", player.id);
  if (!photo.executeStep()) return "";
  return server.WebUrl() + "/photo?" + std::to_string(player.id) + '-' + photo.getColumn(0).getString();
}

}  // namespace plazio
