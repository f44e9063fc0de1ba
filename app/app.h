// The client: everything that lives as long as it does, made in the order in which each needs the others.
#pragma once
#include <memory>
#include <string>

struct SDL_Renderer;

namespace engine {
class Screen;
class Stage;
}  // namespace engine

namespace plazio {

struct AppOptions {
  std::string game = "Tienlen";  // which this build is: Tienlen, TienlenVS, Xito, Tuvo, Kimbo, or AIO for all
  std::string configUrl = "http://127.0.0.1:8080/config";
  std::string dataFolder;          // where the device keeps what it keeps; empty: the usual one
  std::string signingSecret = {};  // that guests' sign-ups are signed with; empty: the local portal's
};

class App {
 public:
  App(const AppOptions& options, SDL_Renderer* renderer);
  ~App();
  engine::Stage& GetStage();
  engine::Screen& GetScreen();

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace plazio
