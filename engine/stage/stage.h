// The stage holds all objects. It has the clock, runs the frames and changes the scenes.
#pragma once
#include <map>
#include <typeindex>

#include "engine/stage/component.h"
#include "engine/stage/log.h"

namespace engine {

double GameTime();  // game seconds since the start, as of this frame; see Stage::timeScale
double RealTime();  // real seconds since the start, as of this frame; without scene loading and background time
float DeltaTime();  // game seconds since the last frame
uint64_t FrameNumber();
constexpr double clockTolerance = 1e-6;  // seconds; the sum of many frame times has rounding errors

// ---- what a routine can await, besides routines and tweens; each wait lasts at least until the next frame
struct NextFrame : Wait {
  bool IsOver() override { return true; }
};
struct GameTimeDelay : Wait {  // co_await 0.3s
  explicit GameTimeDelay(Seconds time) : end(GameTime() + time.count()) {}
  bool IsOver() override { return GameTime() + clockTolerance >= end; }
  double end;
};
struct RealTimeDelay : Wait {  // counts RealTime(), so it also ends while the game time is stopped
  explicit RealTimeDelay(Seconds time) : end(RealTime() + time.count()) {}
  bool IsOver() override { return RealTime() + clockTolerance >= end; }
  double end;
};
template <std::predicate Condition> struct Until : Wait {  // checks the condition once per frame
  explicit Until(Condition condition) : condition(std::move(condition)) {}
  bool IsOver() override { return condition(); }
  Condition condition;
};
template <class Rep, class Period>
auto Routine::promise_type::await_transform(std::chrono::duration<Rep, Period> time) {
  return await_transform(GameTimeDelay(time));
}

class Stage {
 public:
  Stage();
  ~Stage();
  static inline Stage* current = nullptr;

  // Runs one frame: frameBegan, OnFirstFrame, OnFrame, delayed calls, routines, tweens, destruction of objects, scene
  // change, updatesEnded. Screen draws afterwards.
  void Step(Seconds unscaledTime = 1s / 60.0);
  void RunFor(Seconds unscaledTime);  // for tests: runs frames of 1/60 s for this time
  Event<> frameBegan;                 // input and web responses are handled here
  Event<> updatesEnded;               // layouts place objects here, before they are drawn

  // At the end of this frame, builds the new scene, destroys the old one and activates the new one. If the new one
  // cannot be built, the old one stays. Only the last call in a frame counts.
  void LoadScene(std::string name);
  Event<const std::string&> onSceneLoaded;  // fires after OnCreated of all components, before OnActive
  std::function<void(const std::string& name, Object& root)> buildScene;  // fills the root of a new scene
  const std::string& SceneName() const { return sceneRoot_->name; }
  // World positions are positions on the screen in design pixels, times this factor. Both roots have it as their scale.
  // Each new scene begins with 1.
  void SetWorldUnitsPerDesignPixel(float factor);
  float WorldUnitsPerDesignPixel() const { return sceneRoot_->scale.x; }

  void SetAppInBackground(bool isInBackground);  // calls OnPause of active components, if this is a change
  Event<> windowFocusGained;                     // for example when the player returns from the browser
  void Quit();                                   // calls OnQuit of active components; they get no more frames
  bool hasQuit = false;                          // set by Quit; the window closes then
  double timeScale = 1;                          // game seconds in a real second; 0 stops the game time
  int maxFrameRate = 60;                         // frames per second; the window runs fewer while nothing moves

  Object& SceneRoot() { return *sceneRoot_; }
  Object& PersistentRoot() { return *persistentRoot_; }  // its objects stay when the scene changes
  Object* Find(std::string_view name) const;             // also finds inactive objects; null if there is none
  std::vector<Ref<Object>> FindActiveByTag(std::string_view tag) const;
  // Calls `f` with each T in the trees of both roots. Unlike Object::ForEachInTree, skips inactive objects by default.
  template <class T, class F> void ForEach(F&& f, bool includeInactive = false) const {
    sceneRoot_->ForEachInTree<T>(f, includeInactive);
    persistentRoot_->ForEachInTree<T>(f, includeInactive);
  }

  // The singleton is destroyed with the stage.
  template <class T> T& GetOrCreateSingleton() {
    auto& singleton = singletons_[typeid(T)];
    if (!singleton) singleton = std::make_shared<T>();
    return *static_cast<T*>(singleton.get());
  }

  TweenRunner tweenRunner;
  std::vector<Ref<Component>> componentsWithDebugGui;  // DebugGui removes inactive ones

 private:
  friend class Component;
  friend class Object;
  friend class RunningRoutine;
  friend double GameTime();
  friend double RealTime();
  friend float DeltaTime();
  friend uint64_t FrameNumber();
  struct RoutineEntry {
    uint32_t id;
    Ref<Component> starter;
    Routine routine;
    uint64_t lastRunInFrame;  // a frame number
    bool stopped = false;
  };
  struct DelayedCall {
    HandlerKey key;  // identifies the method to call, for Component::CancelCalls
    Ref<Component> owner;
    double dueAtGameTime;
    double secondsBetweenCalls;  // 0 for a single call
    std::function<void()> call;
    uint64_t handledInFrame;  // when the call was added or last made; it is not made again in the same frame
  };
  struct DelayedDestroy {
    Ref<Object> object;
    double dueAtGameTime;
  };

  void RunRoutineToNextWait(size_t index);       // marks the routine as stopped if it ends
  static void StopRoutine(RoutineEntry& entry);  // also destroys the coroutine with its local variables
  void StopRoutinesStartedBy(const Component* starter);
  void StopOrphanedRoutines();  // if their starter, or a component whose method they run, is destroyed
  void UpdateComponents();
  void RunDelayedCalls();
  void RunRoutines();
  void DestroyDueObjects();
  void DeleteDestroyedObjects();  // frees the memory of destroyed objects and components
  void ChangeScene();

  std::map<std::type_index, std::shared_ptr<void>> singletons_;  // declared before the roots, to outlive all objects
  std::unique_ptr<Object> sceneRoot_, persistentRoot_;
  std::string nextSceneName_;  // empty if no scene change is due
  std::vector<RoutineEntry> routines_;
  std::vector<DelayedCall> delayedCalls_;
  std::vector<Ref<Component>> componentsToUpdate_;  // get OnFirstFrame and OnFrame
  std::vector<DelayedDestroy> delayedDestroys_;
  std::vector<std::unique_ptr<Object>> destroyedObjects_;  // freed at the end of the frame
  std::vector<std::unique_ptr<Component>> destroyedComponents_;
  bool isInFrame_ = false, isAppInBackground_ = false;
  double gameTime_ = 0, realTime_ = 0;
  float frameTime_ = 0;
  uint64_t frameNumber_ = 0;
  uint32_t lastRoutineId_ = 0;
};

}  // namespace engine
