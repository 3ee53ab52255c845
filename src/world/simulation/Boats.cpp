/*
 * Floats a boat on a set of points and drives it by throttle and steering. Each physics step
 * pushes up the points below the water's surface, plays their splashes and wakes, and notes in
 * `underwater` whether some point is wet. The controller reads the axes once a frame and applies
 * them in its own physics step, where `underwater` chooses the drag and permits thrust.
 */
#include "world/simulation/Boats.h"

#include "engine/input/LegacyInput.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "player/interaction/InputLocks.h"
#include "player/interaction/SittingPlace.h"

namespace zevrin::world::simulation {

using namespace engine;
using player::interaction::LockInputManager, player::interaction::SittingPlace;

namespace {

constexpr float kWakeSpeed = 0.2f;  // metres a second
constexpr float kLeastThrottle = 0.1f;
constexpr float kCapsized = 70;  // degrees

ParticleSystem* At(const std::vector<Ref<ParticleSystem>>& systems, std::size_t index) {
  return index < systems.size() ? systems[index].Get() : nullptr;
}

// Vertical speed sets the brightness: 3 metres a second gives 0.3, and from 7.5 on it stays at
// 0.75.
void Splash(ParticleSystem& splash, float speed) {
  const float grey = std::min(std::abs(speed) * 0.1f, 0.75f);
  splash.color = {grey, grey, grey, grey};
  splash.Emit(CeilToInt(splash.rate));
}

// Between zero and kLeastThrottle the time stands still. The limits are tested before the step, so
// it can pass 0 or 1 by up to one frame.
void Ramp(float& held, float throttle) {
  const auto seconds = static_cast<float>(Clock::Delta());
  if (throttle <= 0 && held > 0) held -= seconds;
  if (throttle >= kLeastThrottle && held < 1) held += seconds;
}

}  // namespace

void Floater::WhenStarted() {
  water_ = Owner().Get<WaterManager>();
  body_ = Owner().Get<Rigidbody>();
}

void Floater::EachPhysicsStep() {
  if (!water_->oceanMat) return;
  // Keeps last step's answers, which Float compares with; new points begin dry.
  isUnder_.resize(floaters.size());
  for (std::size_t point = 0; point < floaters.size(); ++point) Float(point);
  underwater = std::count(isUnder_.begin(), isUnder_.end(), true) > 0;
}

void Floater::Float(std::size_t point) {
  const Vector3 position = floaters[point]->Position(), velocity = body_->Velocity();
  const float depth = water_->WaterHeightAtPosition(position) - position.y;
  const bool isUnder = depth > 0;
  // With a power of 15, a depth of 0.4 metres gives 6 newtons. Pushing at the point itself also
  // turns the body, so the deeper side rises faster.
  if (isUnder) body_->AddForceAt(Vector3::up * floatingPower * std::min(depth, 1.0f), position);

  if (ParticleSystem* wake = At(moving, point)) {
    const bool cuts = isUnder && std::hypot(velocity.x, velocity.z) > kWakeSpeed;
    cuts ? wake->Play() : wake->Stop();
  }
  ParticleSystem* splash = At(inOut, point);
  // Has to come before isUnder_ is overwritten, as only a change since the last step splashes.
  if (splash && isUnder != isUnder_[point]) Splash(*splash, velocity.y);
  isUnder_[point] = isUnder;
}

void BoatController::WhenStarted() {
  if (!floater) floater = Owner().Get<Floater>();
  if (!rb) rb = Owner().Get<Rigidbody>();
}

void BoatController::EachFrame() {
  const bool obeys = Obeys();
  horizontal_ = obeys ? LegacyInput::RawAxis("Horizontal") : 0;
  vertical_ = obeys ? LegacyInput::RawAxis("Vertical") : 0;
  Ramp(elapsedTime, vertical_);
  Ramp(elapsedTimeBack, -vertical_);
}

bool BoatController::Obeys() {
  const auto seats = Owner().GetAllDownwards<SittingPlace>();
  // Stored apart from the answer, so IsSteered stays true while the keys are locked.
  hasPlayer_ = std::ranges::any_of(seats, &SittingPlace::HasPlayer);
  return (hasPlayer_ || seats.empty()) && LockInputManager::AreKeysFree();
}

void BoatController::EachPhysicsStep() {
  const auto seconds = static_cast<float>(Clock::FixedDelta());
  Right(seconds);
  rb->drag = floater->underwater ? dragUnder : dragOver;
  if (floater->underwater && turnHelper) Drive(seconds);
}

void BoatController::Right(float seconds) {
  Transform& boat = GetTransform();
  if (Angle(Vector3::up, boat.Up()) <= kCapsized) return;
  // Keeps the heading and levels the rest. A step of 0.02 seconds covers a tenth of the remaining
  // turn.
  boat.SetRotation(Slerp(boat.Rotation(), Quaternion::Euler(0, boat.Angles().y, 0), seconds * 5));
}

void BoatController::Drive(float seconds) {
  const Transform& boat = GetTransform();
  rb->AddTorque(boat.Up() * horizontal_ * 100 * turnSpeed * seconds);
  // The throttle's sign points it backwards in reverse. At speed 10, full throttle, a full curve
  // and 0.02 seconds, the force is 3 forwards but 1.2 backwards.
  const Vector3 thrust = turnHelper->Forward() * speed * vertical_ * seconds * 300;
  if (vertical_ > kLeastThrottle) {
    rb->AddForce(thrust * accelerationCurve.Evaluate(elapsedTime) * 0.05f);
    rb->AddTorque(-boat.Right() * vertical_ * tiltForce * seconds);
  } else if (vertical_ < -kLeastThrottle) {
    rb->AddForce(thrust * accelerationCurve.Evaluate(elapsedTimeBack) * 0.02f);
  }
}

}  // namespace zevrin::world::simulation
