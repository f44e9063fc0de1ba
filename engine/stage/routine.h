// Routines: operations that run over many frames. Start runs one at once to its first wait; see component.h.
// They take values, not references, and are not lambdas with captures: both are gone after the first wait.
#pragma once
#include <chrono>
#include <concepts>
#include <coroutine>
#include <exception>
#include <utility>

#include "engine/stage/ref.h"

namespace engine {

class Wait {  // anything that a routine can wait for; asked once a frame, from the next frame on
 public:
  virtual ~Wait() = default;
  virtual void Begin() {}  // when a routine comes to wait for it
  virtual bool IsOver() = 0;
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
  ~Routine();  // in the middle of its own step it runs on to its next wait

  // Runs to the next wait; false when the routine has ended, or can't go on because a component whose operation it runs
  // is gone. The stage calls this once a frame, and so may you.
  bool Resume() { return Advance(handle_); }
  static bool Advance(Handle handle);

  bool HasEnded() const { return !handle_ || handle_.done(); }
  bool CanResume() const {
    return CanResume(handle_);
  }                        // every component whose operation stands in the chain still exists
  bool IsWaiting() const;  // for something that is not over yet
  Handle Get() const { return handle_; }

 private:
  explicit Routine(Handle handle) : handle_(handle) {}
  static bool CanResume(Handle handle);
  Handle handle_;
};

// A routine that waits for another one forms a chain; the outermost, the root, knows the innermost and its wait.
struct Routine::promise_type {
  // Of a member operation, the component comes first. (g++ 12 passes it as an lvalue here, but constrained
  // constructors are skipped: so all arguments are taken and the choice is made inside.)
  template <class... Args>
  promise_type(Args&&... args) : component(ComponentOf(args...)), isComponentMethod(component) {}

  Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { error = std::current_exception(); }

  auto final_suspend() noexcept {  // go on with the routine that waits for this one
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
      bool await_ready() { return false; }
      void await_suspend(Handle waiting) {
        self = waiting;
        promise_type& root = self.promise().Root();
        root.innermost = self;
        root.wait = &wait;
        wait.Begin();
      }
      auto await_resume() {
        if (auto error = std::exchange(self.promise().error, {})) std::rethrow_exception(error);  // of IsOver
        if constexpr (requires { wait.Result(); }) return wait.Result();
      }
    };
    return Awaiter{std::move(wait)};
  }

  template <class Rep, class Period>
  auto await_transform(std::chrono::duration<Rep, Period> time);  // co_await 0.3s; defined beside Pause

  auto await_transform(Routine child) {
    struct Awaiter {
      Routine child;
      bool await_ready() { return child.HasEnded(); }
      void await_suspend(Handle self) {
        promise_type &root = self.promise().Root(), &next = child.Get().promise();
        next.parent = self;
        root.innermost = next.innermost ? next.innermost : child.Get();
        root.wait = next.wait;  // one that was advanced by hand may stand at a wait
        root.resumesAgain = !root.wait && !root.destroyAfterStep;
      }
      void await_resume() {
        if (Handle ended = child.Get(); ended && ended.promise().error) std::rethrow_exception(ended.promise().error);
      }
    };
    return Awaiter{std::move(child)};
  }

  promise_type& Root() {
    promise_type* root = this;
    while (root->parent) root = &root->parent.promise();
    return *root;
  }

  Ref<const Entity> component;  // the component whose operation this is
  bool isComponentMethod;
  Handle parent;  // the routine that waits for this one
  std::exception_ptr error;
  // of a root:
  Handle innermost;
  Wait* wait = nullptr;
  bool resumesAgain = false;  // the step is not over: another routine of the chain has its turn
  bool isRunning = false,
       destroyAfterStep = false;  // stopped: its Routine is gone, and Advance frees it after the step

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
