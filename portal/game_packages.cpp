// Downloads for the app for all games: a package with the content of each game, and the list of their versions.
#include <ranges>

#include "portal/channels.h"
#include "portal/digest.h"
#include "portal/read_file.h"
#include "portal/server.h"

namespace plazio {

namespace {

constexpr int firstPackageVersion = 17;  // apps assume this version until they have read the list
const std::string packageUrlPath = "/webgl/All-in-one-asset-bundle/Android08102019/";

auto GamesWithPackage() {
  return Games() | std::views::filter([](const Game& game) { return !game.package.empty(); });
}

std::string ReadPackage(const Server& server, const Game& game) {
  return ReadFile(std::filesystem::path(server.options.packageFolder) / (game.package + ".zip"));
}

// Returns the version of the game's package. It increases whenever the digest has changed.
int UpdatePackageVersion(Server& server, const Game& game, const std::string& digest) {
  server.database.Run(
      "INSERT INTO bundles VALUES(?, ?, ?) ON CONFLICT DO UPDATE SET "
      "version = version + (digest != excluded.digest), digest = excluded.digest",
      game.service, firstPackageVersion, digest);
  return static_cast<int>(server.database.QueryNumber("SELECT version FROM bundles WHERE name = ?", game.service));
}

// First one line per game with its version, then one per game with the size and SHA-256 of its package.
HttpResponse ServeVersionList(Server& server) {
  std::string versions, checks;
  for (const Game& game : GamesWithPackage()) {
    const std::string bytes = ReadPackage(server, game), digest = Digest(EVP_sha256(), bytes);
    versions += game.service + '\t' + std::to_string(UpdatePackageVersion(server, game, digest)) + '\n';
    if (!bytes.empty()) checks += game.service + '\t' + std::to_string(bytes.size()) + '\t' + digest + '\n';
  }
  return {200, versions + checks, "text/plain"};
}

HttpResponse ServePackage(Server& server, const Game& game, const HttpRequest& request) {
  std::string bytes = ReadPackage(server, game);
  if (bytes.empty() || server.injectedFaults.Take("bundle", "", "gone")) return {404, ""};
  if (server.injectedFaults.Take("bundle", "", "other bytes")) bytes[bytes.size() / 2] ^= 1;
  HttpResponse answer{200, "", "application/octet-stream"};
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
  if (auto cut = server.injectedFaults.Take("bundle", "", "cut")) {
    answer.headers.emplace_back("Content-Length", std::to_string(bytes.size()));
    answer.headers.emplace_back("Connection", "close");
    bytes.resize(std::min<size_t>(cut->number, bytes.size()));
  }
  answer.body = std::move(bytes);
  return answer;
}

const Service gamePackagesService([](Server& server) {
  server.database.EnsureTable("bundles", "name TEXT PRIMARY KEY, version INTEGER, digest TEXT");
  server.clientSettings["assetBundleURL"] = server.WebUrl();
  server.AddHttpHandler("GET", packageUrlPath + "version.txt",
                        [&server](const HttpRequest&) { return ServeVersionList(server); });
  for (const Game& game : GamesWithPackage()) {
    server.AddHttpHandler("GET", packageUrlPath + game.service + "_game_scene.txt",
                          [&](const HttpRequest& request) { return ServePackage(server, game, request); });
  }
});

}  // namespace

}  // namespace plazio
