// The portal's program. --help lists its options.
#include <CLI/CLI.hpp>
#include <algorithm>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "engine/run/run_main.h"
#include "portal/file_lock.h"
#include "portal/portal.h"
#include "portal/rooms.h"

namespace plazio {
namespace {

volatile std::sig_atomic_t isStopRequested = 0;

// Writes each message as one line, even if a player's name in it has line breaks. Stops after 10 MB, so that nobody can
// fill the disk.
struct LimitedLog {
  void operator()(std::string line) {
    constexpr size_t most = 10 << 20;
    if (writtenBytes > most) return;
    std::ranges::replace_if(
        line, [](unsigned char letter) { return std::iscntrl(letter); }, '?');
    writtenBytes += line.size() + 1;
    std::fprintf(stderr, "%s\n",
                 writtenBytes > most ? "No more is noted until the portal starts again." : line.c_str());
  }
  size_t writtenBytes = 0;
};

int RunDevtool(int count, char** words) {
  PortalOptions options;
  options.gamePort = 12000;
  options.httpPort = 8080;
  options.databaseFile = "portal.db";
  options.hasWelcomePopups = true;
  options.allowsSeqOnAnyMessage = true;
  options.hasRateLimits = true;
  options.pictureFolder = std::filesystem::path(words[0]).parent_path() / "../pictures";
  options.packageFolder = std::filesystem::path(words[0]).parent_path() / "../zips";
  options.log = LimitedLog();
  bool control = false;
  CLI::App line("The local portal, with all its servers.", "portal");
  line.add_option("--game", options.gamePort, "port of the game server");
  line.add_option("--http", options.httpPort, "port of everything else");
  line.add_option("--db", options.databaseFile, "file of the database");
  line.add_flag("--control", control, "faults can be ordered at /control");
  line.add_option("--secret-file", options.signingSecret, "holds the secret that requests of apps are signed with")
      ->transform(engine::ReadSecret);
  line.add_option_function<std::string>(
      "--letters",
      [&](const std::string& file) {
        options.sendEmail = [file](const std::string& address, const std::string& text) {
          std::ofstream(file, std::ios::app) << address << ": " << text << '\n';
        };
      },
      "file that takes letters in place of the post");
  std::optional<FileLock> windows;  // unlocked after the portal has ended; a waiting ./play then starts a new one
  line.add_option_function<std::string>(
      "--windows", [&](const std::string& file) { windows.emplace(file); },
      "file that each window has locked, shared; without any the portal ends");
  CLI11_PARSE(line, count, words);
  Portal portal(options);
  if (control) {
    portal.server.AddHttpHandler("POST", "/control",
                                 [&](const HttpRequest& request) { return portal.HandleFaultRequest(request); });
  }
  std::signal(SIGINT, [](int) { isStopRequested = 1; });
  std::signal(SIGTERM, [](int) { isStopRequested = 1; });
  std::printf("portal: game port %d, configuration at %s\n", portal.GamePort(), portal.ConfigUrl().c_str());
  std::fflush(stdout);
  // The portal ends when all windows are closed, but plays running hands to their end first. So players who restart
  // soon find their seat again, and nobody escapes a loss by closing the window.
  const auto isInHand = [&](const auto& session) { return portal.server.rooms->IsInHand(session.first); };
  const auto isDeserted = [&] {
    return windows && std::ranges::none_of(portal.server.sessions, isInHand) && windows->TryLock();
  };
  while (!isStopRequested && !isDeserted()) {
    portal.server.sockets.Wait(0.01);
    portal.Poll();
  }
  // ./play takes the portal for running as long as its log, which is stdout, is locked. So unlock that before
  // `windows`, for which a new ./play may be waiting.
  std::fclose(stdout);
  return 0;
}

}  // namespace
}  // namespace plazio

int main(int count, char** words) {
  return engine::RunMain("portal", [&] { return plazio::RunDevtool(count, words); });
}
