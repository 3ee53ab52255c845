#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/view/Light.h"
#include "engine/view/Renderer.h"

namespace zevrin::world::solmare {

/// Lets the glow of its object swell and fade, out of step with the others.
class FireflyFlicker : public engine::Component {
 public:
  float minEmission = 0.5f;  // times the material's own
  float maxEmission = 10;
  float flickerSpeed = 1;

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Ref<engine::Renderer> renderer_;
  engine::Color baseColor_;
  float randomOffset = 0;
};
BOOST_DESCRIBE_STRUCT(FireflyFlicker, (), (minEmission, maxEmission, flickerSpeed))

/// Bobs slowly, each at its own pace.
class FireflyFloat : public engine::Component {
 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Vector3 startPosition;
  float floatSpeed = 0, floatHeight = 0;
};

/// Turns slowly, each at its own pace.
class FireflyRotation : public engine::Component {
 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  float randomSpeed = 0;  // degrees a second
};

/// Scatters flickering lights among the tree tops around the world's origin, where it can apart
/// from each other and outside a clearing.
class ForestLightManager : public engine::Component {
 public:
  int numberOfLights = 10;
  float lightRange = 7;
  float minIntensity = 0.8f, maxIntensity = 3.5f;
  engine::Color lightColor{0.1f, 0.4f, 1, 1};
  engine::Vector3 areaSize{30, 10, 30};  // the heights of both don't count
  engine::Vector3 exclusionZoneSize{15, 8, 15};
  float minDistanceBetweenLights = 5;

 protected:
  void WhenStarted() override;

 private:
  engine::Vector3 FindPlace() const;
  bool IsFree(const engine::Vector3& place) const;

  std::vector<engine::Vector3> lightPositions;
};
BOOST_DESCRIBE_STRUCT(ForestLightManager, (),
                      (numberOfLights, lightRange, minIntensity, maxIntensity, lightColor, areaSize,
                       exclusionZoneSize, minDistanceBetweenLights))

/// Lets the light of its object drift about an intensity, once it has been given one.
class ForestLightFlicker : public engine::Component {
 public:
  void Initialize(float intensity);

 protected:
  void WhenStarted() override;

 private:
  engine::Routine Flicker();
  engine::Routine DriftTo(float target, float seconds);

  engine::Ref<engine::Light> lightSource;
  float baseIntensity = 0, flickerSpeed = 0, flickerAmount = 0;
};
BOOST_DESCRIBE_STRUCT(ForestLightFlicker, (), (Initialize))

/// Makes a surface glow.
class NeonGlow : public engine::Component {
 public:
  engine::Ref<engine::Renderer> neonRenderer;
  engine::Color glowColor{0.4f, 1, 1, 1};
  float intensity = 4.5f;

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(NeonGlow, (), (neonRenderer, glowColor, intensity))

/// Tells the shader of stars where the middle of some lights is, and lets them pulse:
/// "_LightPosition", "_LightIntensity".
class StarFieldWithBloom : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Renderer>> starRenderers;
  std::vector<engine::Ref<engine::Transform>> lightObjects;
  float pulseSpeed = 2;
  float maxLightIntensity = 3;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(StarFieldWithBloom, (),
                      (starRenderers, lightObjects, pulseSpeed, maxLightIntensity))

}  // namespace zevrin::world::solmare
