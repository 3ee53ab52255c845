#pragma once
#include "world/simulation/Boids.h"

namespace zevrin::world::simulation {

/// A turret that follows the nearest enemy of the flock, or a point of the scene, and fires at it.
class CapitalShipCannon : public engine::Component {
 public:
  engine::Ref<engine::Transform> CannonYaw;    // turns about the cannon's up axis
  engine::Ref<engine::Transform> CannonPitch;  // below that; tilts
  std::vector<engine::Ref<engine::Transform>> Barrels;
  int teamIndex = 0;                         // whose ships it spares
  engine::Ref<engine::Transform> ManualAim;  // enemies are sought from here, too
  float manualBlend = 1;  // 0: aims at a ship, 1: at that point. Only at 0 does it do harm.
  bool autoFire = true;
  float fireRate = 100;  // shots a minute
  float range = 350;
  engine::Ref<ParticleSpawnSystem> partSpawner;  // none: the scene's last with the cannon's tag

  bool firing = false;  // it points at its aim
  bool newBoid = true;  // set it to have another target chosen
  Boid targetBoid;

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  void FindSpawner();
  void KeepTarget(const Boids& flock);
  void TurnTowards(const engine::Vector3& aim);
  void FireAt(const engine::Vector3& aim);

  engine::Vector3 heading_;
  float pitch_ = 0;  // degrees down
  float pitchSpeed_ = 0;
  float cooldown_ = 0;
  std::size_t barrel_ = 0;
};
BOOST_DESCRIBE_STRUCT(CapitalShipCannon, (),
                      (CannonYaw, CannonPitch, Barrels, teamIndex, ManualAim, manualBlend, autoFire,
                       fireRate, range, partSpawner, firing, newBoid))

}  // namespace zevrin::world::simulation
