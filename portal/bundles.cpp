// The content of each game, for the app that offers them all, and the file that says which versions there are.
#include <ranges>

#include "portal/channels.h"
#include "portal/digest.h"
#include "portal/files.h"
#include "portal/hall.h"

namespace plazio {

namespace {

constexpr int firstVersion = 17;  // what apps take for the server's until they have read it
const std::string folder = "/webgl/All-in-one-asset-bundle/Android08102019/";

auto Bundles() {
  return Games() | std::views::filter([](const Game& game) { return !game.package.empty(); });
}

std::string Load(const Hall& hall, const Game& game) {
  return ReadFile(std::filesystem::path(hall.options.content) / (game.package + ".zip"));
}

int VersionOf(Hall& hall, const Game& game, const std::string& digest) {  // it rises whenever the content changes
  hall.database.Run(
      "INSERT INTO bundles VALUES(?, ?, ?) ON CONFLICT DO UPDATE SET "
      "version = version + (digest != excluded.digest), digest = excluded.digest",
      game.service, firstVersion, digest);
  return static_cast<int>(hall.database.Number("SELECT version FROM bundles WHERE name = ?", game.service));
}

// A line with the version of each, then one with what its download has to be: its size and its SHA-256.
HttpAnswer Versions(Hall& hall) {
  std::string versions, checks;
  for (const Game& game : Bundles()) {
    const std::string bytes = Load(hall, game), digest = Digest(EVP_sha256(), bytes);
    versions += game.service + '\t' + std::to_string(VersionOf(hall, game, digest)) + '\n';
    if (!bytes.empty()) checks += game.service + '\t' + std::to_string(bytes.size()) + '\t' + digest + '\n';
  }
  return {200, versions + checks, "text/plain"};
}

HttpAnswer Content(Hall& hall, const Game& game, const HttpRequest& request) {
  std::string bytes = Load(hall, game);
  if (bytes.empty() || hall.faults.Take("bundle", "", "gone")) return {404, ""};
  if (hall.faults.Take("bundle", "", "other bytes")) bytes[bytes.size() / 2] ^= 1;
  HttpAnswer answer{200, "", "application/octet-stream"};
  answer.headers.emplace_back("Accept-Ranges", "bytes");
  size_t from = 0, to = 0;  // "bytes=500-999", or "bytes=500-" for the rest
  const int numbers = std::sscanf(request.Header("Range").c_str(), "bytes=%zu-%zu", &from, &to);
  if (numbers > 0) {
    const size_t size = bytes.size();
    if (from >= size || (numbers == 2 && to < from)) return {416, ""};
    to = numbers == 2 ? std::min(to, size - 1) : size - 1;
    bytes = bytes.substr(from, to - from + 1);
    answer.status = 206;
    answer.headers.emplace_back(
        "Content-Range", "bytes " + std::to_string(from) + "-" + std::to_string(to) + "/" + std::to_string(size));
  }
  if (auto cut = hall.faults.Take("bundle", "", "cut")) {
    answer.headers.emplace_back("Content-Length", std::to_string(bytes.size()));
    answer.headers.emplace_back("Connection", "close");
    bytes.resize(std::min<size_t>(cut->number, bytes.size()));
  }
  answer.body = std::move(bytes);
  return answer;
}

const Service bundlesService([](Hall& hall) {
  hall.database.Table("bundles", "name TEXT PRIMARY KEY, version INTEGER, digest TEXT");
  hall.settings["assetBundleURL"] = hall.WebUrl();
  hall.OnHttp("GET", folder + "version.txt", [&hall](const HttpRequest&) { return Versions(hall); });
  for (const Game& game : Bundles()) {
    hall.OnHttp("GET", folder + game.service + "_game_scene.txt",
                [&](const HttpRequest& request) { return Content(hall, game, request); });
  }
});

}  // namespace

}  // namespace plazio
