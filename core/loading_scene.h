// The first scene: makes the app ready, and gives way to the login scene one frame later, when all that stands beside
// it has begun.
#pragma once
#include "engine/engine.h"

namespace plazio {

class LoadingSceneManager : public Component {
 public:
  void OnCreated() override;
  void OnFirstFrame() override { Start(GoOn()); }

  Routine PlayIntroMovie(std::string fileName);
  static inline Hook<void()> introPlayed;  // filled by those who count

 private:
  Routine GoOn();
  FIELDS(LoadingSceneManager, Component)
};

class LoadSceneOnClick : public Component {  // <Sprite.Button.LoadSceneOnClick sceneName="LobbyScene" …/>
 public:
  std::string sceneName;
  void OnActive() override;

 private:
  void OnClickLoadScene();
  FIELDS(LoadSceneOnClick, Component, sceneName)
};

}  // namespace plazio
