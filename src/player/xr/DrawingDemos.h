#pragma once
#include <string>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Camera.h"
#include "engine/view/Renderer.h"

// For scenes that try what a headset can draw.

namespace zevrin::player::xr {

/// Lets the glow of its object's MeshRenderer go from white to black and back in two seconds.
class EmissiveOscillator : public engine::Component {
 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Ref<engine::Material> emissiveMaterial_;
};

/// Paints over the finished picture of its object's camera. The shader gets colours and depths, and
/// in "_FrustumCorners" the far corners of the view in the camera's axes: lower left, lower right,
/// upper left, upper right.
class DeferredFogEffect : public engine::Component {
 public:
  std::string deferredFog = "@shaders/DistanceFog";

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
  void WhenDestroyed() override;

 private:
  class Pass;
  void EnqueuePass(engine::Ref<engine::Camera> camera);

  engine::Ref<engine::Material> fogMaterial_;
};
BOOST_DESCRIBE_STRUCT(DeferredFogEffect, (), (deferredFog))

/// Scatters copies of a template around the middle of the world when it starts, each in a colour of
/// its own. They become its children.
class GPUInstancingTest : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> prefab;
  int instances = 0;
  float radius = 0;  // metres

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(GPUInstancingTest, (), (prefab, instances, radius))

}  // namespace zevrin::player::xr
