#pragma once
#include "engine/json/MathForms.h"
#include "engine/scene/Types.h"
#include "engine/ui/Camera.h"
#include "engine/view/Atmosphere.h"
#include "engine/view/Light.h"

namespace zevrin::world::effects {

/// Decides where the scene's light from all sides comes from, whenever it is enabled.
class EnvironmentLightingFixer : public engine::Component {
 public:
  engine::AmbientMode mode = engine::AmbientMode::Skybox;

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(EnvironmentLightingFixer, (), (mode))

/// Lets the light of its object tremble like a flame.
class LightFlicker : public engine::Component {
 public:
  float m_PositionJitterScale = 0;  // metres
  float m_RotationJitterScale = 0;  // degrees
  float m_IntensityJitterScale = 0;
  float m_Timescale = 0;

  bool HasStarted() const { return static_cast<bool>(light_); }
  float flickerIntensityOffset() const { return intensityOffset_; }
  float modifiedIntensity() const { return initialIntensity_ + intensityOffset_; }

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Ref<engine::Light> light_;
  engine::Vector3 seeds_;
  engine::Vector3 initialPosition_;
  engine::Quaternion initialRotation_;
  float initialIntensity_ = 0;
  float intensityOffset_ = 1;
};
BOOST_DESCRIBE_STRUCT(LightFlicker, (),
                      (m_PositionJitterScale, m_RotationJitterScale, m_IntensityJitterScale,
                       m_Timescale))

/// Fades the light of its object out, and then switches it off, for each camera that is far away.
class DynamicLightController : public engine::Component {
 public:
  float maxDisplayDistance = 50;  // metres
  float attenuationDistance = 5;  // before that, in which it fades
  // What is left of it: from 0, at the far end of the fading, to 1.
  engine::AnimationCurve intensityCurve = engine::AnimationCurve::Linear();
  engine::AnimationCurve rangeCurve = engine::AnimationCurve::Linear();

  void UpdateForCamera(const engine::Camera& camera);
  /// As bright as from near by; off if the controller is.
  void Reset();
  float OriginalIntensity() const { return originalIntensity_; }

 protected:
  void WhenCreated() override;
  void WhenDestroyed() override;

 private:
  float FullIntensity() const;

  engine::Ref<engine::Light> light_;
  engine::Ref<LightFlicker> flicker_;
  float originalIntensity_ = 0;
  float originalRange_ = 0;
};
BOOST_DESCRIBE_STRUCT(DynamicLightController, (),
                      (maxDisplayDistance, attenuationDistance, intensityCurve, rangeCurve, Reset))

/// Knows all light controllers, and tells them of each camera that is about to look.
class DynamicLightsManager : public engine::Object {
 public:
  /// From now on it hears of cameras. The first light calls this.
  static void Init();

  static void AddLight(DynamicLightController& controller);
  static void RemoveLight(DynamicLightController& controller);
  static void UpdateLightsForCamera(const engine::Camera& camera);
  static void ResetAllLights();
  static void Clear();

 private:
  void WhenCameraBegins(engine::Ref<engine::Camera> camera) { UpdateLightsForCamera(*camera); }
};

}  // namespace zevrin::world::effects
