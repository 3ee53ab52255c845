#pragma once
#include <coroutine>
#include <exception>
#include <memory>
#include <type_traits>

#include "engine/core/Object.h"
#include "engine/loop/Task.h"

namespace engine {

class Component;

/// Work of a component that goes on over several frames. Write it as a member function that returns
/// Routine and takes its parameters by value, and start it with Component::StartRoutine. It may
/// wait for tasks (NextFrame(), Delay(2), EndOfFrame() ...) and for other routines, which then run
/// as part of it.
///
/// It runs at once up to its first wait. It ends when it is stopped and when the object of the
/// component that runs it is deactivated or destroyed, not when only the component is switched off.
/// What it holds is released in every case.
class [[nodiscard]] Routine {
 public:
  struct promise_type;

  Routine() = default;
  Routine(Routine&& other) noexcept : coroutine_(std::exchange(other.coroutine_, {})) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(coroutine_, other.coroutine_);
    return *this;
  }
  ~Routine() {
    if (coroutine_) coroutine_.destroy();  // never started
  }

 private:
  friend class RunningRoutine;
  explicit Routine(std::coroutine_handle<promise_type> coroutine) : coroutine_(coroutine) {}
  std::coroutine_handle<promise_type> coroutine_;
};

/// A started routine. Copies mean the same one.
class RunningRoutine {
 public:
  RunningRoutine() = default;  // none

  bool IsRunning() const;

  /// Ends it. One that stops itself runs on to its next wait.
  void Stop();

 private:
  friend class Component;
  friend struct Routine::promise_type;
  struct State;

  static RunningRoutine Prepare(Routine routine, Object* runner);
  void Begin();

  std::shared_ptr<State> state_;
};

/// What RunningRoutine keeps. Nested routines share the state of the outermost one.
struct RunningRoutine::State : std::enable_shared_from_this<State> {
  ~State();
  void Resume(std::coroutine_handle<> at);
  void Release();

  Hold runner;
  const Object* context = nullptr;
  std::coroutine_handle<> outermost;
  bool resuming = false;
  bool ended = false;
};

struct Routine::promise_type {
  promise_type() = default;

  /// A member function's frame keeps the memory of its object.
  template <class Self, class... Args>
    requires std::is_base_of_v<Object, std::remove_cvref_t<Self>>
  explicit promise_type(Self& self, Args&&...)
      : self_(const_cast<std::remove_cvref_t<Self>*>(&self)) {}

  Routine get_return_object() {
    return Routine(std::coroutine_handle<promise_type>::from_promise(*this));
  }
  std::suspend_always initial_suspend() const noexcept { return {}; }

  struct Final {
    bool await_ready() const noexcept { return false; }
    std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> ended) noexcept;
    void await_resume() const noexcept {}
  };
  Final final_suspend() const noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { failure = std::current_exception(); }

  template <class T>
  auto await_transform(Task<T> task) {
    struct Awaiter {
      Task<T> task;
      RunningRoutine::State* routine;
      bool await_ready() const { return task.IsDone(); }
      void await_suspend(std::coroutine_handle<> waiting) const {
        task.WhenDone([state = routine->weak_from_this(), waiting] {
          if (const auto alive = state.lock()) alive->Resume(waiting);
        });
      }
      decltype(auto) await_resume() const { return task.Result(); }
    };
    return Awaiter{std::move(task), running};
  }

  auto await_transform(Routine inner) {
    struct Awaiter {
      Routine inner;
      bool await_ready() const { return !inner.coroutine_; }
      std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> outer) {
        inner.coroutine_.promise().running = outer.promise().running;
        inner.coroutine_.promise().outer = outer;
        return inner.coroutine_;
      }
      void await_resume() const {
        if (inner.coroutine_ && inner.coroutine_.promise().failure) {
          std::rethrow_exception(inner.coroutine_.promise().failure);
        }
      }
    };
    return Awaiter{std::move(inner)};
  }

  RunningRoutine::State* running = nullptr;
  std::coroutine_handle<> outer;
  std::exception_ptr failure;

 private:
  Hold self_;
};

}  // namespace engine
