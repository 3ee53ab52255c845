/*
 * Turns a shot into one particle whose lifetime is its distance divided by its speed, so that it
 * ends on reaching the end point.
 */
#include "world/simulation/Shots.h"

namespace zevrin::world::simulation {

using namespace engine;

void EmitParams::Emit(ParticleSystem& system, const Vector3& position,
                      const Vector3& velocity) const {
  const float seconds = lifetime.value_or(system.lifetime);
  system.Emit({position, velocity, Quaternion::LookRotation(velocity), size.value_or(system.size),
               ToColor32(color.value_or(system.color)), seconds, seconds});
}

void ParticleSpawnSystem::Spawn(const Vector3& positionWS, const Vector3& directionWS,
                                const Vector3& endPoint) {
  // Also keeps a zero speed out of the division below. The direction must have length one, or the
  // shell would stop short of its end or overshoot it.
  if (speed <= 0) return;
  EmitParams{.lifetime = Distance(endPoint, positionWS) / speed}.Emit(*PS, positionWS,
                                                                      directionWS * speed);
}

}  // namespace zevrin::world::simulation
