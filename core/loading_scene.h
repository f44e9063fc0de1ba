// The first scene. It prepares the app and opens the login scene.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class LoadingSceneManager : public Component {
 public:
  void OnCreated() override;
  void OnFirstFrame() override;

  Routine PlayIntroMovie(std::string fileName);  // unused; ends when the movie is over
  static inline Hook<void()> introPlayed;        // called after the intro movie; the analytics code sets it

 private:
  Routine OpenLoginSceneNextFrame();  // by then, all other objects of this scene are initialised
  FIELDS(LoadingSceneManager, Component)
};

// Lowers the frame rate while the app is in the background. The component outlives the scenes, because another scene
// may open before the player comes back to the app.
class BackgroundFrameRate : public SingletonDontDestroy<BackgroundFrameRate> {
 public:
  void OnPause(bool paused) override { Stage::current->maxFrameRate = paused ? 5 : 60; }
  FIELDS(BackgroundFrameRate, Component)
};

}  // namespace plazio
