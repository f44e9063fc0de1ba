#include <CLI/CLI.hpp>
#include <fstream>

#include "app/app.h"
#include "engine/run/guarded.h"
#include "engine/run/window.h"

int main(int count, char** words) {
  plazio::AppOptions options;
  CLI::App line("The client of one game, or of all.", "plazio");
  line.add_option("game", options.game, "Tienlen, TienlenVS, Xito, Tuvo or Kimbo; AIO for all of them");
  line.add_option("--config", options.configUrl, "where its configuration is");
  line.add_option("--folder", options.folder, "where the device keeps what it keeps");
  line.add_option_function<std::string>(
      "--secret-file",
      [&](const std::string& file) {
        std::ifstream in(file);
        if (!std::getline(in, options.secret)) throw CLI::FileError::Missing(file);
      },
      "holds the secret that guests' sign-ups are signed with");
  CLI11_PARSE(line, count, words);
  return engine::Guarded("plazio", [&] {
    engine::Window window("Plazio");
    plazio::App app(options, window.Renderer());
    window.Run();
    return 0;
  });
}
