#pragma once
#include "engine/animation/NameHash.h"
#include "engine/core/Object.h"

namespace engine {

class Animator;

/// A state that plays on a layer of an animator, as it is now.
struct AnimatorStateInfo {
  NameHash name;  // "Walk"
  NameHash path;  // "Base Layer.Walk"
  NameHash tag;
  float normalizedTime = 0;  // in lengths of the state: 2.5 is the middle of the third round
  float length = 0;          // seconds
  bool loop = false;

  /// Its name or its path.
  bool IsName(NameHash other) const { return other && (other == name || other == path); }
  bool IsTag(NameHash other) const { return other && other == tag; }
};

/// Behaviour of a state of a controller. Each animator that plays the controller has its own. What
/// a class describes can be set in the controller's file.
class StateBehaviour : public Object {
 public:
  Actor writer = Acting::Now();  // for whom it acts, whoever plays the controller

  virtual void WhenEntered(Animator&, const AnimatorStateInfo&, int /*layer*/) {}
  /// From the frame after it was entered, until it has been left.
  virtual void EachFrame(Animator&, const AnimatorStateInfo&, int /*layer*/) {}
  virtual void WhenLeft(Animator&, const AnimatorStateInfo&, int /*layer*/) {}
  /// With Animator::OnMove and Animator::OnInverseKinematics.
  virtual void WhenMoving(Animator&, const AnimatorStateInfo&, int /*layer*/) {}
  virtual void WhenInverseKinematics(Animator&, const AnimatorStateInfo&, int /*layer*/) {}
};

}  // namespace engine
