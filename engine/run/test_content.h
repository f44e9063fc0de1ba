// What test scenes show of the app: the package "core", as the build lays it out beside them.
#pragma once
#include <string>

namespace engine {

class Screen;

std::string ReadCore(const std::string& path);  // "texts.tsv"
void LoadCore(Screen& screen);                  // its sprites, fonts and text styles

}  // namespace engine
