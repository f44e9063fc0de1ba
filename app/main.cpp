// plazio [GAME] [--config URL] [--folder DIR] [--secret-file F]
#include <cstdio>
#include <fstream>

#include "app/app.h"
#include "engine/run/window.h"

namespace plazio {
namespace {

std::string FirstLine(const std::string& file) {
  std::ifstream in(file);
  std::string line;
  if (!std::getline(in, line)) throw std::runtime_error("cannot read " + file);
  return line;
}

int Run(int count, char** words) {
  AppOptions options;
  for (int i = 1; i < count; ++i) {
    const std::string word = words[i];
    if (!word.starts_with("--")) {
      options.game = word;
      continue;
    }
    if (i + 1 == count) throw std::runtime_error(word + " needs a value");
    const std::string value = words[++i];
    if (word == "--config") {
      options.configUrl = value;
    } else if (word == "--folder") {
      options.folder = value;
    } else if (word == "--secret-file") {
      options.secret = FirstLine(value);
    } else {
      throw std::runtime_error("unknown option " + word);
    }
  }
  engine::Window window("Plazio");
  App app(options, window.Renderer());
  window.Run();
  return 0;
}

}  // namespace
}  // namespace plazio

int main(int count, char** words) {
  try {
    return plazio::Run(count, words);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "plazio: %s\n", error.what());
    return 1;
  }
}
