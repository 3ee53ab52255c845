#pragma once
#include <set>

#include "engine/math/Gradient.h"
#include "engine/scene/Types.h"
#include "engine/view/ParticleSystem.h"

namespace zevrin::map::places {

/// Lays all particles of a system out in a square, in the system's own space, and lets waves run
/// through them.
class ParticleSea : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> particleSystem;
  engine::Gradient colorGradient;  // from trough to crest
  int seaResolution = 50;          // particles from edge to edge
  float spacing = 0.5f;
  float noiseScale = 0.1f;
  float heightScale = 1;
  // How far the waves have come.
  float perlinNoiseAnimX = 0.01f;
  float perlinNoiseAnimY = 0.01f;

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(ParticleSea, (),
                      (particleSystem, colorGradient, seaResolution, spacing, noiseScale,
                       heightScale, perlinNoiseAnimX, perlinNoiseAnimY))

/// A sea that also knows which places of its grid a mesh has vertices at.
class ZevParticleSea : public ParticleSea {
 public:
  engine::Ref<engine::Mesh> mesh;
  std::set<engine::Vector2Int> listOfVertices;

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(ZevParticleSea, (ParticleSea), (mesh))

/// Does nothing; map scenes may carry it.
class SplinePathFolower : public engine::Component {};

}  // namespace zevrin::map::places
