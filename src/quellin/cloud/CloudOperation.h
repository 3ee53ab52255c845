#pragma once
#include <exception>
#include <memory>
#include <utility>

#include "engine/loop/Task.h"
#include "engine/platform/Application.h"
#include "quellin/foundation/Text.h"

namespace quellin::cloud {

/// A call to the cloud that its caller may keep or drop: under way, or what came of it. Unlike a
/// task it never throws. A failure that nobody asks for by the time the last copy goes logs itself,
/// unless the program is ending; every question about the outcome counts as asking.
///
/// TError is a QuellinError that can be made from a std::exception_ptr.
///
///   const auto login = QuellinCloud::LoginAsGuest();
///   co_await login.Completion();
///   if (const auto error = login.Error()) Show(error->Message());
template <class T, class TError>
class CloudOperation {
 public:
  CloudOperation(engine::Task<T> task) : state_(std::make_shared<State>(std::move(task))) {
    state_->task.WhenDone([state = state_] { state->KeepError(); });
  }

  /// Ends with the call, whatever came of it.
  engine::Task<> Completion() const {
    const engine::TaskSource<> source;
    state_->task.WhenDone([source] { source.Succeed(); });
    return source.Get();
  }

  bool IsCompleted() const { return state_->task.IsDone(); }
  bool IsCompletedSuccessfully() const { return Ask() == engine::TaskStatus::Succeeded; }
  bool HasFailed() const { return Ask() == engine::TaskStatus::Failed; }
  bool IsCanceled() const { return state_->task.Status() == engine::TaskStatus::Cancelled; }

  /// An empty value unless it has succeeded.
  T Result() const requires(!std::is_void_v<T>) {
    return IsCompletedSuccessfully() ? state_->task.Result() : T{};
  }

  /// None unless it has failed.
  std::shared_ptr<const TError> Error() const {
    Ask();
    return state_->error;
  }

  /// "Result: 5" when it has succeeded with one, else its state.
  std::string ToString() const {
    if constexpr (!std::is_void_v<T>) {
      if (IsCompletedSuccessfully()) {
        if constexpr (requires { Result().get(); }) {
          if (!Result()) return "Result: null";
        }
        return TextOf("Result: ", Result());
      }
    }
    return StateText();
  }

 protected:
  std::string StateText() const {
    if (const auto error = Error()) return TextOf("Faulted: ", *error);
    if (!IsCompleted()) return "Running";
    return IsCanceled() ? "Canceled" : "RanToCompletion";
  }

 private:
  struct State {
    explicit State(engine::Task<T> task) : task(std::move(task)) {}

    void KeepError() {
      if (task.Status() != engine::TaskStatus::Failed) return;
      error = std::make_shared<TError>(task.Failure());
      if (isObserved || engine::Application::ExitToken().IsCancelled()) error->Ignore();
    }

    const engine::Task<T> task;
    std::shared_ptr<const TError> error;
    bool isObserved = false;
  };

  engine::TaskStatus Ask() const {
    state_->isObserved = true;
    if (state_->error) state_->error->Ignore();
    return state_->task.Status();
  }

  std::shared_ptr<State> state_;
};

}  // namespace quellin::cloud
