#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Acting.h"

namespace engine {

/// How a cancelled wait surfaces. Guards and tasks treat it as an end, not as a failure.
class Cancelled : public std::runtime_error {
 public:
  Cancelled() : std::runtime_error("The operation was cancelled") {}
};

/// Tells an operation that nobody wants it any more. Main thread only.
class CancelToken {
 public:
  CancelToken() = default;  // never cancelled

  bool IsCancelled() const { return state_ && state_->cancelled; }
  void ThrowIfCancelled() const {
    if (IsCancelled()) throw Cancelled();
  }

  /// Called once when the token is cancelled; at once if it is already.
  void WhenCancelled(std::function<void()> call) const;

 private:
  friend class CancelSource;
  struct State {
    bool cancelled = false;
    std::vector<std::function<void()>> calls;
  };
  std::shared_ptr<State> state_;
};

/// Hands out tokens and cancels them.
class CancelSource {
 public:
  CancelSource() { token_.state_ = std::make_shared<CancelToken::State>(); }
  const CancelToken& Token() const { return token_; }
  void Cancel();

 private:
  CancelToken token_;
};

enum class TaskStatus { Running, Succeeded, Failed, Cancelled };

namespace detail {

/// What a task and its waiters share. The first outcome counts.
class TaskState : public std::enable_shared_from_this<TaskState> {
 public:
  TaskState() = default;
  TaskState(const TaskState&) = delete;
  TaskState& operator=(const TaskState&) = delete;
  virtual ~TaskState();  // logs a failure that nobody looked at

  TaskStatus Status() const { return status_; }
  bool Fail(std::exception_ptr failure);  // Cancelled counts as such
  std::exception_ptr Failure();
  void WhenDone(std::function<void()> call);

 protected:
  bool End(TaskStatus status);

 private:
  TaskStatus status_ = TaskStatus::Running;
  std::exception_ptr failure_;
  bool observed_ = false;
  struct Waiter {
    Actor actor;  // who waits
    std::function<void()> call;
  };
  std::vector<Waiter> waiters_;
};

template <class T>
class TaskResult : public TaskState {
 public:
  bool Succeed(T value) {
    if (Status() != TaskStatus::Running) return false;
    value_ = std::move(value);
    return End(TaskStatus::Succeeded);
  }
  T& Value() { return *value_; }

 private:
  std::optional<T> value_;
};

template <>
class TaskResult<void> : public TaskState {
 public:
  bool Succeed() { return End(TaskStatus::Succeeded); }
};

template <class T>
struct TaskPromise;

}  // namespace detail

/// An operation that goes on over several frames and belongs to no component. As the result type of
/// a coroutine it runs at once up to its first wait; waits resume on the main thread. All copies
/// mean the same operation, which goes on also when nobody keeps one. Main thread only: other
/// threads hand their outcome over through MainThread::Post.
template <class T = void>
class [[nodiscard]] Task {
 public:
  using promise_type = detail::TaskPromise<T>;

  Task() = default;  // no operation

  explicit operator bool() const { return state_ != nullptr; }
  TaskStatus Status() const { return state_->Status(); }
  bool IsDone() const { return Status() != TaskStatus::Running; }

  /// The result of an ended task; throws its failure or Cancelled.
  decltype(auto) Result() const {
    if (Status() == TaskStatus::Running) throw std::logic_error("The task is still running");
    if (auto failure = state_->Failure()) std::rethrow_exception(failure);
    if constexpr (!std::is_void_v<T>) return static_cast<const T&>(state_->Value());
  }

  /// None unless it failed or was cancelled. Looking counts: the failure is then not logged.
  std::exception_ptr Failure() const { return state_->Failure(); }

  /// Called once, when the task has ended; at once if it has already.
  void WhenDone(std::function<void()> call) const { state_->WhenDone(std::move(call)); }

  /// For a task that nobody will wait for. A failure is still logged.
  void Forget() const {}

  auto operator co_await() const {
    struct Awaiter {
      Task task;
      bool await_ready() const { return task.IsDone(); }
      void await_suspend(std::coroutine_handle<> waiter) const {
        task.WhenDone([waiter] { waiter.resume(); });
      }
      T await_resume() const { return task.Result(); }
    };
    return Awaiter{*this};
  }

 private:
  template <class>
  friend class TaskSource;
  friend promise_type;
  explicit Task(std::shared_ptr<detail::TaskResult<T>> state) : state_(std::move(state)) {}
  std::shared_ptr<detail::TaskResult<T>> state_;
};

/// Makes a task whose outcome comes from elsewhere. Each call answers whether it was the first.
template <class T = void>
class TaskSource {
 public:
  Task<T> Get() const { return Task<T>(state_); }
  template <class... Value>
  bool Succeed(Value&&... value) const {
    return state_->Succeed(std::forward<Value>(value)...);
  }
  bool Fail(std::exception_ptr failure) const { return state_->Fail(failure); }
  template <class Failure>
  bool Fail(Failure failure) const {
    return state_->Fail(std::make_exception_ptr(std::move(failure)));
  }
  bool Cancel() const { return state_->Fail(std::make_exception_ptr(Cancelled())); }

 private:
  std::shared_ptr<detail::TaskResult<T>> state_ = std::make_shared<detail::TaskResult<T>>();
};

namespace detail {

template <class T>
struct TaskPromiseBase {
  std::shared_ptr<TaskResult<T>> state = std::make_shared<TaskResult<T>>();
  std::suspend_never initial_suspend() const noexcept { return {}; }
  std::suspend_never final_suspend() const noexcept { return {}; }
  void unhandled_exception() { state->Fail(std::current_exception()); }
};

template <class T>
struct TaskPromise : TaskPromiseBase<T> {
  Task<T> get_return_object() { return Task<T>(this->state); }
  void return_value(T value) { this->state->Succeed(std::move(value)); }
};

template <>
struct TaskPromise<void> : TaskPromiseBase<void> {
  Task<void> get_return_object() { return Task<void>(state); }
  void return_void() { state->Succeed(); }
};

}  // namespace detail

/// Waits: until the next frame, never the same one; for seconds of game time, or of real time;
/// until a condition holds, tested each frame; for the next physics step; until the frame has been
/// drawn. All end at once with Cancelled when the token is cancelled.
Task<> NextFrame(CancelToken token = {});
Task<> Delay(double seconds, CancelToken token = {});
Task<> RealDelay(double seconds, CancelToken token = {});
Task<> Until(std::function<bool()> condition, CancelToken token = {});
Task<> NextPhysicsStep(CancelToken token = {});
Task<> EndOfFrame(CancelToken token = {});

/// Ends when all have ended, with the first failure if there is one.
Task<> WhenAll(std::vector<Task<>> tasks);

/// Resumes the waits above that are due. The frame calls this at each of the three moments.
enum class Moment { Frame, PhysicsStep, EndOfFrame };
void StepTasks(Moment moment = Moment::Frame);

}  // namespace engine
