#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/animation/InverseKinematics.h"
#include "engine/animation/Skeleton.h"
#include "engine/animation/StateMachine.h"
#include "engine/scene/Component.h"

namespace engine {

class Pace;

/// Plays an AnimatorController on what lies below its object, once a frame, after the components'
/// frame steps: states and their behaviours first, then the pose, OnMove, OnInverseKinematics, and
/// the clips' events, which call operations of its object's components by name.
///
/// When its object is deactivated and activated again, states and parameters start anew; what is
/// set in between counts.
class Animator : public Component {
 public:
  float speed = 1;

  /// Whether a Pace lets it move only now and then: what is fine will not be seen.
  bool IsSlowed() const;

  /// Whether the clips' travel moves the object. With a listener to OnMove it never does: that one
  /// does as it likes with DeltaPosition() and DeltaRotation().
  bool applyRootMotion = false;
  Event<Animator*> OnMove;

  /// For each layer that asks for it: the time to set Goals() of that layer. Whatever is not set
  /// anew has no weight.
  Event<Animator*, int> OnInverseKinematics;

  const Ref<AnimatorController>& Controller() const { return controller_; }
  void SetController(Ref<AnimatorController> controller);

  // Parameters by name or hash.
  float GetFloat(NameHash name) const;
  int GetInteger(NameHash name) const;
  bool GetBool(NameHash name) const;  // also whether a trigger is set
  void SetFloat(NameHash name, float value);
  /// One step towards the value, which it nears within about `dampTime`.
  void SetFloat(NameHash name, float value, float dampTime, float deltaTime);
  void SetInteger(NameHash name, int value);
  void SetBool(NameHash name, bool value);
  void SetTrigger(NameHash name);
  void ResetTrigger(NameHash name);
  const std::vector<AnimatorParameter>& Parameters() const { return parameters_.All(); }

  int LayerCount() const { return static_cast<int>(machines_.size()); }
  float LayerWeight(int layer) const;
  void SetLayerWeight(int layer, float weight);

  /// The state that plays; during a transition, the old one, and the next one beside it. A layer
  /// that isn't there plays nothing.
  AnimatorStateInfo CurrentState(int layer = 0) const;
  AnimatorStateInfo NextState(int layer = 0) const;
  bool IsInTransition(int layer = 0) const;
  /// Of the clip that counts most; empty if none plays.
  std::string CurrentClip(int layer = 0) const;

  /// Goes to a state without a transition. Layer -1: the first that has it. Without a time it
  /// begins, unless it is playing already.
  void Play(NameHash state, int layer = -1, std::optional<float> normalizedTime = {});

  /// Takes the objects that are below it now for the body to move.
  void Rebind();

  /// Whether it moves a human body, and a bone of it, see Skeleton::Bone(); none when it has none.
  bool IsHuman() { return Bound().IsHuman(); }
  Transform* Bone(std::string_view name) { return Bound().Bone(name); }

  BodyGoals& Goals(int layer = 0);

  /// How far the body travelled in this frame, and turned, in the world's axes.
  const Vector3& DeltaPosition() const { return deltaPosition_; }
  const Quaternion& DeltaRotation() const { return deltaRotation_; }

  /// Bends the travel so that a bone arrives at a point while the base layer's state goes from one
  /// time to another (0 to 1), each axis with its weight. Ignored in transitions.
  void MatchTarget(std::string bone, const Vector3& point, const Vector3& weights, float from,
                   float to);

  /// Moves all that are switched on. The frame calls this.
  static void StepAll();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  struct Match {
    std::string bone;
    Vector3 point;
    Vector3 weights;
    float from;
    float to;
  };

  void Prepare();  // to play, if it isn't
  void Reset();
  Skeleton& Bound();
  const StateMachine* Machine(int layer) const;

  void Step(float seconds);
  void Pose();
  void Travel();
  Vector3 WayToMatch();
  void Reach();
  void SendEvents();

  Ref<AnimatorController> controller_;
  Hold controllerMemory_;  // the state machines read it for as long as they live
  bool resetDue_ = true;
  bool stepping_ = false;
  Ref<Pace> pace_;

  AnimatorParameters parameters_;
  std::vector<std::unique_ptr<StateMachine>> machines_;  // a layer each, as are the next two
  std::vector<float> layerWeights_;
  std::vector<BodyGoals> goals_;

  Skeleton skeleton_;
  bool bound_ = false;
  std::vector<PlayingClip> clips_;  // in this frame, the base layer's first
  std::size_t baseClips_ = 0;

  Vector3 deltaPosition_;
  Quaternion deltaRotation_ = Quaternion::identity;
  std::optional<Match> match_;
};

}  // namespace engine
