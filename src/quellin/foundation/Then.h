#pragma once
#include <concepts>
#include <exception>
#include <type_traits>
#include <utility>

#include "engine/loop/MainThread.h"
#include "engine/loop/Task.h"

namespace quellin {

/// For which outcomes of a task its continuation runs.
enum class ContinueWhen { Always, OnlyOnFaulted, NotOnFaulted, NotOnCanceled };

constexpr bool Admits(ContinueWhen when, engine::TaskStatus outcome) {
  switch (when) {
    case ContinueWhen::OnlyOnFaulted:
      return outcome == engine::TaskStatus::Failed;
    case ContinueWhen::NotOnFaulted:
      return outcome != engine::TaskStatus::Failed;
    case ContinueWhen::NotOnCanceled:
      return outcome != engine::TaskStatus::Cancelled;
    default:
      return true;
  }
}

/// Runs a continuation when a task has ended: on the main thread, with the work that is posted
/// there, never inside this call. It may take the ended task. Its own outcome is the task returned,
/// which counts as cancelled when the token is, or when the task ended in another way than wanted.
template <class T, class Continuation>
auto Then(engine::Task<T> task, Continuation continuation, ContinueWhen when = ContinueWhen::Always,
          engine::CancelToken cancel = {}) {
  auto call = [continuation = std::move(continuation), task]() mutable {
    if constexpr (std::invocable<Continuation, engine::Task<T>>) {
      return continuation(task);
    } else {
      return continuation();
    }
  };
  using Result = std::invoke_result_t<decltype(call)&>;
  const engine::TaskSource<Result> source;
  cancel.WhenCancelled([source] { source.Cancel(); });

  auto run = [=]() mutable {
    if (source.Get().IsDone()) return;  // cancelled
    if (!Admits(when, task.Status())) {
      source.Cancel();
      return;
    }
    try {
      if constexpr (std::is_void_v<Result>) {
        call();
        source.Succeed();
      } else {
        source.Succeed(call());
      }
    } catch (...) {
      source.Fail(std::current_exception());
    }
  };
  task.WhenDone([run] { engine::MainThread::Post(run); });
  return source.Get();
}

}  // namespace quellin
