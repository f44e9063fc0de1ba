// The client app. It creates the engine and its services, in the order of dependencies. LoadingScene.xml has the other
// objects that live as long as the app.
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
  // Tienlen, TienlenVS (two-player Tien len), Xito, Tuvo (Mau binh), Kimbo (rummy), or AIO for the all-in-one app.
  std::string game = "Tienlen";
  std::string configUrl = "http://127.0.0.1:8080/config";
  // Everything that the app saves is here. An empty string stands for a folder in the user's home.
  std::string dataFolder;
  // The secret with which the app signs its requests to the account service. An empty string stands for the
  // secret that a local portal expects.
  std::string requestSigningSecret = {};
};

class App {
 public:
  // Opens the first scene. The caller runs the frames with Window::RunUntilQuit or Stage::Step.
  App(const AppOptions& options, SDL_Renderer* renderer);
  ~App();
  engine::Stage& GetStage();
  engine::Screen& GetScreen();

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace plazio
