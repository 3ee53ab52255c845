/*
 * Moves one ship of a flock by one step and then turns its state into a particle. The movement job
 * reads the others from a copy of the last step, so where they seem to be does not depend on the
 * order of execution, and writes to the live list. On the way through the others it gathers the
 * pull of mates and the push of close ships, and also chooses, drops or shoots its target. The
 * copy job relies on the particle's old position to find the way flown.
 */
#include "world/simulation/Boid.h"

#include <limits>

#include "engine/math/Random.h"

namespace zevrin::world::simulation {

using namespace engine;

namespace {

// Metres within which a ship minds others.
constexpr float kMateRange = 100;
constexpr float kEnemyRange = 350;
constexpr float kCrowdedRange = 50;

// After these a ship takes the next enemy in range, even if its target still flies: about 70
// seconds at 60 steps a second.
constexpr int kOldestTarget = 4199;  // steps
constexpr float kReloadSeconds = 0.8f;
constexpr float kTurnSpeed = 100 * kDegreesToRadians;

/// Unlike Normalized(), also of very short ones.
Vector3 Unit(const Vector3& v) {
  const float squared = SquaredLength(v);
  // The comparison also fails for NaN, which therefore answers zero too.
  return squared > std::numeric_limits<float>::min() ? v / std::sqrt(squared) : Vector3::zero;
}

void DropTarget(Boid& ship) {
  ship.targetID = -1;
  ship.targetAge = 0;
}

}  // namespace

// Assigning a whole new Boid puts the fields not named here back to their defaults, so the ship is
// inactive and has no place. ResetBoid can pass the ship's own team and id because they arrive by
// value.
void Boid::Init(int team, int id) {
  *this = {.health = 100,
           .damage = 22,
           .rateOfFire = 0.5f,
           .speed = 10,
           .targetID = -1,
           .targetAge = 1,
           .team = team,
           .id = id};
}

void Boid::Spawn(const Vector3& place, const Vector3& direction) {
  position = place + Random::InsideUnitSphere();
  // Starts far longer than 1, so a new ship shoots out: from 10, flying straight on, the first
  // step leaves 5.25, which times speed 10 is 52.5 metres a second. Later steps bring it down
  // towards 10.
  velocity = direction * speed;
  active = true;
}

void BoidMovementJob::Execute(int index) const {
  Boid& ship = _boids[index];
  if (!ship.active) return;
  if (ship.targetID < 0 || !_boidsAlt[ship.targetID].active) DropTarget(ship);
  const bool hunts = ship.targetID >= 0;
  const Vector3 way =
      Unit((hunts ? _boidsAlt[ship.targetID].position : ship.destination) - ship.position);
  // Within about 32 degrees of the target.
  const bool isFacing = hunts && Dot(Unit(ship.velocity), way) > 0.85f;
  ship.rateOfFire -= deltaTime;

  // The tiny last term still gives a direction where the others cancel out.
  const Vector3 wanted = ship.velocity + way * (hunts ? 2 : 1) + MeetOthers(ship, isFacing) +
                         Vector3::one * std::numeric_limits<float>::epsilon();
  const Vector3 heading = RotateTowards(ship.velocity, Unit(wanted), deltaTime * kTurnSpeed, 0);
  // Uses smoothVel as the last step left it, so that has to be updated afterwards.
  ship.velocity = Lerp(ship.velocity, Lerp(ship.smoothVel, heading, 0.5f), 0.5f);
  ship.smoothVel = Lerp(ship.smoothVel, heading, 0.1f);
  ship.position += ship.velocity * ship.speed * deltaTime;
  ++ship.targetAge;
}

// Answers where they make it want to go.
Vector3 BoidMovementJob::MeetOthers(Boid& ship, bool isFacing) const {
  Vector3 alignment, cohesion, separation;
  float mates = 0, crowding = 0;
  for (const Boid& other : _boidsAlt) {
    if (!other.active || other.id == ship.id) continue;
    const Vector3 way = other.position - ship.position;
    const float distance = Length(way);
    if (other.team != ship.team) {
      // An enemy shot down in this step no longer crowds the ship either.
      if (distance < kEnemyRange && !Engage(ship, other.id, isFacing)) continue;
    } else if (distance < kMateRange) {
      ++mates;
      alignment += other.velocity;
      cohesion += way * 0.1f;
    }
    // Distance zero would divide by zero. Each neighbour, friend or enemy, pushes with a length of
    // 10 however near it is; averaged and halved below, that makes 5 at most.
    if (distance > 0 && distance <= kCrowdedRange) {
      ++crowding;
      separation -= way / (0.1f * distance);
    }
  }
  return (alignment * 0.1f + cohesion * 0.01f) / std::max(mates, 1.0f) +
         separation * 0.5f / std::max(crowding, 1.0f);
}

// False: that was its target, and has been shot down in this step.
bool BoidMovementJob::Engage(Boid& ship, int enemy, bool isFacing) const {
  // The others come in order of id, so the first enemy in range is taken, not the nearest.
  // Choosing ends the call, so the first shot at it comes in a later step at the earliest.
  if ((ship.targetID < 0 || ship.targetAge > kOldestTarget) && enemy != playerBoid) {
    ship.targetID = enemy;
    ship.targetAge = 0;
    return true;
  }
  if (enemy != ship.targetID) return true;
  // The live entry, not the copy: a ship that moved earlier in this step may already have shot it
  // down.
  Boid& target = _boids[enemy];
  if (!target.active) {
    DropTarget(ship);
    return false;
  }
  if (ship.rateOfFire <= 0 && isFacing) {
    // With damage 22 and health 100 the fifth hit shoots it down.
    target.health -= ship.damage;
    ship.shooting = true;
    ship.rateOfFire = kReloadSeconds;
  }
  target.active = target.health > 0;
  return true;
}

Vector3 BoidMovementJob::RotateTowards(const Vector3& start, const Vector3& end, float maxAngle,
                                       float maxMagnitude) {
  const float product = Dot(start, end);
  if (product > 0.9999999f) return end;
  Vector3 axis = Unit(Cross(start, end));
  // Parallel or opposite directions have no axis of their own, so any one across `start` will do;
  // `up` serves where `start` lies along `right`.
  for (const Vector3& any : {Vector3::right, Vector3::up}) {
    if (axis == Vector3::zero) axis = Unit(Cross(start, any));
  }
  const float angle = std::min(maxAngle, std::acos(std::max(product, -1.0f)));
  const Vector3 turned = Quaternion::AngleAxis(angle * kRadiansToDegrees, axis) * start;
  return Unit(turned * ClampedMove(Length(start), Length(end), maxMagnitude));
}

// A limit of NaN means no limit.
float BoidMovementJob::ClampedMove(float start, float end, float clampedDelta) {
  return std::isnan(clampedDelta) ? end : MoveTowards(start, end, clampedDelta);
}

Vector3 BoidMovementJob::Slerp(const Vector3& start, const Vector3& end, float percent) {
  const float product = std::clamp(Dot(start, end), -1.0f, 1.0f);
  const float angle = std::acos(product) * percent;
  // Turns within the plane of both, along the part of `end` that stands at right angles to
  // `start`.
  return start * std::cos(angle) + Unit(end - start * product) * std::sin(angle);
}

void BoidCopyJob::Execute(int index) const {
  const Boid& ship = _boids[index];
  Particle& particle = _particles[index];
  if (!ship.active) {
    particle.position = {};
    // Boids leaves out particles with nothing remaining, and the next step takes this one for not
    // seen.
    particle.remaining = -10;
    particle.size = 0;
    return;
  }
  // One that has just come has flown no way yet.
  const bool wasSeen = particle.remaining > 0;
  // Has to come before the position is overwritten, as the way flown is the difference of the two.
  particle.velocity = Unit(wasSeen ? ship.position - particle.position : ship.velocity);
  if (particle.velocity != Vector3::zero) {
    particle.rotation = Quaternion::LookRotation(particle.velocity);
  }
  particle.position = ship.position;
  // Counts steps here: after -10 it goes 0.1, 1.1, 2.1 and so on up to 10, so a flying ship is
  // always above zero.
  particle.remaining = std::clamp(particle.remaining + 1, 0.1f, 10.0f);
  particle.size = index == playerBoid ? 0.1f : 1;
}

}  // namespace zevrin::world::simulation
