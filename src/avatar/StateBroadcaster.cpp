/*
 * Passes an animator state's callbacks on to a receiver, and its entry and exit also as named
 * messages to the animator's object. Only entry looks for the receiver; the other callbacks use
 * the one it found and skip the receiver if there is none.
 */
#include "avatar/StateBroadcaster.h"

#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

using engine::Animator;

void StateBroadcaster::WhenEntered(Animator& animator, const State& state, int layer) {
  const std::string message = "OnEnter" + behaviourName;
  // Kept once found; while there is none, each entry looks again.
  if (!receiver_) receiver_ = animator.Owner().Get<IStateEventsReceiver>();
  // For "Wave" the receiver hears "Wave" and then "OnEnterWave", but on exit only "OnExitWave".
  if (receiver_) receiver_->OnBehaviourEnter(animator, state, layer, behaviourName);
  if (receiver_) receiver_->OnBehaviourEnter(animator, state, layer, message);
  animator.Owner().SendNamed(message);
}

void StateBroadcaster::EachFrame(Animator& animator, const State& state, int layer) {
  if (receiver_) receiver_->OnBehaviourUpdate(animator, state, layer, behaviourName);
}

void StateBroadcaster::WhenLeft(Animator& animator, const State& state, int layer) {
  const std::string message = "OnExit" + behaviourName;
  if (receiver_) receiver_->OnBehaviourExit(animator, state, layer, message);
  animator.Owner().SendNamed(message);
}

void StateBroadcaster::WhenMoving(Animator& animator, const State& state, int layer) {
  if (receiver_) receiver_->OnBehaviourMove(animator, state, layer, behaviourName);
}

void StateBroadcaster::WhenInverseKinematics(Animator& animator, const State& state, int layer) {
  if (receiver_) receiver_->OnBehaviourIK(animator, state, layer, behaviourName);
}

}  // namespace zevrin::avatar
