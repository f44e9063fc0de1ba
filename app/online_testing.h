// For tests: the whole client and the whole portal in one process. Game time is what both sides go by.
#pragma once
#include <gtest/gtest.h>

#include <filesystem>

#include "app/testing.h"
#include "engine/content/packages.h"
#include "portal/portal.h"

namespace plazio {

struct AppOnline {
  explicit AppOnline(PortalOptions options = {}) : portal(WithClock(std::move(options))) {}
  ~AppOnline() { std::filesystem::remove_all(folder); }

  std::unique_ptr<AppDriver> StartApp(const std::string& game = "Tienlen") {  // with what the last one has kept
    return std::make_unique<AppDriver>(AppOptions{.game = game, .configUrl = portal.ConfigUrl(), .folder = folder},
                                       [this] { Pace(); });
  }
  void Pace() {  // before each frame; sockets get a moment of real time
    if (!isHeld) now += std::chrono::microseconds(1000000 / 60);
    const auto arrived = std::chrono::steady_clock::now() + std::chrono::microseconds(300);
    while (std::chrono::steady_clock::now() < arrived) portal.Poll();
  }

  std::chrono::steady_clock::time_point now = std::chrono::steady_clock::now();
  bool isHeld = false;  // the portal's time stands still
  Portal portal;
  const std::string folder = testing::TempDir() + "plazio-app-" + std::to_string(getpid());

 private:
  PortalOptions WithClock(PortalOptions options) {
    options.clock = [this] { return now; };
    options.content = Packages::BesideProgram() + "/../zips";
    return options;
  }
};

}  // namespace plazio
