// The content of each game, for the app that offers them all, and the file that says which versions there are.
#include "portal/digest.h"
#include "portal/files.h"
#include "portal/hall.h"

namespace plazio {

namespace {

constexpr int firstVersion = 17;  // what apps take for the server's until they have read it
const std::string folder = "/webgl/All-in-one-asset-bundle/Android08102019/";

struct Bundle {
  const char *name, *package;
};
constexpr Bundle bundles[] = {{"xito", "xito"}, {"tienlen", "tienlen"}, {"tuvo", "maubinh"}, {"kimbo", "rummy"}};

std::string Load(const Hall& hall, const Bundle& bundle) {
  return ReadFile(std::filesystem::path(hall.options.content) / (std::string(bundle.package) + ".zip"));
}

int VersionOf(Hall& hall, const Bundle& bundle, const std::string& digest) {  // it rises whenever the content changes
  hall.database.Run(
      "INSERT INTO bundles VALUES(?, ?, ?) ON CONFLICT DO UPDATE SET "
      "version = version + (digest != excluded.digest), digest = excluded.digest",
      bundle.name, firstVersion, digest);
  return static_cast<int>(hall.database.Number("SELECT version FROM bundles WHERE name = ?", bundle.name));
}

// Four lines with the versions, then four with what a download has to be: its size and its SHA-256.
HttpAnswer Versions(Hall& hall) {
  std::string versions, checks;
  for (const Bundle& bundle : bundles) {
    const std::string bytes = Load(hall, bundle), digest = Digest(EVP_sha256(), bytes), name = bundle.name;
    versions += name + '\t' + std::to_string(VersionOf(hall, bundle, digest)) + '\n';
    if (!bytes.empty()) checks += name + '\t' + std::to_string(bytes.size()) + '\t' + digest + '\n';
  }
  return {200, versions + checks, "text/plain"};
}

HttpAnswer Content(Hall& hall, const Bundle& bundle, const HttpRequest& request) {
  std::string bytes = Load(hall, bundle);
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
  for (const Bundle& bundle : bundles) {
    hall.OnHttp("GET", folder + bundle.name + "_game_scene.txt",
                [&](const HttpRequest& request) { return Content(hall, bundle, request); });
  }
});

}  // namespace

}  // namespace plazio
