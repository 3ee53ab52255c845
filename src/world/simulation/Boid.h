#pragma once
#include <span>

#include "engine/math/Vector.h"
#include "engine/view/ParticleSystem.h"

namespace zevrin::world::simulation {

/// One fighter of a flock. Its id is its place in the flock's lists.
struct Boid {
  engine::Vector3 position;
  engine::Vector3 velocity;  // its heading: tends to length 1
  engine::Vector3 smoothVel;
  engine::Vector3 destination;  // while it has no target
  bool active = false;          // it flies
  bool shooting = false;        // its laser is still to be shown
  float health = 0;
  float damage = 0;      // that each of its hits does
  float rateOfFire = 0;  // seconds until it can fire
  float speed = 0;
  int targetID = 0;   // -1: none
  int targetAge = 0;  // steps since it chose that
  int team = 0;
  int id = 0;

  /// Whole, and waiting to be spawned.
  void Init(int team, int id);
  void ResetBoid() { Init(team, id); }
  /// Within a metre of that place.
  void Spawn(const engine::Vector3& place, const engine::Vector3& direction);
};

/// Steers ships with their team, clear of all others and after an enemy, and lets them fire. For
/// any thread, but one ship after the other: each writes into the one that it hits.
struct BoidMovementJob {
  std::span<Boid> _boids;
  std::span<const Boid> _boidsAlt;  // as they were before this step
  float deltaTime = 0;
  int playerBoid = -1;  // nobody chooses it as his target

  void Execute(int index) const;

  /// Turns by at most so many radians, and answers a direction of length 1. A `start` so long that
  /// its product with `end` reaches 1 turns all the way at once.
  static engine::Vector3 RotateTowards(const engine::Vector3& start, const engine::Vector3& end,
                                       float maxAngle, float maxMagnitude);
  static float ClampedMove(float start, float end, float clampedDelta);
  static engine::Vector3 Slerp(const engine::Vector3& start, const engine::Vector3& end,
                               float percent);

 private:
  engine::Vector3 MeetOthers(Boid& ship, bool isFacing) const;
  bool Engage(Boid& ship, int enemy, bool isFacing) const;
};

/// Makes each ship's particle show where it is. For any thread.
struct BoidCopyJob {
  std::span<engine::Particle> _particles;
  std::span<const Boid> _boids;
  int playerBoid = -1;  // drawn small: a camera sits in it

  void Execute(int index) const;
};

}  // namespace zevrin::world::simulation
