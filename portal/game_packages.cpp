// Serves what the all-in-one app downloads: a package for each game, and a list of the packages' versions.
#include <ranges>

#include "portal/channels.h"
#include "portal/digest.h"
#include "portal/read_file.h"
#include "portal/server.h"

namespace plazio {

namespace {

constexpr int assumedPackageVersion = 17;  // by apps that have not read the list yet
const std::string packageUrlPath = "/webgl/All-in-one-asset-bundle/Android08102019/";

auto GamesWithPackage() {
  return Games() | std::views::filter([](const Game& game) { return !game.packageName.empty(); });
}

std::string ReadPackage(const Server& server, const Game& game) {
  return ReadFileIfExists(std::filesystem::path(server.options.packageFolder) / (game.packageName + ".zip"));
}

// Increases the package's version if its digest changed.
void UpdatePackageVersion(Server& server, const Game& game, const std::string& digest) {
  server.database.Run(
      "INSERT INTO bundles VALUES(?, ?, ?) ON CONFLICT DO UPDATE SET "
      "version = version + (digest != excluded.digest), digest = excluded.digest",
      game.ownAppId, assumedPackageVersion, digest);
}

int PackageVersion(Server& server, const Game& game) {
  const int64_t version =
      server.database.QueryNumberOrZero("SELECT version FROM bundles WHERE name = ?", game.ownAppId);
  return version ? static_cast<int>(version) : assumedPackageVersion;
}

// The first part of the list has one line per game with the version of its package. The second part has one line per
// package with its size in bytes and its SHA-256 digest.
HttpResponse ServePackageList(Server& server) {
  std::string versions, digests;
  for (const Game& game : GamesWithPackage()) {
    const std::string bytes = ReadPackage(server, game);
    if (!bytes.empty()) {  // a missing package, for example during a build, keeps its version
      const std::string digest = HexDigest(EVP_sha256(), bytes);
      UpdatePackageVersion(server, game, digest);
      digests += game.ownAppId + '\t' + std::to_string(bytes.size()) + '\t' + digest + '\n';
    }
    versions += game.ownAppId + '\t' + std::to_string(PackageVersion(server, game)) + '\n';
  }
  return {200, versions + digests, "text/plain"};
}

HttpResponse ServePackage(Server& server, const Game& game, const HttpRequest& request) {
  std::string bytes = ReadPackage(server, game);
  if (bytes.empty() || server.simulatedFaults.missingDownloads.Take()) return {404, ""};
  if (server.simulatedFaults.damagedDownloads.Take()) bytes[bytes.size() / 2] ^= 1;
  HttpResponse response{200, "", "application/octet-stream"};
  response.headers.emplace_back("Accept-Ranges", "bytes");
  // "bytes=500-999" requests the bytes from 500 to 999, "bytes=500-" everything from 500.
  size_t first = 0, last = 0;
  const int numbersRead = std::sscanf(request.Header("Range").c_str(), "bytes=%zu-%zu", &first, &last);
  if (numbersRead > 0) {
    const bool hasLast = numbersRead == 2;
    const size_t size = bytes.size();
    if (first >= size || (hasLast && last < first)) return {416, ""};
    last = hasLast ? std::min(last, size - 1) : size - 1;
    bytes = bytes.substr(first, last - first + 1);
    response.status = 206;
    response.headers.emplace_back(
        "Content-Range", "bytes " + std::to_string(first) + "-" + std::to_string(last) + "/" + std::to_string(size));
  }
  if (auto sentBytes = server.simulatedFaults.cutDownloads.Take()) {
    response.headers.emplace_back("Content-Length", std::to_string(bytes.size()));
    response.headers.emplace_back("Connection", "close");
    bytes.resize(std::min<size_t>(*sentBytes, bytes.size()));
  }
  response.body = std::move(bytes);
  return response;
}

const ServiceRegistration gamePackagesService([](Server& server) {
  // One row per package. `name` is the game's ownAppId, not the name of the package.
  server.database.EnsureTable("bundles", "name TEXT PRIMARY KEY, version INTEGER, digest TEXT");
  server.clientSettings["assetBundleURL"] = server.WebUrl();
  server.AddHttpHandler("GET", packageUrlPath + "version.txt",
                        [&server](const HttpRequest&) { return ServePackageList(server); });
  for (const Game& game : GamesWithPackage()) {
    // The app requests the zip file by this name.
    server.AddHttpHandler("GET", packageUrlPath + game.ownAppId + "_game_scene.txt",
                          [&](const HttpRequest& request) { return ServePackage(server, game, request); });
  }
});

}  // namespace

}  // namespace plazio
