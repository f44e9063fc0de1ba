// The portal's program. --help lists its options.
#include <CLI/CLI.hpp>
#include <algorithm>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <ranges>

#include "engine/run/run_main.h"
#include "portal/file_lock.h"
#include "portal/portal.h"
#include "portal/rooms.h"

namespace plazio {
namespace {

volatile std::sig_atomic_t isStopRequested = 0;

// Writes each message as one line, even if a player's name in it has line breaks. Stops after 10 MB, so that nobody can
// fill the disk.
struct StderrLogWithSizeLimit {
  void operator()(std::string line) {
    constexpr size_t maxBytes = 10 << 20;
    if (writtenBytes > maxBytes) return;
    std::ranges::replace_if(
        line, [](unsigned char character) { return std::iscntrl(character); }, '?');
    writtenBytes += line.size() + 1;
    if (writtenBytes > maxBytes) line = "The log is full. Logging continues when the portal is restarted.";
    std::fprintf(stderr, "%s\n", line.c_str());
  }
  size_t writtenBytes = 0;
};

PortalOptions DefaultOptions(const std::filesystem::path& program) {
  PortalOptions options;
  options.gamePort = 12000;
  options.httpPort = 8080;
  options.databaseFile = "portal.db";
  options.hasDailyGoldAndPopups = true;
  options.echoesUnneededSequenceNumbers = true;
  options.limitsRequestRate = true;
  options.promotionPictureFolder = program.parent_path() / "../pictures";
  options.packageFolder = program.parent_path() / "../zips";
  options.log = StderrLogWithSizeLimit();
  return options;
}

// Runs until a signal stops the process, or until all windows are closed and no hand is in progress. The portal waits
// for the end of hands so that players who restart the app soon find their seat again, and nobody avoids a loss by
// closing the window.
void RunUntilStopped(Portal& portal, std::optional<FileLock>& openWindowsLock) {
  const auto isHandInProgress = [&] {
    return std::ranges::any_of(std::views::keys(portal.server.sessions),
                               [&](int64_t account) { return portal.server.rooms->IsInHand(account); });
  };
  constexpr double maxWaitSeconds = 0.01;
  while (!isStopRequested) {
    const bool isUnused = openWindowsLock && !isHandInProgress() && openWindowsLock->TryLock();
    if (isUnused) return;
    portal.server.sockets.WaitUntilPollIsNeeded(maxWaitSeconds);
    portal.Poll();
  }
}

int RunPortal(int argumentCount, char** arguments) {
  PortalOptions options = DefaultOptions(arguments[0]);
  bool allowsFaultRequests = false;
  CLI::App app("The local portal, which replaces all servers of the apps.", "portal");
  app.add_option("--game", options.gamePort, "port of the game server");
  app.add_option("--http", options.httpPort, "port for all HTTP requests");
  app.add_option("--db", options.databaseFile, "database file");
  app.add_flag("--control", allowsFaultRequests, "allows tests to inject faults through /control");
  app.add_option("--secret-file", options.requestSigningSecret,
                 "file with the secret with which the apps sign their requests")
      ->transform(engine::ReadSecret);
  app.add_option_function<std::string>(
      "--emails",
      [&](const std::string& file) {
        options.sendEmail = [file](const std::string& address, const std::string& text) {
          std::ofstream(file, std::ios::app) << address << ": " << text << '\n';
        };
      },
      "file to which emails are written instead of sending them");
  // The portal can lock this file only when all windows are closed. When it ends, it releases the lock, and a waiting
  // ./play starts a new portal.
  std::optional<FileLock> openWindowsLock;
  app.add_option_function<std::string>(
      "--windows", [&](const std::string& file) { openWindowsLock.emplace(file); },
      "file on which each open window holds a shared lock; the portal ends when all windows are closed");
  CLI11_PARSE(app, argumentCount, arguments);
  Portal portal(options);
  if (allowsFaultRequests) {
    portal.server.AddHttpHandler("POST", "/control",
                                 [&](const HttpRequest& request) { return portal.CauseRequestedFault(request); });
  }
  std::signal(SIGINT, [](int) { isStopRequested = 1; });
  std::signal(SIGTERM, [](int) { isStopRequested = 1; });
  std::printf("portal: game port %d, configuration at %s\n", portal.GamePort(), portal.ConfigUrl().c_str());
  std::fflush(stdout);
  RunUntilStopped(portal, openWindowsLock);
  // For ./play, a locked log file means that a portal is running. stdout holds this lock, so close it before
  // `openWindowsLock` is released. Otherwise a waiting ./play could connect its client to this portal, which is ending.
  std::fclose(stdout);
  return 0;
}

}  // namespace
}  // namespace plazio

int main(int argumentCount, char** arguments) {
  return engine::RunMain("portal", [&] { return plazio::RunPortal(argumentCount, arguments); });
}
