/*
 * Runs the flock by handing its lists back and forth between the frame and a flight in the
 * background. The end of a frame posts a flight over the live ships, with the snapshot as its view
 * of the others. The next frame first completes that flight, then spawns, explodes, shows lasers
 * and carries the rider, and takes a new snapshot last. Code that touches the live ships or
 * particles must therefore call WaitForFlight first, while questions read the snapshot and damage
 * is gathered in a list of its own.
 */
#include "world/simulation/Boids.h"

#include <limits>
#include <mutex>

#include "engine/loop/Background.h"
#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/scene/FindInScenes.h"

namespace zevrin::world::simulation {

using namespace engine;

namespace {

constexpr float kLeastSpawnSeconds = 0.05f;
constexpr float kLaserSpeed = 1200;

}  // namespace

/// One step of all ships. Whoever asks first does it, so the frame never waits behind other work in
/// the background.
struct Boids::Flight {
  // Both jobs hold spans into the flock's vectors, so these must not be resized or cleared before
  // the flight is done.
  BoidMovementJob movement;
  BoidCopyJob copy;
  std::mutex mutex;
  bool isDone = false;

  void Complete() {
    // Whoever comes second waits here until the first has finished, then finds isDone set and
    // leaves without touching the spans.
    const std::lock_guard lock(mutex);
    if (std::exchange(isDone, true)) return;
    const int count = static_cast<int>(movement._boids.size());
    for (int i = 0; i < count; ++i) movement.Execute(i);
    // Runs after all have moved, since a later ship can still shoot down an earlier one.
    for (int i = 0; i < count; ++i) copy.Execute(i);
  }
};

Boids* Boids::Instance() {
  static Ref<Boids> instance;
  if (!instance) instance = FindInScenes<Boids>();
  return instance.Get();
}

Boid Boids::GetBoid(int id) const {
  return id >= 0 && id < std::ssize(snapshot_) ? snapshot_[id] : nullBoid;
}

Boid Boids::GetClosestBoid(const Vector3& positionWS, int team) const {
  const Boid* closest = &nullBoid;
  float least = std::numeric_limits<float>::infinity();
  for (const Boid& ship : snapshot_) {
    // Teams count from 0, so the default of -1 excludes none.
    if (!ship.active || ship.health <= 0 || ship.team == team) continue;
    const float distance = SquaredLength(ship.position - positionWS);
    if (distance >= least) continue;
    least = distance;
    closest = &ship;
  }
  return *closest;
}

void Boids::DamageBoid(int id, float damage) {
  // Not taken from the ship here, because a flight may be writing it. Ids without a ship, such as
  // nullBoid's -1, are ignored.
  if (id >= 0 && id < std::ssize(damage_)) damage_[id] += damage;
}

void Boids::SpawnTicker() {
  if (spawnTicker_ <= 0) return ResetTicker();
  spawnTicker_ -= static_cast<float>(Clock::Delta());
}

void Boids::ResetTicker() {
  spawnTicker_ = std::max(spawnRate, kLeastSpawnSeconds);
}

void Boids::WhenEnabled() {
  constexpr std::size_t kMost = 20'000;
  const std::size_t wanted = static_cast<std::size_t>(std::max(boidsPerTeam, 0)) * teams.size();
  const std::size_t count = std::min(wanted, kMost);
  boids_.resize(count);
  particles_.resize(count);
  damage_.resize(count);
  for (std::size_t id = 0; id < count; ++id) {
    // Deals ids out in turn: with two teams, ship 5 belongs to team 1. Without teams the count is
    // 0, so this never divides by zero.
    const auto team = static_cast<int>(id % teams.size());
    boids_[id].Init(team, static_cast<int>(id));
    particles_[id] = {
        .color = ToColor32(teams[team].laserColor), .lifetime = 6, .remaining = 0, .mesh = team};
  }
  // Lets questions find the ships before the first flight.
  snapshot_ = boids_;
  if (!system) return;
  system->maxParticles = static_cast<int>(count);
  system->meshes.clear();
  for (const Team& team : teams) system->meshes.push_back(team.ship.mesh);
}

void Boids::WhenDisabled() {
  // Has to come first, as a flight still works in the lists that are cleared below.
  WaitForFlight();
  boids_.clear();
  snapshot_.clear();
  particles_.clear();
  damage_.clear();
  riddenBoid_ = -1;
  if (system) system->particles.clear();
}

void Boids::EachFrame() {
  SpawnTicker();
  if (isFirstFrame_) return;
  WaitForFlight();
  if (std::exchange(resetNextFrame_, false)) Reset();
  if (spawnTicker_ <= 0) SpawnShip();
  Explode();
  ShowLasers();
  CarryRider();
  if (system) {
    system->particles = particles_;
    // Erases from the system's copy only; in particles_ the index has to remain the ship's id.
    std::erase_if(system->particles, [](const Particle& ship) { return ship.remaining <= 0; });
  }
  // Comes last, so that the next flight and all questions see this frame's spawns and damage.
  snapshot_ = boids_;
}

void Boids::EachFrameLate() {
  WaitForFlight();
  flight_ = std::make_shared<Flight>();
  flight_->movement = {boids_, snapshot_, static_cast<float>(Clock::Delta()), riddenBoid_};
  flight_->copy = {particles_, boids_, riddenBoid_};
  // The captured pointer keeps the flight alive if the background gets to it only after the flock
  // has let go of it.
  Background::Post([flight = flight_] { flight->Complete(); });
  isFirstFrame_ = false;
}

void Boids::WaitForFlight() {
  // Does the work on this thread if the background has not begun it. With no flight left, a second
  // call does nothing.
  if (const auto flight = std::exchange(flight_, nullptr)) flight->Complete();
}

void Boids::Reset() {
  for (Boid& ship : boids_) ship.ResetBoid();
  std::ranges::fill(damage_, 0);
}

// Brings at most one ship a call, the first by id that waits and has a spawn point. If that point
// is inactive, the turn passes without a ship.
void Boids::SpawnShip() {
  ResetTicker();
  for (Boid& ship : boids_) {
    // One that has just been shot down explodes first, where it is.
    const Transform* point = ship.health <= 0 || ship.active ? nullptr : SomeSpawnPoint(ship);
    if (!point) continue;
    if (point->Owner().IsActive()) ship.Spawn(point->Position(), point->Forward());
    return;
  }
}

const Transform* Boids::SomeSpawnPoint(const Boid& ship) const {
  const auto& points = teams.at(ship.team).spawnPoints;
  if (points.empty()) return nullptr;
  return points[Random::Range(0, static_cast<int>(points.size()))].Get();
}

void Boids::Explode() {
  for (Boid& ship : boids_) {
    // Takes the gathered damage and zeroes it, so it counts once: two hits of 10 leave 80 of 100.
    ship.health -= std::exchange(damage_[ship.id], 0);
    if (ship.health > 0) continue;
    if (explosionSystem) {
      explosionSystem_ep.Emit(*explosionSystem, ship.position, ship.velocity * 0.1f);
    }
    // Follows the explosion, which belongs where the ship was hit. A ship shot down by another is
    // inactive and waits here for SpawnShip; one brought down by gathered damage is still active
    // and flies on from here.
    if (const Transform* point = SomeSpawnPoint(ship)) ship.position = point->Position();
    ship.health = 100;
  }
}

void Boids::ShowLasers() {
  for (Boid& ship : boids_) {
    if (!ship.shooting || ship.targetID < 0 || !boids_[ship.targetID].active) continue;
    ship.shooting = false;
    if (!laserSystem) continue;
    const Vector3 way = boids_[ship.targetID].position - ship.position;
    // Lives just as long as it needs to reach the target: 0.25 seconds for 300 metres.
    const EmitParams laser{laserSystem_ep.size, Length(way) / kLaserSpeed,
                           teams.at(ship.team).laserColor};
    laser.Emit(*laserSystem, ship.position, Normalized(way) * kLaserSpeed);
  }
}

void Boids::CarryRider() {
  if (!randomBoid || boids_.empty()) return;
  const Boid& ship = riddenBoid_ < 0 ? nullBoid : boids_[riddenBoid_];
  if (ship.active && ship.team == 0) {
    randomBoid->SetPositionAndRotation(ship.position, Quaternion::LookRotation(ship.velocity));
  } else {
    // One draw a frame, until it hits a flying ship of team 0; meanwhile the rider stays where it
    // is.
    riddenBoid_ = Random::Range(0, static_cast<int>(boids_.size()));
  }
}

void GetClosestBoidTest::EachFrame() {
  if (const Boids* flock = Boids::Instance()) {
    // Gives no team, so ships of all teams count.
    boid = flock->GetClosestBoid(GetTransform().Position());
  }
}

}  // namespace zevrin::world::simulation
