// The first scene. It prepares the app, and opens the login scene one frame later, when all its other objects have been
// initialised.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

// Prepares the app, and then opens the login scene.
class LoadingSceneManager : public Component {
 public:
  void OnCreated() override;     // clears MyInfo, keeps the screen on, and applies the stored sound volume
  void OnFirstFrame() override;  // sets the game of the label styles, and starts OpenLoginScene

  Routine PlayIntroMovie(std::string fileName);  // ends when the movie is over; not used by the app
  static inline Hook<void()> introPlayed;        // called after the intro movie; the analytics code sets it

 private:
  Routine OpenLoginScene();
  FIELDS(LoadingSceneManager, Component)
};

// Lowers the frame rate while the app is in the background. It outlives the scenes, because the app can return to
// another scene.
class BackgroundFrameRate : public SingletonDontDestroy<BackgroundFrameRate> {
 public:
  void OnPause(bool paused) override { Stage::current->maxFrameRate = paused ? 5 : 60; }
  FIELDS(BackgroundFrameRate, Component)
};

}  // namespace plazio
