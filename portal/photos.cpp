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

// Returns whether the compressed data is no larger than the pixels of the largest allowed photo. PNG readers also
// unpack what follows the last pixel, and half a megabyte can unpack to a thousand times its size.
bool UnpacksWithinPhotoLimit(const std::string& packed) {
  constexpr uLong rowMarks = 2;  // further bytes per row; a pixel has 8 bytes at most
  std::vector<Bytef> pixels(maxPhotoPixels * (maxPhotoPixels * 8 + rowMarks));
  uLongf size = pixels.size();
  return uncompress(pixels.data(), &size, reinterpret_cast<const Bytef*>(packed.data()), packed.size()) != Z_BUF_ERROR;
}

// Returns the photo with only the chunks that the picture needs, or an empty string if it unpacks to too much. Other
// chunks, such as compressed text, could fill the memory of every app that shows the photo.
std::string StripPng(std::string_view png) {
  constexpr std::string_view parts[] = {"IHDR", "PLTE", "tRNS", "IDAT", "IEND"};
  constexpr size_t signature = 8, around = 12;  // bytes; `around`: a chunk's length, name and checksum
  std::string picture(png.substr(0, signature)), pixels;
  for (size_t at = signature, size = 0; at + around <= png.size(); at += size) {
    size = around + png_get_uint_32(reinterpret_cast<const png_byte*>(png.data() + at));
    const std::string_view part = png.substr(at, size), name = part.substr(4, 4);
    if (std::ranges::count(parts, name)) picture += part;
    if (name == "IDAT") pixels += part.substr(8, size - around);
  }
  return UnpacksWithinPhotoLimit(pixels) ? picture : "";
}

// Returns whether the photo is a complete PNG within the limits for file size, width and height.
bool IsValidPhoto(const std::string& bytes) {
  png_image photo{.version = PNG_IMAGE_VERSION};
  if (std::ssize(bytes) > maxPhotoBytes || !png_image_begin_read_from_memory(&photo, bytes.data(), bytes.size()))
    return false;
  photo.format = PNG_FORMAT_RGBA;
  const bool isSmall = std::max(photo.width, photo.height) <= maxPhotoPixels;
  std::vector<char> pixels(isSmall ? PNG_IMAGE_SIZE(photo) : 0);
  const bool isWhole = isSmall && png_image_finish_read(&photo, nullptr, pixels.data(), 0, nullptr);
  png_image_free(&photo);
  return isWhole;
}

HttpResponse FailureResponse(int code, const char* why) {
  return JsonResponse({{"Status", "fail"}, {"ErrorCode", code}, {"ErrorMessage", why}});
}

HttpResponse ChangePhoto(Server& server, const HttpRequest& request) {
  auto form = ParseMultipartForm(request);
  const auto owner = server.accounts.AuthenticateToken(form["TokenID"], Accounts::TokenKind::WebApi);
  const auto player = owner ? server.accounts.Find(*owner) : std::nullopt;
  if (!player || request.Header("Authorization") != "Bearer " + form["TokenID"] || form["UserID"] != player->plazioId ||
      form["Signature"] != Digest(EVP_sha1(), "korvex" + server.options.signingSecret + player->plazioId)) {
    return FailureResponse(401, "signature");
  }
  auto photo = std::make_shared<std::string>(std::move(form["PhotoAvatar"]));
  auto isPhoto = std::make_shared<bool>();
  return {.backgroundWork =
              [photo, isPhoto] {
                *photo = StripPng(*photo);
                *isPhoto = IsValidPhoto(*photo);
              },
          .makeResponse = [&server, player, photo, isPhoto]() -> HttpResponse {
            if (!*isPhoto) return FailureResponse(400, "photo");
            server.database.Run("INSERT OR REPLACE INTO photos VALUES(?, ?, ?)", player->id, UnixMilliseconds(server),
                                *photo);
            return JsonResponse({{"Status", "success"}, {"PhotoUploadUrl", PhotoUrl(server, *player)}});
          }};
}

void RegisterPhotos(Server& server) {
  server.database.EnsureTable("photos", "account INTEGER PRIMARY KEY, at INTEGER, png BLOB");
  server.AddHttpHandler("POST", "/server/api/v3/user/ChangeAvatar",
                        [&server](const HttpRequest& request) { return ChangePhoto(server, request); });
  server.AddHttpHandler("GET", "/photo", [&server](const HttpRequest& request) -> HttpResponse {
    const size_t mark = std::min(request.query.find('-'), request.query.size());
    auto photo =
        server.database.Query("SELECT png FROM photos WHERE account = ? AND '-' || at = ?",
                              ParseInteger(request.query.substr(0, mark)).value_or(0), request.query.substr(mark));
    if (!photo.executeStep()) return {404, ""};
    return {200, photo.getColumn(0).getString(), "image/png"};
  });
}
const Service photosService(RegisterPhotos);

}  // namespace

std::string PhotoUrl(Server& server, const Account& player) {
  auto photo = server.database.Query("SELECT at FROM photos WHERE account = ?", player.id);
  if (!photo.executeStep()) return "";
  return server.WebUrl() + "/photo?" + std::to_string(player.id) + '-' + photo.getColumn(0).getString();
}

}  // namespace plazio
