/*
 * Takes a component through its life and runs its callbacks, routines and delayed calls. Refresh()
 * compares what should run with what does and calls only what the difference asks for; enabling,
 * the end of a group and End() all go through it. Callbacks may destroy the component or refresh
 * it again, so flags change before each call and a Hold keeps the memory meanwhile. Delayed calls
 * wait in one list for all components until RunCalls() takes those that are due.
 */
#include "engine/scene/Component.h"

#include "engine/core/Guard.h"
#include "engine/loop/Clock.h"
#include "engine/scene/Building.h"
#include "engine/scene/ComponentSteps.h"
#include "engine/scene/Filling.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace engine {
namespace {

// The method serves only to find the call when it is to be cancelled; what runs is the function.
struct DelayedCall {
  Ref<Component> component;
  Method method;
  double due;
  std::function<void()> call;
};

std::vector<DelayedCall>& DelayedCalls() {
  static auto* calls = new std::vector<DelayedCall>;
  return *calls;
}

}  // namespace

Component::~Component() = default;

void Component::Run(const char* name, void (Component::*callback)()) {
  const Hold memory(this);
  Guarded(name, this, [&] { (this->*callback)(); });
}

Transform& Component::GetTransform() const {
  return owner_->GetTransform();
}

bool Component::IsActiveAndEnabled() const {
  // A component still being filled counts as inactive, whatever its own switch says.
  const bool isBeingFilled = building_ && Filling::IsUnderWay();
  return enabled_ && !isBeingFilled && !ending_ && owner_ && owner_->IsActiveInHierarchy();
}

void Component::SetEnabled(bool enabled) {
  if (enabled_ == enabled) return;
  enabled_ = enabled;
  if (owner_) Refresh();
}

void Component::Refresh() {
  if (building_ || !IsAlive()) return;
  const Hold memory(this);
  if (!created_) {
    // On an inactive object, creation waits for the first activation. If it ends before that,
    // neither WhenCreated nor WhenDestroyed runs.
    if (!owner_->IsActiveInHierarchy() || ending_) return;
    // Set before the callback, so a refresh from inside it can't create twice.
    created_ = true;
    Run("WhenCreated", &Component::WhenCreated);
  }
  // Asked after WhenCreated, which may have switched the component off.
  const bool run = IsActiveAndEnabled();
  if (run != running_) {
    running_ = run;
    List(run);
    if (run) {
      ComponentSteps::Enter(*this);
      Run("WhenEnabled", &Component::WhenEnabled);
    } else {
      ComponentSteps::Leave(*this);
      Run("WhenDisabled", &Component::WhenDisabled);
    }
  }
  // Disabling the component alone leaves its routines running; only an inactive object stops them.
  if (!owner_->IsActiveInHierarchy()) StopRoutines();
}

void Component::Detach() {
  if (this == &GetTransform()) {
    LogError("An object's transform can't be destroyed", this);
    return;
  }
  // End() expires the component, but its address is still needed to take it off the owner's list.
  const Hold memory(this);
  End();
  std::erase(owner_->components_, this);
}

void Component::End() {
  if (!IsAlive()) return;
  // Makes IsActiveAndEnabled() false, so the refresh below runs WhenDisabled ahead of
  // WhenDestroyed. It also keeps new routines from starting.
  ending_ = true;
  const Hold memory(this);
  if (created_) Refresh();
  StopRoutines();
  if (created_) Run("WhenDestroyed", &Component::WhenDestroyed);
  // Comes after WhenDestroyed, so calls delayed from inside it are dropped, too.
  CancelCalls();
  Foreign::Forget(*this);
  Expire(this);
}

RunningRoutine Component::StartRoutine(Routine routine) {
  if (!owner_->IsActiveInHierarchy() || ending_) {
    LogError("A routine can't start on the inactive object " + owner_->name, this);
    return {};
  }
  // Finished routines go first, so that only running ones count towards the limit. With 100 still
  // running, a stranger's next one is refused.
  std::erase_if(routines_, [](const RunningRoutine& each) { return !each.IsRunning(); });
  constexpr std::size_t kMostOfStrangers = 100;  // each may start further ones in each frame
  if (routines_.size() >= kMostOfStrangers && Foreign::Is(*this)) {
    LogError("It does too much at a time: " + Describe(), this);
    return {};
  }
  // Known before it runs, so that it can be stopped from inside its first stretch.
  auto running = RunningRoutine::Prepare(std::move(routine), this);
  routines_.push_back(running);
  // The first stretch runs at once and with the rights of the component's owner, not those of the
  // caller.
  const Acting as(ActsFor());
  running.Begin();
  return running;
}

void Component::StopRoutines() {
  // The list is emptied before the first Stop(), so a change to routines_ on the way doesn't
  // disturb the loop.
  for (auto& routine : std::exchange(routines_, {})) routine.Stop();
}

void Component::CallLater(Method method, double seconds, std::function<void()> call) {
  DelayedCalls().push_back({this, method, Clock::Now() + seconds, std::move(call)});
}

void Component::CancelCalls(Method method) {
  std::erase_if(DelayedCalls(), [&](const DelayedCall& call) {
    return call.component.Id() == Id() && call.method == method;
  });
}

void Component::CancelCalls() {
  std::erase_if(DelayedCalls(),
                [this](const DelayedCall& call) { return call.component.Id() == Id(); });
}

void ComponentSteps::RunCalls() {
  std::vector<DelayedCall> due;
  // Due calls leave the list before any of them runs. One that delays another by 0 seconds thus
  // doesn't extend this round; the new call waits for the next.
  std::erase_if(DelayedCalls(), [&](DelayedCall& call) {
    if (call.due > Clock::Now()) return false;
    due.push_back(std::move(call));
    return true;
  });
  // At 1.2 s, a call due at 0.5 runs before one due at 1.0; equal times keep the order in which
  // they were asked for.
  std::ranges::stable_sort(due, {}, &DelayedCall::due);
  for (const auto& call : due) {
    Component* component = call.component.Get();
    // An earlier call of this round may have ended the component.
    if (!component) continue;
    const Hold memory(component);
    Guarded("A delayed call", component, call.call);
  }
}

std::string Component::Describe() const {
  const std::string type = type_ ? type_->name : NameOf(typeid(*this));
  return (owner_ ? owner_->name : "") + " (" + type + ")";
}

}  // namespace engine
