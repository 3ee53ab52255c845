/*
 * Dims lights by their distance from the camera, makes lights flicker, and sets the ambient mode
 * of the atmosphere. Controllers enter a shared list when created and leave it when destroyed; the
 * manager walks that list to fit the lights to a camera or to reset them. Flicker and controller
 * may sit on the same light: both write its intensity, so each asks the other for the undimmed
 * value rather than reading it from the light.
 */
#include "world/effects/Lights.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"
#include "engine/view/View.h"

namespace zevrin::world::effects {

using namespace engine;

namespace {

// Allocated once and not freed, so that controllers destroyed while the program ends can still
// take themselves off the list.
std::vector<DynamicLightController*>& Controllers() {
  static auto* controllers = new std::vector<DynamicLightController*>;
  return *controllers;
}

/// Two octaves of equal weight.
Vector3 PerlinNoise3D(const Vector3& point) {
  const auto noise = [](float at) { return PerlinNoise(at) + PerlinNoise(at * 2); };
  return {noise(point.x), noise(point.y), noise(point.z)};
}

}  // namespace

void EnvironmentLightingFixer::WhenEnabled() {
  Atmosphere::Current().ambientMode = mode;
  LogInfo(ToText(mode), this);
}

void LightFlicker::WhenStarted() {
  // Random starting points in the noise keep several lights from flickering in step.
  seeds_ = Vector3{Random::Value(), Random::Value(), Random::Value()} * 248;
  initialPosition_ = GetTransform().Position();
  initialRotation_ = GetTransform().Rotation();
  light_ = Owner().Get<Light>();
  const auto* controller = Owner().Get<DynamicLightController>();  // it may have dimmed the light
  initialIntensity_ = controller ? controller->OriginalIntensity() : light_->intensity;
}

void LightFlicker::EachFrame() {
  const auto time = static_cast<float>(Clock::Now() * m_Timescale);
  const Vector3 jitter = PerlinNoise3D(seeds_ + Vector3::one * time) * 2 - Vector3::one;
  // Offsets are added to the pose from the start, so they don't pile up over the frames; other
  // movement of this object is overwritten.
  GetTransform().SetPositionAndRotation(
      initialPosition_ + jitter * m_PositionJitterScale,
      initialRotation_ * Quaternion::Euler(jitter * m_RotationJitterScale));
  intensityOffset_ = m_IntensityJitterScale * jitter.x;
  light_->intensity = modifiedIntensity();
}

void DynamicLightController::WhenCreated() {
  light_ = Owner().Get<Light>();
  flicker_ = Owner().Get<LightFlicker>();
  // Kept before the first update, because UpdateForCamera overwrites intensity and range.
  originalIntensity_ = light_->intensity;
  originalRange_ = light_->range;
  DynamicLightsManager::AddLight(*this);
}

void DynamicLightController::WhenDestroyed() {
  DynamicLightsManager::RemoveLight(*this);
}

// Until the flicker has started, its initial intensity isn't set, so the light's original one is
// used.
float DynamicLightController::FullIntensity() const {
  return flicker_ && flicker_->HasStarted() ? flicker_->modifiedIntensity() : originalIntensity_;
}

void DynamicLightController::UpdateForCamera(const Camera& camera) {
  if (!IsEnabled() || !light_) return;
  const float left =
      maxDisplayDistance - Distance(camera.GetTransform().Position(), GetTransform().Position());
  light_->SetEnabled(left > 0);
  if (left <= 0) return;
  // With a display distance of 50 and attenuation over 10, a camera 45 away leaves 5, so both
  // curves are read at 0.5. Attenuation of 0 gives full share up to the limit and avoids dividing
  // by zero.
  const float share = attenuationDistance > 0 ? Clamp01(left / attenuationDistance) : 1;
  light_->intensity = intensityCurve.Evaluate(share) * FullIntensity();
  light_->range = rangeCurve.Evaluate(share) * originalRange_;
}

void DynamicLightController::Reset() {
  if (!light_) return;
  light_->SetEnabled(IsEnabled());
  light_->intensity = FullIntensity();
  light_->range = originalRange_;
}

void DynamicLightsManager::Init() {
  static bool done = false;
  // Each AddLight calls this, but the exchange lets only the first call add the handler.
  if (std::exchange(done, true)) return;
  static auto* manager = new DynamicLightsManager;
  View::OnBeginCamera().Add(manager, &DynamicLightsManager::WhenCameraBegins);
}

void DynamicLightsManager::AddLight(DynamicLightController& controller) {
  Init();
  if (std::ranges::count(Controllers(), &controller) == 0) Controllers().push_back(&controller);
}

void DynamicLightsManager::RemoveLight(DynamicLightController& controller) {
  std::erase(Controllers(), &controller);
}

void DynamicLightsManager::UpdateLightsForCamera(const Camera& camera) {
  for (DynamicLightController* controller : Controllers()) controller->UpdateForCamera(camera);
}

void DynamicLightsManager::ResetAllLights() {
  for (DynamicLightController* controller : Controllers()) controller->Reset();
}

// Forgets the controllers without resetting their lights; ResetAllLights has to come first if they
// shall be restored.
void DynamicLightsManager::Clear() {
  Controllers().clear();
}

}  // namespace zevrin::world::effects
