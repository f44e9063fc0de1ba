// The stage: clock, frame, scenes, and what can be found on it.
#pragma once
#include <map>
#include <typeindex>

#include "engine/stage/component.h"
#include "engine/stage/log.h"

namespace engine {

double GameTime();  // game seconds since the start, as of this frame
double RealTime();  // the same, whatever the time scale
float FrameTime();  // game seconds since the last frame
uint64_t FrameNumber();

// ---- waits of routines, beside routines, motions and what Start returns; each lasts at least until the next frame
struct NextFrame : Wait {
  bool IsOver() override { return true; }
};
struct Pause : Wait {  // co_await 0.3s
  explicit Pause(Seconds time) : end(GameTime() + time.count()) {}
  bool IsOver() override { return GameTime() + 1e-6 >= end; }
  double end;
};
struct RealTimePause : Wait {  // goes on while the game's time stands still
  explicit RealTimePause(Seconds time) : end(RealTime() + time.count()) {}
  bool IsOver() override { return RealTime() + 1e-6 >= end; }
  double end;
};
template <std::predicate Condition> struct Until : Wait {
  explicit Until(Condition condition) : condition(std::move(condition)) {}
  bool IsOver() override { return condition(); }
  Condition condition;
};
template <class Rep, class Period>
auto Routine::promise_type::await_transform(std::chrono::duration<Rep, Period> time) {
  return await_transform(Pause(time));
}

class Stage {
 public:
  Stage();
  ~Stage();
  static inline Stage* current = nullptr;

  // One frame: input and web answers, OnFirstFrame, OnFrame, delayed calls, routines, motions, what was destroyed
  // goes, scene change. Screen draws afterwards.
  void Step(Seconds time = 1s / 60.0);
  void Advance(Seconds time);  // as many frames as fit: for tests
  Event<> frameBegan;          // where input and answers from outside come in
  Event<> frameEnds;           // where layouts put things in their place, before they are drawn

  // At the end of this frame: the new scene is built, the old one goes, the new one wakes. When it cannot be built, the
  // old one stays. Asked for twice in a frame, the last one counts.
  void LoadScene(std::string name);
  Event<const std::string&> onSceneLoaded;  // after OnCreated of all, before OnActive
  std::function<void(const std::string& name, Object& root)> buildScene;
  const std::string& SceneName() const { return sceneRoot_->name; }
  void SetUnitsPerPixel(float unit);  // world units in a design pixel, for everything shown

  void SetPaused(bool paused);  // OnPause of all active components, when it changes
  Event<> windowFocusGained;    // to the app's window, as from a page in the browser
  void Quit();                  // OnQuit of all; no further step runs, and the window ends when this is set
  bool hasQuit = false;
  double timeScale = 1;
  int frameRate = 60;  // frames a second, at most: the window runs fewer while nothing moves

  Object& SceneRoot() { return *sceneRoot_; }
  Object& PersistentRoot() { return *persistentRoot_; }  // what no scene change touches
  Object* Find(std::string_view name) const;
  std::vector<Ref<Object>> FindActiveByTag(std::string_view tag) const;
  template <class T, class F> void ForEach(F&& f, bool inactiveToo = false) const {
    sceneRoot_->ForEachInChildren<T>(f, inactiveToo);
    persistentRoot_->ForEachInChildren<T>(f, inactiveToo);
  }

  // The one object of a class that belongs to this run: made when it is first asked for, gone with the stage.
  template <class T> T& GetOrCreate() {
    auto& one = singletons_[typeid(T)];
    if (!one) one = std::make_shared<T>();
    return *static_cast<T*>(one.get());
  }

  TweenRunner tweenRunner;
  std::vector<Ref<Component>> debugPanels;  // those with an OnDebugGui; mostly there are none

 private:
  friend class Component;
  friend class Object;
  friend class RunningRoutine;
  friend double GameTime();
  friend double RealTime();
  friend float FrameTime();
  friend uint64_t FrameNumber();
  struct RoutineEntry {
    uint32_t id;
    Ref<Component> host;
    Routine routine;
    uint64_t lastFrame;  // the frame of its last step
    bool stopped = false;
  };
  struct Call {
    HandlerKey key;
    Ref<Component> owner;
    double due, period;
    std::function<void()> call;
    uint64_t lastFrame;
  };
  struct DelayedDestroy {
    Ref<Object> object;
    double due;
  };

  void StepRoutine(size_t index);
  static void Stop(RoutineEntry& job);
  void StopRoutinesOf(const Component* host);
  void StopOrphanedRoutines();  // whose host, or a component whose operation they run, is gone
  void UpdateComponents();
  void RunDelayedCalls();
  void RunRoutines();
  void DeleteDestroyedObjects();
  void ChangeScene();

  std::map<std::type_index, std::shared_ptr<void>> singletons_;  // outlives what stands on the stage
  std::unique_ptr<Object> sceneRoot_, persistentRoot_;
  std::string nextScene_;
  std::vector<RoutineEntry> routines_;
  std::vector<Call> delayedCalls_;
  std::vector<Ref<Component>> updatedComponents_;  // whose steps run
  std::vector<DelayedDestroy> delayedDestroys_;
  std::vector<std::unique_ptr<Object>> destroyedObjects_;  // dead; their memory goes at the end of the frame
  std::vector<std::unique_ptr<Component>> destroyedComponents_;
  bool isInFrame_ = false, paused_ = false;
  double gameTime_ = 0, realTime_ = 0;
  float frameTime_ = 0;
  uint64_t frameNumber_ = 0;
  uint32_t lastRoutineId_ = 0;
};

}  // namespace engine
