/*
 * Animates the lights of a night scene: fireflies, forest lights, a neon surface and stars. Motion
 * follows the clock or the seconds of a frame, with random numbers to set things apart. The forest
 * manager creates its lights once at the start and gives each a flicker component, whose routine
 * then runs without it.
 */
#include "world/solmare/NightLights.h"

#include "engine/core/Console.h"
#include "engine/loop/FrameSeconds.h"
#include "engine/math/Random.h"
#include "world/props/Surfaces.h"

namespace zevrin::world::solmare {

using namespace engine;

namespace {

// Swings between -1 and 1. At speed 0.5 a full swing takes 2 pi / 0.5, about 12.6 seconds.
float Wave(float speed) {
  return static_cast<float>(std::sin(Clock::Now() * speed));
}

float WithinFlickerRange(float intensity) {
  return std::clamp(intensity, 0.8f, 3.5f);
}

}  // namespace

void FireflyFlicker::WhenStarted() {
  renderer_ = Owner().Get<Renderer>();
  if (!renderer_) return;
  props::EnableEmission(renderer_->OwnMaterial());
  // Read once, before the first frame overwrites this same entry. Read again later, the factors
  // would pile up.
  baseColor_ = renderer_->OwnMaterial().ColorOr("_EmissionColor", Color::black);
  randomOffset = Random::Range(0.f, 2 * kPi);
}

void FireflyFlicker::EachFrame() {
  if (!renderer_) return;
  // Runs from 0 to 1 and back. At 1.25 the share is 0.75, which with the default limits gives 0.5
  // + 9.5 * 0.75 = 7.625 times the base colour.
  const float share = PingPong(static_cast<float>(Clock::Now()) * flickerSpeed + randomOffset, 1);
  renderer_->OwnMaterial().colors["_EmissionColor"] =
      baseColor_ * Lerp(minEmission, maxEmission, share);
}

void FireflyFloat::WhenStarted() {
  startPosition = GetTransform().Position();
  floatSpeed = Random::Range(0.2f, 0.5f);
  floatHeight = Random::Range(0.2f, 0.6f);
}

void FireflyFloat::EachFrame() {
  // Counts from the start position, not from the last frame, so that no error adds up.
  GetTransform().SetPosition(startPosition + Vector3::up * floatHeight * Wave(floatSpeed));
}

void FireflyRotation::WhenStarted() {
  randomSpeed = Random::Range(0.5f, 3.f);
}

void FireflyRotation::EachFrame() {
  GetTransform().Turn({0, randomSpeed * FrameSeconds(), 0});
}

void ForestLightManager::WhenStarted() {
  for (int i = 0; i < numberOfLights; ++i) {
    lightPositions.push_back(FindPlace());
    auto& object = SceneObject::Make("ForestLight");
    object.GetTransform().SetPosition(lightPositions.back());
    auto& light = object.Add<Light>();
    light.type = LightType::Point;
    light.color = lightColor;
    light.range = lightRange;
    light.intensity = Random::Range(minIntensity, maxIntensity);
    // A second draw: the light begins at one intensity and drifts about another.
    object.Add<ForestLightFlicker>().Initialize(Random::Range(minIntensity, maxIntensity));
  }
}

Vector3 ForestLightManager::FindPlace() const {
  constexpr int kAttempts = 15;
  const Vector3 half = areaSize / 2;
  for (int attempt = 1;; ++attempt) {
    const Vector3 place{Random::Range(-half.x, half.x), Random::Range(6.5f, 9.5f),
                        Random::Range(-half.z, half.z)};
    // The fifteenth place is taken even if it isn't free, so a crowded area can't hang the loop or
    // cost a light.
    if (IsFree(place) || attempt == kAttempts) return place;
  }
}

bool ForestLightManager::IsFree(const Vector3& place) const {
  const Vector3 clearing = exclusionZoneSize / 2;
  // Both axes must be inside. With the default 15, x = 7 and z = -7 is in the clearing, but x = 7
  // and z = 8 isn't.
  if (std::abs(place.x) < clearing.x && std::abs(place.z) < clearing.z) return false;
  return std::ranges::none_of(lightPositions, [&](const Vector3& other) {
    return Distance(place, other) < minDistanceBetweenLights;
  });
}

void ForestLightFlicker::Initialize(float intensity) {
  baseIntensity = intensity;
  StartRoutine(Flicker());
}

void ForestLightFlicker::WhenStarted() {
  flickerSpeed = Random::Range(0.05f, 0.2f);
  flickerAmount = Random::Range(0.2f, 0.5f);
}

Routine ForestLightFlicker::Flicker() {
  while (!Owner().Get<Light>()) {
    LogWarning("⏳ Warte auf Light-Component für " + Owner().name);
    co_await Delay(0.1);
  }
  lightSource = Owner().Get<Light>();
  while (true) {
    // The wave is sampled once for each drift. A base of 3.4 plus 0.3 would be 3.7 and is cut to
    // 3.5.
    const float target = WithinFlickerRange(baseIntensity + flickerAmount * Wave(flickerSpeed));
    co_await DriftTo(target, Random::Range(5.f, 10.f));
    co_await Delay(Random::Range(1.f, 3.f));
  }
}

Routine ForestLightFlicker::DriftTo(float target, float seconds) {
  // Starting from what the light shows now avoids a jump, as the last drift stopped just short of
  // its target.
  const float start = WithinFlickerRange(lightSource->intensity);
  for (float passed = 0; passed < seconds; passed += FrameSeconds()) {
    lightSource->intensity = Lerp(start, target, passed / seconds);
    co_await NextFrame();
  }
}

void NeonGlow::WhenStarted() {
  if (!neonRenderer) return;
  props::EnableEmission(neonRenderer->OwnMaterial());
  neonRenderer->OwnMaterial().colors["_EmissionColor"] = glowColor * intensity;
}

void StarFieldWithBloom::EachFrame() {
  if (lightObjects.empty()) return;
  Vector3 middle;
  for (const auto& light : lightObjects) middle += light->Position();
  middle /= static_cast<float>(lightObjects.size());
  for (const auto& stars : starRenderers) {
    if (!stars) continue;
    Material& material = stars->OwnMaterial();
    material.vectors["_LightPosition"] = {middle.x, middle.y, middle.z, 1};
    // Without its sign the sine peaks twice a swing: at speed 2, about every 1.57 seconds.
    material.numbers["_LightIntensity"] = maxLightIntensity * std::abs(Wave(pulseSpeed));
  }
}

}  // namespace zevrin::world::solmare
