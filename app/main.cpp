#include <unistd.h>

#include <CLI/CLI.hpp>

#include "app/app.h"
#include "engine/run/run_main.h"
#include "engine/run/window.h"

int main(int count, char** words) {
  // Files that the app has inherited are closed with the app, even if a browser that it opened still runs.
  close_range(3, ~0u, CLOSE_RANGE_CLOEXEC);
  plazio::AppOptions options;
  CLI::App line("The client of one game, or of all.", "plazio");
  line.add_option("game", options.game, "Tienlen, TienlenVS, Xito, Tuvo or Kimbo; AIO for all of them");
  line.add_option("--config", options.configUrl, "where its configuration is");
  line.add_option("--folder", options.dataFolder, "where the device keeps what it keeps");
  line.add_option("--secret-file", options.signingSecret, "holds the secret that guests' sign-ups are signed with")
      ->transform(engine::ReadSecret);
  return engine::RunMain("plazio", [&] {
    CLI11_PARSE(line, count, words);
    engine::Window window("Plazio");
    plazio::App app(options, window.Renderer());
    window.Run();
    return 0;
  });
}
