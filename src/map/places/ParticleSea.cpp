/*
 * Places a square of particles anew on each frame, with height and colour taken from the same
 * noise value. The derived sea also collects, once at creation, the grid places of a mesh's
 * vertices.
 */
#include "map/places/ParticleSea.h"

#include "engine/core/Console.h"
#include "engine/scene/Transform.h"

namespace zevrin::map::places {

void ParticleSea::WhenEnabled() {
  if (particleSystem) return;
  engine::LogWarning("No ParticleSystem assigned", this);
  // Keeps EachFrame() from using a missing system.
  SetEnabled(false);
}

void ParticleSea::EachFrame() {
  constexpr int kMost = 141;  // from edge to edge; a system draws no more than 20,000
  auto& system = *particleSystem;
  // 141 * 141 is 19,881, while 142 * 142 would be 20,164. A negative resolution gives no
  // particles.
  const int side = std::clamp(seaResolution, 0, kMost);
  system.maxParticles = side * side;
  system.particles.resize(system.maxParticles);
  for (int i = 0; i < system.maxParticles; ++i) {
    // With a side of 50, particle 120 is in column 2, row 20.
    const auto [column, row] = static_cast<engine::Vector2>(engine::Vector2Int{i / side, i % side});
    const float wave = engine::PerlinNoise(noiseScale * column + perlinNoiseAnimX,
                                           noiseScale * row + perlinNoiseAnimY);
    const engine::Vector3 place{spacing * column, wave * heightScale, spacing * row};
    system.particles[i] = {.position = system.GetTransform().ToWorldPoint(place),
                           .size = system.size,
                           .color = ToColor32(colorGradient.Evaluate(wave))};
  }
  perlinNoiseAnimX += 0.01f;
  perlinNoiseAnimY += 0.01f;
}

void ZevParticleSea::WhenCreated() {
  if (!particleSystem || !mesh) return;
  for (const auto& vertex : mesh->vertices) {
    // With a spacing of 0.5, an x of 1.2 becomes 2; vertices that round to the same place count
    // once.
    listOfVertices.insert(
        {engine::RoundToInt(vertex.x / spacing), engine::RoundToInt(vertex.y / spacing)});
  }
  engine::LogInfo("listOfVertices.Count = " + std::to_string(listOfVertices.size()), this);
}

}  // namespace zevrin::map::places
