/*
 * Each frame moves four current values towards their targets and hands them to the animator. Grip
 * and trigger drive parameters; thumb and point set layer weights.
 */
#include "avatar/HandAnim.h"

#include "engine/loop/Clock.h"
#include "engine/math/Scalar.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

void HandAnim::EachFrame() {
  UpdateInput();
  UpdateAnimator();
}

void HandAnim::UpdateInput() {
  if (readInput) {
    // A missing action reads as 0 and still overwrites its target.
    const auto read = [](const auto& action) {
      return action ? action->template Read<float>() : 0.0f;
    };
    _gripTarget = read(gripAction);
    _triggerTarget = read(triggerAction);
    _thumbTarget = read(thumbAction);
    _pointTarget = read(indexAction);
  }
  // At speed 4 the way from 0 to 1 takes a quarter of a second at any frame rate.
  const float step = speed * static_cast<float>(engine::Clock::Delta());
  _gripCurrent = engine::MoveTowards(_gripCurrent, _gripTarget, step);
  _triggerCurrent = engine::MoveTowards(_triggerCurrent, _triggerTarget, step);
  _thumbCurrent = engine::MoveTowards(_thumbCurrent, _thumbTarget, step);
  _pointCurrent = engine::MoveTowards(_pointCurrent, _pointTarget, step);
}

void HandAnim::UpdateAnimator() {
  auto* animator = Owner().Get<engine::Animator>();
  if (!animator) return;
  animator->SetFloat("Flex", _gripCurrent);
  animator->SetFloat("Pinch", _triggerCurrent);
  // Reversed: at 0 the layer counts in full, at 1 not at all.
  animator->SetLayerWeight(1, 1 - _thumbCurrent);
  animator->SetLayerWeight(2, 1 - _pointCurrent);
}

}  // namespace zevrin::avatar
