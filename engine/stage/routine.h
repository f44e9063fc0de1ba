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
  virtual bool IsOver() = 0;  // called once a frame, from the next frame on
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

  // Runs to the next wait, even if the present wait is not over. Returns false if the routine has ended, or if a
  // component whose method it runs is destroyed. The stage calls this; other code can, too.
  bool Resume() { return Resume(handle_); }
  static bool Resume(Handle handle);  // for a routine whose Routine object may move or be destroyed meanwhile

  bool HasEnded() const { return !handle_ || handle_.done(); }
  // Returns false if the routine has ended, or if a component whose method it runs is destroyed. Ignores the wait.
  bool CanEverResume() const { return CanEverResume(handle_); }
  bool HasUnfinishedWait() const;  // false once the wait is over, even if the routine has not been resumed yet
  Handle Get() const { return handle_; }

 private:
  explicit Routine(Handle handle) : handle_(handle) {}
  static bool CanEverResume(Handle handle);
  Handle handle_;
};

// Routines that await each other form a chain. Its outermost one, the root, stores the innermost one and its wait.
struct Routine::promise_type {
  // For a method, the first argument is the component. g++ 12 ignores constrained constructors here, so this one takes
  // any arguments, and ComponentOf looks for the component.
  template <class... Args>
  promise_type(Args&&... args) : component(ComponentOf(args...)), isComponentMethod(component) {}

  Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { error = std::current_exception(); }

  auto final_suspend() noexcept {  // continues with the routine that awaits this one
    struct ResumeParent : std::suspend_always {
      void await_suspend(Handle self) noexcept {
        Handle parent = self.promise().parent;
        if (!parent) return;
        promise_type& root = parent.promise().Root();
        root.innermost = parent;
        root.resumesAgain = true;
      }
    };
    return ResumeParent{};
  }

  template <std::derived_from<Wait> W> auto await_transform(W wait) {
    struct Awaiter {
      W wait;
      Handle self = {};
      bool await_ready() { return false; }  // each wait lasts at least until the next frame
      void await_suspend(Handle waiting) {
        self = waiting;
        promise_type& root = self.promise().Root();
        root.innermost = self;
        root.wait = &wait;
        wait.Begin();
      }
      auto await_resume() {
        if (auto error = std::exchange(self.promise().error, {})) std::rethrow_exception(error);  // thrown by IsOver
        if constexpr (requires { wait.Result(); }) return wait.Result();
      }
    };
    return Awaiter{std::move(wait)};
  }

  template <class Rep, class Period>
  auto await_transform(std::chrono::duration<Rep, Period> time);  // co_await 0.3s; defined in stage.h

  auto await_transform(Routine child) {
    struct Awaiter {
      Routine child;
      bool await_ready() { return child.HasEnded(); }
      void await_suspend(Handle self) {
        promise_type& root = self.promise().Root();
        promise_type& childPromise = child.Get().promise();
        childPromise.parent = self;
        // Other code may have resumed the child already, so that it has reached a wait.
        root.innermost = childPromise.innermost ? childPromise.innermost : child.Get();
        root.wait = childPromise.wait;
        root.resumesAgain = !root.wait && !root.destroyAfterStep;
      }
      void await_resume() {
        const Handle ended = child.Get();
        if (ended && ended.promise().error) std::rethrow_exception(ended.promise().error);
      }
    };
    return Awaiter{std::move(child)};
  }

  promise_type& Root() {
    promise_type* root = this;
    while (root->parent) root = &root->parent.promise();
    return *root;
  }

  Ref<const Entity> component;  // the component whose method this routine is, if any
  bool isComponentMethod;       // stays true when the component is destroyed
  Handle parent;                // the routine that awaits this one, if any
  std::exception_ptr error;
  // Used only in the root of a chain:
  Handle innermost;
  Wait* wait = nullptr;
  bool resumesAgain = false;  // another routine of the chain runs in the same step
  // destroyAfterStep: the Routine object was destroyed during the step; Resume frees the coroutine.
  bool isRunning = false, destroyAfterStep = false;

 private:
  static const Entity* ComponentOf() { return nullptr; }
  template <class Self, class... Args> static const Entity* ComponentOf(Self& self, Args&...) {
    if constexpr (std::derived_from<Self, Entity>) {
      return &self;
    } else {
      return nullptr;
    }
  }
};

}  // namespace engine
