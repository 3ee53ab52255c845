/*
 * Moves platforms and keeps each move as a step that GetDeltaPositionAndRotation gives out.
 * Shuttles drive themselves: Travel stores a step towards one of two points, applies it and turns
 * back on arrival. Watched platforms compare their pose with the last one remembered. A shuttle's
 * points must leave it before the first Travel, or they would move along with it.
 */
#include "games/course/MovingPlatforms.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "player/GlidelCapsulePawn.h"

namespace zevrin::games::course {

using engine::Clock, engine::Transform, engine::Vector3;

Vector3 Shuttle::CurrentDestination() const {
  return (isMovingForward ? endPoint : startPoint)->Position();
}

Vector3 Shuttle::UpDirection() const {
  const Transform* parent = GetTransform().Parent();
  return (parent ? *parent : GetTransform()).Up();
}

void Shuttle::WhenStarted() {
  startPoint->SetParent(GetTransform().Parent());
  endPoint->SetParent(GetTransform().Parent());
}

bool Shuttle::Travel() {
  constexpr float kThere = 0.01f;  // metres
  const auto seconds = static_cast<float>(Clock::Delta());
  Transform& place = GetTransform();
  const Vector3 destination = CurrentDestination();
  // The step is capped by the way that is left, so it doesn't overshoot: at 2 m/s and 0.02 s it is
  // 0.04 m, but 0.03 m if only that is left.
  step_ = {MoveTowards(Vector3::zero, destination - place.Position(), speed * seconds),
           engine::Quaternion::AngleAxis(angularSpeed * seconds, UpDirection())};
  place.SetPositionAndRotation(place.Position() + step_.position,
                               Normalized(step_.rotation * place.Rotation()));
  if (Distance(place.Position(), destination) >= kThere) return false;
  isMovingForward = !isMovingForward;
  return true;
}

void MovingPlatform::WhenStarted() {
  Shuttle::WhenStarted();
  onStartReached.Raise();
}

void MovingPlatform::EachPhysicsStep() {
  // Travel has already flipped the direction when it answers true, so moving forward now means
  // that the start was just reached.
  if (Travel()) (isMovingForward ? onStartReached : onEndReached).Raise();
}

void WatchedPlatform::Measure() {
  const engine::Pose now = CurrentPose();
  step_ = {now.position - last_.position, Inverse(last_.rotation) * now.rotation};
  last_ = now;
}

engine::Pose MovingPlatformTracker::CurrentPose() const {
  return {GetTransform().Position(), GetTransform().Rotation()};
}

namespace GlidelCharacterControllerDemo {

void MovingPlatform::WhenStarted() {
  const auto& children = GetTransform().Children();
  if (children.size() < 2) {
    SetEnabled(false);
    throw std::runtime_error("A moving platform needs two children to go between");
  }
  // Both children are taken before the base class gives them another parent, which may change the
  // list they are read from.
  startPoint = children[0];
  endPoint = children[1];
  MovingPlatformDemo::WhenStarted();
}

Vector3 MovingRigidbody::Velocity() const {
  return GetDeltaPositionAndRotation().position / static_cast<float>(Clock::FixedDelta());
}

void MovingRigidbody::WhenEnabled() {
  body_ = Owner().Get<engine::Rigidbody>();
  // CurrentPose reads body_, so the body has to be fetched first.
  Remember();
}

void MovingRigidbody::WhenContactBegan(const engine::Contact& contact) {
  auto* pawn = contact.Object().Get<player::GlidelCapsulePawn>();
  const Vector3 towardsPawn = -contact.points.front().normal;
  if (!pawn || !contact.body || Dot(towardsPawn, Velocity()) <= 0) return;
  const bool stands = pawn->IsGrounded() && pawn->Platform() != &GetTransform();
  if (!stands && towardsPawn.y > 0.7f) return;  // he lands on it, and it carries him
  // Only the velocity along the push counts, scaled by the masses: 3 m/s straight at the pawn,
  // with 20 kg against 80 kg, gives 0.75.
  pawn->AddImpulse(Project(Velocity(), towardsPawn) * (body_->mass / contact.body->mass));
}

}  // namespace GlidelCharacterControllerDemo

}  // namespace zevrin::games::course
