// Routines: coroutines that run over many frames. Component::Start starts them. They must take arguments by value, and
// must not be lambdas with captures: references and captures may be invalid after the first wait.
#pragma once
#include <chrono>
#include <concepts>
#include <coroutine>
#include <exception>
#include <utility>

#include "engine/stage/ref.h"

namespace engine {

class Wait {  // what a routine can await
 public:
  virtual ~Wait() = default;
  virtual void Begin() {}     // called when a routine begins to wait
  virtual bool IsOver() = 0;  // called once per frame, from the next frame on
};

class [[nodiscard]] Routine {
 public:
  struct promise_type;
  using Handle = std::coroutine_handle<promise_type>;

  Routine() = default;
  Routine(Routine&& other) noexcept : handle_(std::exchange(other.handle_, {})) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(handle_, other.handle_);
    return *this;
  }
  ~Routine();  // a routine that is running is destroyed at its next wait

  // Resumes the routine, even if its current wait is not over. Returns false if the routine ended, or if a component
  // whose method it runs is destroyed. Usually, only the stage calls this.
  bool RunToNextWait() { return RunToNextWait(handle_); }
  static bool RunToNextWait(Handle handle);  // for a Routine that may move or be destroyed while it runs

  bool HasEnded() const { return !handle_ || handle_.done(); }
  // False if the routine ended, or if a component whose method it runs is destroyed.
  bool CanEverResume() const { return CanEverResume(handle_); }
  bool IsWaiting() const;  // false as soon as the wait is over, even before the routine is resumed
  Handle Get() const { return handle_; }

 private:
  explicit Routine(Handle handle) : handle_(handle) {}
  static bool CanEverResume(Handle handle);
  Handle handle_;
};

// A routine, the routine that it awaits, and so on form a chain. The outermost one, the root, stores the innermost one
// and its wait. A step runs from one wait to the next.
struct Routine::promise_type {
  // For a method, the first argument is the component. g++ 12 ignores constrained constructors here, so this one takes
  // any arguments, and FindMethodOwner looks for the component.
  template <class... Args>
  promise_type(Args&&... args) : methodOwner(FindMethodOwner(args...)), isComponentMethod(methodOwner) {}

  Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  void return_void() {}
  // The routine that awaits this one throws the exception again. Without such a routine, RunToNextWait does.
  void unhandled_exception() { error = std::current_exception(); }

  auto final_suspend() noexcept {  // continues with the routine that awaits this one
    struct ResumeAwaitingRoutine : std::suspend_always {
      void await_suspend(Handle ended) noexcept {
        Handle outer = ended.promise().awaitingRoutine;
        if (!outer) return;
        promise_type& root = outer.promise().RootOfChain();
        root.innermostRoutine = outer;
        root.stepContinues = true;
      }
    };
    return ResumeAwaitingRoutine{};
  }

  template <std::derived_from<Wait> W> auto await_transform(W wait) {
    struct WaitAwaiter {
      W wait;
      Handle waitingRoutine = {};
      bool await_ready() { return false; }  // each wait lasts at least until the next frame
      void await_suspend(Handle routine) {
        waitingRoutine = routine;
        promise_type& root = routine.promise().RootOfChain();
        root.innermostRoutine = routine;
        root.innermostWait = &wait;
        wait.Begin();
      }
      auto await_resume() {
        auto errorOfIsOver = std::exchange(waitingRoutine.promise().error, {});
        if (errorOfIsOver) std::rethrow_exception(errorOfIsOver);
        if constexpr (requires { wait.Result(); }) return wait.Result();
      }
    };
    return WaitAwaiter{std::move(wait)};
  }

  template <class Rep, class Period>
  auto await_transform(std::chrono::duration<Rep, Period> time);  // co_await 0.3s; defined in stage.h

  auto await_transform(Routine child) {
    struct RoutineAwaiter {
      Routine child;
      bool await_ready() { return child.HasEnded(); }
      void await_suspend(Handle parent) {
        promise_type& root = parent.promise().RootOfChain();
        promise_type& childPromise = child.Get().promise();
        childPromise.awaitingRoutine = parent;
        // The child may already be waiting, if other code resumed it before. Otherwise its first step runs now, unless
        // the root's Routine object was destroyed during this step.
        root.innermostRoutine = childPromise.innermostRoutine ? childPromise.innermostRoutine : child.Get();
        root.innermostWait = childPromise.innermostWait;
        root.stepContinues = !root.innermostWait && !root.destroyAfterStep;
      }
      void await_resume() {
        const Handle ended = child.Get();
        if (ended && ended.promise().error) std::rethrow_exception(ended.promise().error);
      }
    };
    return RoutineAwaiter{std::move(child)};
  }

  promise_type& RootOfChain() {
    promise_type* root = this;
    while (root->awaitingRoutine) root = &root->awaitingRoutine.promise();
    return *root;
  }

  Ref<const Entity> methodOwner;  // the component whose method this routine is, if any
  bool isComponentMethod;         // stays true when the component is destroyed
  Handle awaitingRoutine;         // the routine that awaits this one; may be null
  std::exception_ptr error;       // thrown by this routine, or by IsOver of its wait
  // Used only in the root of a chain:
  Handle innermostRoutine;        // null before the first step
  Wait* innermostWait = nullptr;  // null before the first wait and during a step
  bool stepContinues = false;     // RunToNextWait continues with the new `innermostRoutine`
  bool isRunning = false;
  bool destroyAfterStep = false;  // the Routine object was destroyed during the step; RunToNextWait frees the coroutine

 private:
  static const Entity* FindMethodOwner() { return nullptr; }
  template <class Self, class... Args> static const Entity* FindMethodOwner(Self& self, Args&...) {
    if constexpr (std::derived_from<Self, Entity>) {
      return &self;
    } else {
      return nullptr;
    }
  }
};

}  // namespace engine
