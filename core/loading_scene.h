// The first scene: makes the app ready, and gives way to the login scene one frame later, when all that stands beside
// it has begun.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class LoadingSceneManager : public Component {
 public:
  void OnCreated() override;
  void OnFirstFrame() override { Start(OpenLoginScene()); }

  Routine PlayIntroMovie(std::string fileName);
  static inline Hook<void()> introPlayed;  // filled by those who count

 private:
  Routine OpenLoginScene();
  FIELDS(LoadingSceneManager, Component)
};

// Few frames while nobody looks. It belongs to no scene: the one that the app returns to may be another.
class FrameRate : public SingletonDontDestroy<FrameRate> {
 public:
  void OnPause(bool paused) override { Stage::current->frameRate = paused ? 5 : 60; }
  FIELDS(FrameRate, Component)
};

}  // namespace plazio
