#include <unistd.h>

#include <CLI/CLI.hpp>

#include "app/app.h"
#include "engine/run/run_main.h"
#include "engine/run/window.h"

int main(int argc, char** argv) {
  // Programs that the app starts, such as a browser, must not inherit the files that are open now.
  constexpr unsigned firstOpenFile = 3;  // after standard input, output and error
  close_range(firstOpenFile, ~0u, CLOSE_RANGE_CLOEXEC);
  plazio::AppOptions options;
  CLI::App commandLine("The client of one game, or of all.", "plazio");
  commandLine.add_option("game", options.game,
                         "Tienlen, TienlenVS, Xito, Tuvo (Mau binh) or Kimbo (rummy); AIO for all of them");
  commandLine.add_option("--config", options.configUrl, "address of the configuration");
  commandLine.add_option("--folder", options.dataFolder, "folder for saved data");
  commandLine
      .add_option("--secret-file", options.requestSigningSecret,
                  "file with the secret with which the app signs its requests")
      ->transform(engine::ReadSecret);
  return engine::RunMain("plazio", [&] {
    CLI11_PARSE(commandLine, argc, argv);
    engine::Window window("Plazio");
    plazio::App app(options, window.Renderer());
    window.RunUntilQuit();
    return 0;
  });
}
