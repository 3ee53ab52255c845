#pragma once
#include <memory>

#include "engine/scene/Transform.h"
#include "world/simulation/Boid.h"
#include "world/simulation/Shots.h"

namespace zevrin::world::simulation {

struct Ship {
  engine::Ref<engine::Mesh> mesh;
};
BOOST_DESCRIBE_STRUCT(Ship, (), (mesh))

struct Team {
  engine::Color laserColor;  // of its ships too
  std::vector<engine::Ref<engine::Transform>> spawnPoints;
  Ship ship;
};
BOOST_DESCRIBE_STRUCT(Team, (), (laserColor, spawnPoints, ship))

/// A battle of fighters, which hunt each other, explode and come again. They are no objects but
/// particles, and move on another thread, from the end of one frame to the next. Teams and their
/// size count as they were when it was enabled.
class Boids : public engine::Component {
 public:
  /// What questions answer that find no ship.
  static constexpr Boid nullBoid{.id = -1};

  int boidsPerTeam = 256;
  float spawnRate = 2;  // seconds from one new ship to the next
  std::vector<Team> teams;
  engine::Ref<engine::ParticleSystem> system;  // shows the ships
  engine::Ref<engine::ParticleSystem> explosionSystem;
  EmitParams explosionSystem_ep;
  engine::Ref<engine::ParticleSystem> laserSystem;
  EmitParams laserSystem_ep;
  engine::Ref<engine::Transform> randomBoid;  // rides along in some ship of the first team

  /// The first in the open scenes; none if there is none.
  static Boids* Instance();

  // Ships as they were in the flock's last frame step. These can be asked at any time.
  Boid GetBoid(int id) const;
  /// Of those that fly, and are not of that team.
  Boid GetClosestBoid(const engine::Vector3& positionWS, int team = -1) const;

  // Both count in the next frame.
  void DamageBoid(int id, float damage);
  void ResetBoids() { resetNextFrame_ = true; }

  void SpawnTicker();
  void ResetTicker();

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  struct Flight;

  void WaitForFlight();
  void Reset();
  void SpawnShip();
  const engine::Transform* SomeSpawnPoint(const Boid& ship) const;
  void Explode();
  void ShowLasers();
  void CarryRider();

  // A flight writes the first two and reads the third.
  std::vector<Boid> boids_;
  std::vector<engine::Particle> particles_;
  std::vector<Boid> snapshot_;
  std::shared_ptr<Flight> flight_;

  std::vector<float> damage_;  // for each ship, since the last frame
  int riddenBoid_ = -1;
  float spawnTicker_ = 1;
  bool isFirstFrame_ = true;
  bool resetNextFrame_ = false;
};
BOOST_DESCRIBE_STRUCT(Boids, (),
                      (boidsPerTeam, spawnRate, teams, system, explosionSystem, explosionSystem_ep,
                       laserSystem, laserSystem_ep, randomBoid, DamageBoid, ResetBoids, SpawnTicker,
                       ResetTicker))

/// For developers: keeps the ship that is nearest to its object.
class GetClosestBoidTest : public engine::Component {
 public:
  Boid boid;

 protected:
  void EachFrame() override;
};

}  // namespace zevrin::world::simulation
