/*
 * Sets animator flags by name and carries an animator's state over events that would lose it. One
 * component restores the places of children that have left when it rebinds the animator, another
 * saves states and parameters on disabling and puts them back on enabling, and a third starts a
 * state at a random point. Those that keep an animator look it up once at the start and do nothing
 * if there is none.
 */
#include "ui/transforms/AnimatorExtentions.h"

#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::ui::transforms {

using namespace engine;

namespace {

/// Where something is in the world.
struct PosRot {
  Transform* of;
  Vector3 pos;
  Quaternion rot;
};

void Restore(Animator& animator, const AnimatorParameter& parameter) {
  const auto& [name, hash, kind, value] = parameter;
  switch (kind) {
    case ParameterKind::Float:
      return animator.SetFloat(hash, static_cast<float>(value));
    case ParameterKind::Integer:
      return animator.SetInteger(hash, ToInteger<int>(value));
    case ParameterKind::Bool:
      return animator.SetBool(hash, value != 0);
    case ParameterKind::Trigger:
      // A trigger is set again only if it was pending; setting it regardless would fire a
      // transition that nobody asked for.
      if (value != 0) animator.SetTrigger(hash);
  }
}

}  // namespace

void SetBoolTrue(Animator& animator, const std::string& paramName) {
  animator.SetBool(paramName, true);
}

void SetBoolFalse(Animator& animator, const std::string& paramName) {
  animator.SetBool(paramName, false);
}

void AnimatorExt::SetBoolTrue(const std::string& paramName) {
  // The qualified name is needed, because inside the class the member of the same name hides the
  // free function.
  if (auto* animator = Owner().Get<Animator>()) transforms::SetBoolTrue(*animator, paramName);
}

void AnimatorExt::SetBoolFalse(const std::string& paramName) {
  if (auto* animator = Owner().Get<Animator>()) transforms::SetBoolFalse(*animator, paramName);
}

void AnimatorExt::ToggleBool(const std::string& paramName) {
  auto* animator = Owner().Get<Animator>();
  if (animator) animator->SetBool(paramName, !animator->GetBool(paramName));
}

void AnimatorExtention::WhenStarted() {
  animator = Owner().Get<Animator>();
  WhenChildrenChanged();
}

void AnimatorExtention::WhenChildrenChanged() {
  std::vector<PosRot> moved;
  for (const Ref<Transform>& child : children) {
    // Passes over children that were destroyed or are still in place. What remains has gone to
    // another parent, and its place in the world must survive the rebind.
    if (!child || child->Parent() == &GetTransform()) continue;
    moved.push_back({child.Get(), child->Position(), child->Rotation()});
  }
  // Comes before the early return, so that the next change is compared with the present children
  // even when no rebind is wanted.
  children.assign(GetTransform().Children().begin(), GetTransform().Children().end());
  if (!animator || !rebindOnChildrenChange) return;
  animator->Rebind();
  animator->IsHuman();  // it binds, and goes to rest, only when it is asked for its body
  // Has to follow the rebind, which would otherwise overwrite these places.
  for (const auto& [child, pos, rot] : moved) child->SetPositionAndRotation(pos, rot);
}

void SaveAnimatorState::WhenStarted() {
  _animator = Owner().Get<Animator>();
}

void SaveAnimatorState::WhenDisabled() {
  if (!_animator) return;
  for (int layer = 0; layer < _animator->LayerCount(); ++layer) {
    // The index in the list is the layer. That holds because enabling empties the list before the
    // next save.
    _stateInfoByLayer.push_back(_animator->CurrentState(layer));
  }
  _parameterValues = _animator->Parameters();
}

void SaveAnimatorState::WhenEnabled() {
  // Takes the saved values out at once, so they are used a single time; on the first enabling both
  // lists are empty and nothing is restored.
  const auto states = std::exchange(_stateInfoByLayer, {});
  const auto parameters = std::exchange(_parameterValues, {});
  if (!_animator) return;
  for (int layer = 0; layer < std::ssize(states); ++layer) {
    const AnimatorStateInfo& state = states[layer];
    // Resumes the state at the point it had reached; a layer whose state has no name is left
    // alone.
    if (state.name) _animator->Play(state.name, layer, state.normalizedTime);
  }
  for (const AnimatorParameter& parameter : parameters) Restore(*_animator, parameter);
}

void RandomizeAnimationCycleOffset::WhenEntered(Animator& animator, const AnimatorStateInfo& state,
                                                int layer) {
  // The flag is set before Play. If Play enters the state again, that call returns here instead of
  // choosing another offset.
  if (std::exchange(_hasRandomized, true)) return;
  animator.Play(state.path, layer, Random::Range(0.f, 1.f));
}

}  // namespace zevrin::ui::transforms
