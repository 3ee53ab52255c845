#pragma once
#include <optional>

#include "engine/content/ContentOperation.h"

namespace engine {

/// An operation as the one who does its work sees it.
struct ContentOperation::State {
  std::string name;
  TaskSource<> outcome;
  std::any result;
  bool released = false;

  CancelSource givenUp;
  int users = 0;  // operations that need this one
  std::vector<ContentOperation> dependencies;

  std::vector<WebRequest> requests;  // under way
  std::uint64_t received = 0;        // by those that have ended
  std::uint64_t expected = 0;
  std::optional<TaskSource<>> look;  // into what is there already, under way
  std::function<float()> rest;       // 0 to 1: what comes after the fetch, if that takes time

  void GiveUp();
  void AbortRequests();
  /// Waits in place for a request, or a look, of its own or of what it needs. False if there is
  /// none.
  bool AwaitNext();
};

using ContentWork = std::shared_ptr<ContentOperation::State>;

/// Begins an operation. Its work is a coroutine that gets it as first parameter.
template <class T, class... Parameters, class... Arguments>
ContentLoad<T> Begin(std::string name, Task<T> (*work)(ContentWork, Parameters...),
                     Arguments&&... arguments) {
  auto state = std::make_shared<ContentOperation::State>();
  state->name = std::move(name);
  const Task<T> task = work(state, std::forward<Arguments>(arguments)...);
  task.WhenDone([state, task] {
    if (const auto failure = task.Failure()) {
      state->outcome.Fail(failure);
    } else {
      state->result = task.Result();
      state->outcome.Succeed();
    }
  });
  return ContentLoad<T>(state);
}

/// Waits for something that an operation needs first. That one is given up with the last who needs
/// it.
Task<> Need(ContentWork work, ContentOperation needed);

/// Sends a request for an operation and waits for a good answer. Throws std::runtime_error that
/// says what can't be had.
Task<> Fetch(ContentWork work, WebRequest request, std::string what);

}  // namespace engine
