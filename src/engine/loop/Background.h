#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

#include "engine/loop/MainThread.h"
#include "engine/loop/Task.h"

namespace engine {

/// What becomes of work when the person leaves the space that has asked for it. Where it is given
/// up, nobody else may wait for it; what has begun ends as soon as it asks its Allowance.
enum class IfLeft { IsDone, IsGivenUp };

/// The threads for work that would hold up the frame.
class Background {
 public:
  /// Runs work as soon as a thread is free, in order of asking.
  static void Post(std::function<void()> work);
  /// If it is given up it is called on the main thread, with `isWanted` false.
  static void Post(std::function<void(bool isWanted)> work, IfLeft ifLeft);

  /// Spaces have been left. A thread that is still at work for one doesn't count any more, so that
  /// this holds up nobody else.
  static void GiveUpForLeft();

  /// What this thread does will take long, or has to wait: another one takes its place meanwhile.
  /// False when too many have done so. Work that has taken some seconds steps aside by itself.
  static bool StepAside();
  /// Whether this is one of these threads, at work.
  static bool IsWorking();

  /// From now on work is done inside the call that asks for it: for tests, whose time would
  /// otherwise run away from it.
  static void DoInPlace(bool inPlace = true);
  static bool IsInPlace();
};

/// Does heavy work on another thread. The task ends on the main thread, in a later frame. The work
/// keeps all that it needs by value and touches no object of the scene. If it is given up, the task
/// is cancelled.
template <class Work>
auto InBackground(Work work, IfLeft ifLeft = IfLeft::IsDone) {
  using Result = std::invoke_result_t<Work&>;
  struct Job {
    Work work;
    TaskSource<Result> source;
    std::optional<Result> result;
    std::exception_ptr failure;
  };
  auto job = std::make_shared<Job>(std::move(work));
  const Task<Result> task = job->source.Get();
  Background::Post(
      [job](bool isWanted) mutable {
        if (!isWanted) return void(job->source.Cancel());
        try {
          job->result = job->work();
        } catch (...) {
          job->failure = std::current_exception();
        }
        // What is left of the job ends on the main thread, too.
        MainThread::Post([job = std::move(job)] {
          if (job->failure) {
            job->source.Fail(job->failure);
          } else {
            job->source.Succeed(std::move(*job->result));
          }
        });
      },
      ifLeft);
  return task;
}

}  // namespace engine
