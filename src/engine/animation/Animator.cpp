/*
 * Keeps a list of the animators that are switched on and steps them once a frame. A step advances
 * a state machine per layer, gathers the playing clips into clips_, poses the skeleton from them,
 * and then uses the same clips for travel and events. A change of controller or a deactivated
 * object only marks a reset; Prepare() carries it out at the next use outside a step. This matters
 * because state behaviours, listeners and clip events run in the middle of a step and may call
 * back into the animator.
 */
#include "engine/animation/Animator.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Guard.h"
#include "engine/loop/Clock.h"
#include "engine/scene/Pace.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

struct Player {
  Ref<Animator> animator;
  Ref<Pace> pace;
};

std::vector<Player>& Playing() {
  // Never freed, so animators switched off while the program ends still find the list.
  static auto* players = new std::vector<Player>;
  return *players;
}

}  // namespace

void Animator::StepAll() {
  const HoldAll memory;
  // Goes through a copy, since a step can switch animators on or off and so change the list. For
  // the same reason an entry is checked again just before its step.
  for (const Player& player : std::vector(Playing())) {
    Pace::Live(player.pace.Get(), [animator = player.animator.Get()] {
      if (!animator || !animator->IsActiveAndEnabled()) return;
      Guarded("An animator failed", animator,
              [&] { animator->Step(static_cast<float>(Clock::Delta()) * animator->speed); });
      // Cleared out here rather than in Step(), so that a step that fails halfway doesn't block
      // later resets.
      animator->stepping_ = false;
    });
  }
}

bool Animator::IsSlowed() const {
  return pace_ && pace_->IsSlowed();
}

void Animator::WhenEnabled() {
  Prepare();
  pace_ = Pace::Of(*this);
  Playing().push_back({this, pace_});
}

void Animator::WhenDisabled() {
  std::erase_if(Playing(), [this](const Player& player) { return player.animator.Id() == Id(); });
  // Switching off just the component keeps states and parameters. The reset is only marked, so a
  // parameter set while the object is inactive resets first and then keeps its new value.
  if (!Owner().IsActiveInHierarchy()) resetDue_ = true;
}

void Animator::SetController(Ref<AnimatorController> controller) {
  // Setting the same controller again must not restart its states.
  if (controller == controller_) return;
  controller_ = controller;
  resetDue_ = true;
  bound_ = false;
  Prepare();
}

void Animator::Prepare() {
  // A behaviour may ask for this in the middle of a step, whose state machine has to last.
  if (resetDue_ && !stepping_) Reset();
}

void Animator::Reset() {
  resetDue_ = false;
  parameters_ = {};
  machines_.clear();
  layerWeights_.clear();
  goals_.clear();
  clips_.clear();
  match_.reset();
  // Only now may the old controller go: the machines that read it were cleared above.
  controllerMemory_ = Hold(controller_.Get());
  if (!controller_) return;
  parameters_.Reset(*controller_);
  for (const auto& layer : controller_->layers) {
    // LayerCount() is read before the machine is added, so it is that machine's own layer number.
    machines_.push_back(std::make_unique<StateMachine>(*this, layer, LayerCount()));
    layerWeights_.push_back(layer.weight);
  }
  goals_.resize(machines_.size());
}

void Animator::Rebind() {
  bound_ = false;
}

// Binds on first use after a Rebind() or a new controller, and prepares the skeleton for the clips
// of the states, blended ones included, and for the reaching bones of layers with inverse
// kinematics. Objects added below later are not taken in until Rebind().
Skeleton& Animator::Bound() {
  if (bound_) return skeleton_;
  bound_ = true;
  skeleton_.Bind(GetTransform());
  for (const auto& machine : machines_) {
    for (const auto& state : machine->Layer().states) {
      if (state.clip) skeleton_.Prepare(*state.clip);
      for (const auto& [clip, at] : state.blend) {
        if (clip) skeleton_.Prepare(*clip);
      }
    }
    if (!machine->Layer().inverseKinematics) continue;
    for (const auto bone : kReachingBones) skeleton_.Prepare(bone);
  }
  return skeleton_;
}

// ---- Parameters

float Animator::GetFloat(NameHash name) const {
  return static_cast<float>(parameters_.Get(name));
}
int Animator::GetInteger(NameHash name) const {
  return ToInteger<int>(parameters_.Get(name));
}
bool Animator::GetBool(NameHash name) const {
  return parameters_.Get(name) != 0;
}

void Animator::SetFloat(NameHash name, float value) {
  Prepare();
  parameters_.Set(name, value);
}
void Animator::SetFloat(NameHash name, float value, float dampTime, float deltaTime) {
  // With dampTime 0.1 and deltaTime 0.1 this is 1 - 1/e, about 0.63 of the remaining way. Two half
  // steps towards the same value cover as much as one whole, so the frame rate doesn't change the
  // pace. Without a dampTime the value is reached at once.
  const float step = dampTime > 0 ? 1 - std::exp(-deltaTime / dampTime) : 1;
  SetFloat(name, Lerp(GetFloat(name), value, step));
}
void Animator::SetInteger(NameHash name, int value) {
  Prepare();
  parameters_.Set(name, value);
}
void Animator::SetBool(NameHash name, bool value) {
  Prepare();
  parameters_.Set(name, value);
}
void Animator::SetTrigger(NameHash name) {
  SetBool(name, true);
}
void Animator::ResetTrigger(NameHash name) {
  SetBool(name, false);
}

// ---- Layers and states

const StateMachine* Animator::Machine(int layer) const {
  // The bounds check on which the methods below rely: their callers get weight 0, an empty state
  // or no transition for a layer that isn't there.
  return layer >= 0 && layer < LayerCount() ? machines_[layer].get() : nullptr;
}

float Animator::LayerWeight(int layer) const {
  return Machine(layer) ? layerWeights_[layer] : 0;
}
void Animator::SetLayerWeight(int layer, float weight) {
  Prepare();
  if (Machine(layer)) layerWeights_[layer] = Clamp01(weight);
}

AnimatorStateInfo Animator::CurrentState(int layer) const {
  const auto* machine = Machine(layer);
  return machine ? machine->Current() : AnimatorStateInfo();
}
AnimatorStateInfo Animator::NextState(int layer) const {
  const auto* machine = Machine(layer);
  return machine ? machine->Next() : AnimatorStateInfo();
}
bool Animator::IsInTransition(int layer) const {
  const auto* machine = Machine(layer);
  return machine && machine->IsInTransition();
}

std::string Animator::CurrentClip(int layer) const {
  std::vector<PlayingClip> clips;
  if (const auto* machine = Machine(layer)) machine->AddClips(clips);
  // Of equal weights the first clip wins; with no clips this is end(), which must not be read.
  const auto most = std::ranges::max_element(clips, {}, &PlayingClip::weight);
  return most == clips.end() ? "" : most->clip->name;
}

void Animator::Play(NameHash state, int layer, std::optional<float> normalizedTime) {
  Prepare();
  for (int i = 0; i < LayerCount(); ++i) {
    // Play() on a machine says whether it has the state, so with -1 the layers are tried in order
    // up to the first that does.
    if ((layer == -1 || layer == i) && machines_[i]->Play(state, normalizedTime)) return;
  }
  const std::string file = controller_ ? controller_->name + ".json: " : "";
  LogWarning(file + Owner().name + " has no such state to play", this);
}

BodyGoals& Animator::Goals(int layer) {
  // Unlike the queries above, this throws std::out_of_range for a layer that isn't there, negative
  // ones included.
  return goals_.at(layer);
}

// ---- A frame

void Animator::Step(float seconds) {
  Prepare();
  if (machines_.empty()) return;
  // From here until StepAll() clears it, Prepare() leaves machines_ and clips_ alone, which the
  // loops below are still going through.
  stepping_ = true;
  for (const auto& machine : machines_) machine->Step(parameters_, seconds);
  Pose();
  Travel();
  Reach();
  SendEvents();
}

void Animator::Pose() {
  auto& skeleton = Bound();
  skeleton.BeginPose();
  clips_.clear();
  baseClips_ = 0;
  for (std::size_t layer = 0; layer < machines_.size(); ++layer) {
    // A layer without weight adds no clips, so it sends no events either; if it is the base layer,
    // the body doesn't travel.
    if (layerWeights_[layer] <= 0) continue;
    const std::size_t first = clips_.size();
    machines_[layer]->AddClips(clips_);
    for (std::size_t i = first; i < clips_.size(); ++i) {
      const auto& [clip, from, to, weight, leads] = clips_[i];
      const float second = clip->SecondAt(to);
      skeleton.Add(*clip, second, weight);
      for (const auto& [name, curve] : clip->parameters) {
        // Not weighted: of several clips with a curve for the same parameter, the last one counts.
        // The machines have already stepped, so their transitions see the value in the next frame.
        parameters_.Set(name, curve.Evaluate(second));
      }
    }
    skeleton.EndLayer(layerWeights_[layer]);
    if (layer == 0) baseClips_ = clips_.size();
  }
  skeleton.ApplyPose();
}

void Animator::Travel() {
  Motion motion;
  for (std::size_t i = 0; i < baseClips_; ++i) {
    const auto& playing = clips_[i];
    const Motion own = playing.clip->MotionBetween(playing.from, playing.to);
    motion.position += own.position * playing.weight;
    // Each clip adds its share of the turn: 10 and 30 degrees about one axis at weight 0.5 each
    // give about 5 + 15 = 20.
    motion.rotation = motion.rotation * Lerp(Quaternion::identity, own.rotation, playing.weight);
  }
  auto& transform = GetTransform();
  const Quaternion rotation = transform.Rotation();
  deltaPosition_ = transform.ToWorldVector(motion.position) + WayToMatch();
  // Restates the turn from the body's own axes in the world's, so that deltaRotation_ * rotation
  // equals rotation * motion.rotation.
  deltaRotation_ = rotation * motion.rotation * Inverse(rotation);

  // Told once both deltas are set, so that behaviours and OnMove listeners can read this frame's
  // values.
  for (const auto& machine : machines_) machine->Tell(&StateBehaviour::WhenMoving);
  if (OnMove.HasListeners()) {
    Guarded("OnMove", this, [this] { OnMove.Raise(this); });
  } else if (applyRootMotion) {
    transform.Move(deltaPosition_);
    transform.SetRotation(deltaRotation_ * rotation);
  }
}

void Animator::MatchTarget(std::string bone, const Vector3& point, const Vector3& weights,
                           float from, float to) {
  if (!IsInTransition()) match_ = {std::move(bone), point, weights, from, to};
}

Vector3 Animator::WayToMatch() {
  if (!match_ || baseClips_ == 0) return {};
  const auto& playing = clips_.front();
  // Takes whole rounds off, so that the window from 0 to 1 is compared within the current round of
  // a loop.
  const double round = playing.clip->loop ? std::floor(playing.from) : 0;
  const double before = std::max<double>(playing.from - round, match_->from);
  const double now = playing.to - round;
  const Transform* bone = Bone(match_->bone);
  // The window is over or can't be used any more, so the match is dropped; a window that hasn't
  // begun yet, below, keeps it.
  if (IsInTransition() || !bone || before >= match_->to) {
    match_.reset();
    return {};
  }
  if (now <= before) return {};
  // The part of the remaining window that this frame covers. For a window from 0.2 to 0.6, a frame
  // from 0.3 to 0.4 takes 0.1 / 0.3, a third of the way left, and the one that reaches 0.6 takes
  // all of it. The distance is measured anew each time, so the animation's own movement is made up
  // for.
  const double share = std::min((now - before) / (match_->to - before), 1.0);
  return Scale(match_->point - bone->Position(), match_->weights) * static_cast<float>(share);
}

void Animator::Reach() {
  for (int layer = 0; layer < LayerCount(); ++layer) {
    auto& machine = *machines_[layer];
    if (!machine.Layer().inverseKinematics) continue;
    // Emptied first, so that goals from the last frame don't linger. Listeners fill them before
    // the state behaviours, which therefore have the last word.
    goals_[layer] = {};
    Guarded("OnInverseKinematics", this, [&] { OnInverseKinematics.Raise(this, layer); });
    machine.Tell(&StateBehaviour::WhenInverseKinematics);
    // Qualified, since the member of the same name hides the free function. Travel() has already
    // run, so the limbs reach from where the body now stands.
    engine::Reach(Bound(), GetTransform(), goals_[layer]);
  }
}

void Animator::SendEvents() {
  for (const auto& playing : clips_) {
    // Uses the same stretch of time as the pose and the travel, so events keep in step with what
    // is shown.
    if (playing.leads && playing.weight > 0) {
      playing.clip->SendEvents(Owner(), playing.from, playing.to);
    }
  }
}

}  // namespace engine
