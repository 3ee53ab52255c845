/*
 * Polls the animator each frame, layer by layer, and raises an event where a flag kept in
 * `WatchedState` flips.
 */
#include "avatar/AnimatorStateEvents.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

using namespace engine;

namespace {

void Update(WatchedState& state, bool active, bool transiting, Event<>& enter, Event<>& exit,
            Event<>& transition) {
  // The new flag is stored before its event goes out, so a listener already finds it.
  if (std::exchange(state.active, active) != active) (active ? enter : exit).Raise();
  if (!std::exchange(state.transiting, transiting) && transiting) transition.Raise();
}

}  // namespace

void AnimatorStateEvents::WhenStarted() {
  animator_ = Owner().Get<Animator>();
}

void AnimatorStateEvents::EachFrame() {
  // Clamped to the layers there are: with `animationLayers` 5 and two layers, `last` is 1 and
  // layers 0 and 1 are watched. A value of -1 skips the loop.
  const int last = std::min(animationLayers, animator_->LayerCount() - 1);
  for (int layer = 0; layer <= last; ++layer) {
    const bool inTransition = animator_->IsInTransition(layer);
    const auto current = animator_->CurrentState(layer), next = animator_->NextState(layer);
    for (auto& state : states) {
      Update(state, current.IsName(state.name), inTransition && next.IsName(state.name),
             state.onStateEnter, state.onStateExit, state.onStateTransition);
    }
    for (auto& group : groups) {
      Update(group, current.IsTag(group.tag), inTransition && next.IsTag(group.tag),
             group.onGroupEnter, group.onGroupExit, group.onGroupTransition);
    }
  }
}

}  // namespace zevrin::avatar
