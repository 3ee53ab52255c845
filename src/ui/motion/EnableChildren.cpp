/*
 * Shows an object's children one at a time or one after another, by index, by name or on a timer.
 * SelectNext, SelectPrev and EnableChildWithFade move selectedN, which WhenChildrenChanged can
 * apply again. The timed starts run Reveal or Hide as routines; since children can come and go
 * while these wait, both count them anew after a wait.
 */
#include "ui/motion/EnableChildren.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/core/Console.h"
#include "engine/loop/FrameSeconds.h"
#include "ui/CustomEventsListener.h"

namespace zevrin::ui::motion {

using engine::Animator, engine::FrameSeconds, engine::LogInfo, engine::OwnName, engine::Ref,
    engine::Routine, engine::SceneObject, engine::ToText;

namespace {

// Takes a frame at least.
Routine Wait(float seconds) {
  do {
    // The current frame is counted before the first wait, so 0.01 s at 60 frames a second ends
    // after one frame.
    seconds -= FrameSeconds();
    co_await engine::NextFrame();
  } while (seconds > 0);
}

/// Returns how many heard it. In a scene that is a CustomEventsListener with such an event.
int Tell(SceneObject& child, OwnName what) {
  // Whoever hears the first message may destroy the child, which is still needed for the second.
  const engine::Hold memory(&child);
  const std::string name(what.Text());
  int hearers = 0;
  for (const auto* listener : child.GetAll<CustomEventsListener>()) {
    // A listener counts once, however many of its events have this name. The answer to
    // invokeCustomEvent below is left out of the sum, since these listeners are already in it.
    hearers += std::ranges::count(listener->customEvents, name, &EngineEventExposed::name) > 0;
  }
  hearers += child.Send(what);
  child.Send("invokeCustomEvent", {name});
  return hearers;
}

}  // namespace

int EnableChildren::Count() const {
  return static_cast<int>(GetTransform().Children().size());
}

// Throws std::out_of_range for a bad index; a negative one turns into a huge unsigned number and
// throws too.
SceneObject& EnableChildren::Child(int index) const {
  return GetTransform().Children().at(static_cast<std::size_t>(index))->Owner();
}

// A copy, because SetActive and messages can run code that changes the children during a loop.
// Callers test each Ref, as a child may be gone by its turn.
std::vector<Ref<SceneObject>> EnableChildren::Children() const {
  std::vector<Ref<SceneObject>> children;
  for (const auto* child : GetTransform().Children()) children.emplace_back(&child->Owner());
  return children;
}

// An index outside the range hides all. Children destroyed on the way are still counted, so the
// others keep their numbers.
void EnableChildren::ShowOnly(int index) {
  for (int at = 0; const auto& child : Children()) {
    if (child) child->SetActive(at == index);
    ++at;
  }
}

// Leaves selectedN as it is, so SelectNext goes on from the earlier selection.
void EnableChildren::EnableChild(float n) {
  ShowOnly(engine::ToInteger<int>(n));
}

void EnableChildren::EnableChildByName(const std::string& childName) {
  for (const auto& child : Children()) {
    if (child) child->SetActive(child->name == childName);
  }
}

void EnableChildren::ToggleChildByName(const std::string& childName) {
  for (const auto& child : Children()) {
    if (child && child->name == childName) child->SetActive(!child->IsActive());
  }
}

void EnableChildren::SelectNext() {
  // Three children go 0, 1, 2, 0; a selection out of range leads to 0 as well.
  selectedN = selectedN >= 0 && selectedN < Count() - 1 ? selectedN + 1 : 0;
  ShowOnly(selectedN);
}

void EnableChildren::SelectPrev() {
  // From 0 it wraps to the last. Without children it becomes -1, which SelectNext turns into 0
  // again.
  selectedN = (selectedN > 0 ? selectedN : Count()) - 1;
  ShowOnly(selectedN);
}

// Sends messages only; showing and hiding is left to those who hear them.
void EnableChildren::EnableChildWithFade(float n) {
  selectedN = engine::ToInteger<int>(n);
  for (int at = 0; const auto& child : Children()) {
    if (child) Tell(*child, at == selectedN ? OwnName("OnActivation") : OwnName("OnDeactivation"));
    ++at;
  }
}

void EnableChildren::WhenChildrenChanged() {
  if (invokeWhenChildrenChange) ShowOnly(selectedN);
}

void EnableChildren::StartEnablingAll(float interval) {
  StopAll();
  StartRoutine(Reveal(interval, Previous::Stays, false));
}

void EnableChildren::StartEnablingInCircle(float interval) {
  StopAll();
  StartRoutine(Reveal(interval, Previous::Stays, true));
}

void EnableChildren::StartEnablingIterative(float interval) {
  StartRoutine(Reveal(interval, Previous::IsHidden, true));
}

void EnableChildren::StartEnablingIterativeWithMessage(float interval) {
  StartRoutine(Reveal(interval, Previous::IsTold, true));
}

void EnableChildren::StartDisablingAll(float interval) {
  StopRoutines();
  StartRoutine(Hide(interval));
}

void EnableChildren::StopAll() {
  StopRoutines();
  // Hide may have started animators, which would play on after its routine has stopped.
  for (Animator* animator : Owner().GetAllDownwards<Animator>()) {
    LogInfo(animator->Describe() + " stop animator", animator);
    animator->SetEnabled(false);
  }
}

// With children 1 and 3 of 5 active, Stays gives 2, the number of active ones; the other modes
// give 4, the place after the last active one.
int EnableChildren::FirstToReveal(Previous previous) const {
  int first = 0;
  for (int at = 0; at < Count(); ++at) {
    if (Child(at).IsActive()) first = (previous == Previous::Stays ? first : at) + 1;
  }
  return first;
}

Routine EnableChildren::Reveal(float interval, Previous previous, bool loop) {
  constexpr float kAboutAFrame = 0.01f;
  int next = FirstToReveal(previous);
  Ref<SceneObject> before = next > 0 ? &Child(next - 1) : nullptr;
  for (float pause = kAboutAFrame; loop || next < Count(); pause = interval) {
    co_await Wait(pause);
    if (next >= Count()) {
      // Without loop this is reached when children went during the wait. With loop it starts over
      // from the first, for which there must be a child.
      if (!loop || Count() == 0) break;
      DisableAll();
      next = 0;
    }
    const Ref<SceneObject> child = &Child(next++);
    child->SetActive(true);
    // The new child is shown before the old one goes. An only child follows itself and must not be
    // dismissed.
    if (before && before.Id() != child.Id()) Dismiss(*before, previous);
    before = child;
  }
  LogInfo("enableInCircle complete enabling at " + ToText(next), this);
}

void EnableChildren::Dismiss(SceneObject& child, Previous how) {
  if (how == Previous::IsHidden) child.SetActive(false);
  if (how == Previous::IsTold && Tell(child, "OnScreenDisappeared") == 0) {
    engine::LogError("Nothing on " + child.name + " takes the message OnScreenDisappeared", this);
  }
}

Routine EnableChildren::Hide(float interval) {
  int next = 0;
  for (; next < Count(); ++next) {
    if (interval > 0) co_await Wait(interval);
    if (next >= Count()) break;
    SceneObject& child = Child(next);
    if (Animator* animator = child.GetDownwards<Animator>()) {
      LogInfo("disableRoutine Disappear " + child.Describe() + " " + ToText(next), this);
      // A child with an Animator is not deactivated here; it plays Disappear instead.
      animator->SetEnabled(true);
      animator->Play("Disappear");
    } else {
      child.SetActive(false);
    }
  }
  LogInfo("disableRoutine complete " + ToText(next), this);
}

}  // namespace zevrin::ui::motion
