// portal --game 12000 --http 8080 --db portal.db --secret-file f [--speed n] [--letters file] [--control]
#include <csignal>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "portal/portal.h"

namespace plazio {
namespace {

volatile std::sig_atomic_t isOver = 0;

std::string FirstLine(const std::string& file) {
  std::ifstream in(file);
  std::string line;
  if (!std::getline(in, line)) throw std::runtime_error("cannot read " + file);
  return line;
}

int Run(int count, char** words) {
  PortalOptions options;
  options.gamePort = 12000;
  options.httpPort = 8080;
  options.database = "portal.db";
  options.seed = std::random_device()();
  options.greets = true;
  options.pictures = std::filesystem::path(words[0]).parent_path() / "../pictures";
  options.content = std::filesystem::path(words[0]).parent_path() / "../zips";
  options.log = [](const std::string& line) { std::fprintf(stderr, "%s\n", line.c_str()); };
  double speed = 1;
  bool control = false;
  for (int i = 1; i < count; ++i) {
    const std::string word = words[i];
    if (word == "--control") {
      control = true;
      continue;
    }
    if (i + 1 == count) throw std::runtime_error(word + " needs a value");
    const std::string value = words[++i];
    if (word == "--game")
      options.gamePort = std::stoi(value);
    else if (word == "--http")
      options.httpPort = std::stoi(value);
    else if (word == "--db")
      options.database = value;
    else if (word == "--secret-file")
      options.secret = FirstLine(value);
    else if (word == "--letters")  // in place of the post
      options.mail = [value](const std::string& address, const std::string& text) {
        std::ofstream(value, std::ios::app) << address << ": " << text << '\n';
      };
    else if (word == "--speed")
      speed = std::stod(value);
    else
      throw std::runtime_error("unknown option " + word);
  }
  const auto start = std::chrono::steady_clock::now();
  options.clock = [start, speed] {
    using namespace std::chrono;
    return start + duration_cast<steady_clock::duration>((steady_clock::now() - start) * speed);
  };
  Portal portal(options);
  if (control) {
    portal.hall.OnHttp("POST", "/control", [&](const HttpRequest& request) { return portal.Control(request); });
  }
  std::signal(SIGINT, [](int) { isOver = 1; });
  std::signal(SIGTERM, [](int) { isOver = 1; });
  std::printf("portal: game port %d, configuration at %s\n", portal.GamePort(), portal.ConfigUrl().c_str());
  std::fflush(stdout);
  while (!isOver) {
    portal.hall.doors.Wait(0.01);
    portal.Poll();
  }
  return 0;
}

}  // namespace
}  // namespace plazio

int main(int count, char** words) {
  try {
    return plazio::Run(count, words);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "portal: %s\n", error.what());
    return 1;
  }
}
