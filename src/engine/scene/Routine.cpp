/*
 * Drives the coroutines of components: Prepare() moves the frame into a shared State, Begin() runs
 * it to its first wait, and each finished task calls Resume() again. Release() destroys the
 * outermost frame, but not while it runs.
 */
#include "engine/scene/Routine.h"

#include "engine/core/Guard.h"

namespace engine {

std::coroutine_handle<> Routine::promise_type::Final::await_suspend(
    std::coroutine_handle<promise_type> ended) noexcept {
  const auto& promise = ended.promise();
  // A nested routine goes straight back to the one that awaits it, which rethrows its failure;
  // only an outermost one reports here.
  if (promise.outer) return promise.outer;
  promise.running->ended = true;
  if (promise.failure) {
    ReportFailure("A routine failed", promise.failure, promise.running->context);
  }
  return std::noop_coroutine();
}

RunningRoutine::State::~State() {
  Release();
}

void RunningRoutine::State::Resume(std::coroutine_handle<> at) {
  if (ended) return;
  // The routine may drop the last handle to itself while it runs.
  const auto keep = shared_from_this();
  resuming = true;
  at.resume();
  resuming = false;
  if (ended) Release();
}

void RunningRoutine::State::Release() {
  ended = true;
  const Hold last = std::exchange(runner, {});  // who may keep this handle
  if (auto coroutine = std::exchange(outermost, {})) coroutine.destroy();
}

bool RunningRoutine::IsRunning() const {
  return state_ && !state_->ended;
}

void RunningRoutine::Stop() {
  if (!state_) return;
  state_->ended = true;
  // A running frame can't be destroyed, so Resume() releases it once it has suspended.
  if (!state_->resuming) state_->Release();
}

RunningRoutine RunningRoutine::Prepare(Routine routine, Object* runner) {
  RunningRoutine running;
  if (!routine.coroutine_) return running;
  running.state_ = std::make_shared<State>();
  running.state_->runner = Hold(runner);
  running.state_->context = runner;
  const auto coroutine = std::exchange(routine.coroutine_, {});
  running.state_->outermost = coroutine;
  coroutine.promise().running = running.state_.get();
  return running;
}

void RunningRoutine::Begin() {
  if (state_) state_->Resume(state_->outermost);
}

}  // namespace engine
