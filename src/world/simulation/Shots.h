#pragma once
#include <optional>

#include "engine/json/MathForms.h"
#include "engine/scene/Types.h"
#include "engine/view/ParticleSystem.h"

namespace zevrin::world::simulation {

/// How a single particle differs from what its system throws out.
struct EmitParams {
  std::optional<float> size;
  std::optional<float> lifetime;
  std::optional<engine::Color> color;

  /// It looks where it flies.
  void Emit(engine::ParticleSystem& system, const engine::Vector3& position,
            const engine::Vector3& velocity) const;
};
BOOST_DESCRIBE_STRUCT(EmitParams, (), (size, lifetime, color))

/// Fires the shells of cannons, as particles.
class ParticleSpawnSystem : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> PS;
  float speed = 10;  // metres a second

  /// The shell flies as far as the end point is away.
  void Spawn(const engine::Vector3& positionWS, const engine::Vector3& directionWS,
             const engine::Vector3& endPoint);
};
BOOST_DESCRIBE_STRUCT(ParticleSpawnSystem, (), (PS, speed, Spawn))

}  // namespace zevrin::world::simulation
