/*
 * Feeds a shader so that a pattern fits a box and flickers. ApplyTexture writes the axes and
 * extent of the box into one material and hands that to the renderers; each frame then changes its
 * brightness and switches the renderers on or off by noise. The material is made on first use and
 * belongs to the component, which releases it at the end.
 */
#include "world/effects/WashiLightController.h"

#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::world::effects {

using namespace engine;

namespace {

// Time runs along one axis and the seed picks a line on the other, so brightness and presence
// don't swing together. A duration of 2 advances by 0.5 a second; 0 stands still.
float NoiseNow(float duration, float seed) {
  return PerlinNoise(duration > 0 ? static_cast<float>(Clock::Now() / duration) : 0, seed);
}

}  // namespace

Material& WashiLightController::instancedMaterial() {
  if (material_) return *material_;
  const Material& reference = *referenceMaterial;
  material_ = &Assets::Make<Material>("");
  *material_ = reference;
  material_->name = Owner().name + ' ' + reference.name;
  return *material_;
}

void WashiLightController::ApplyTexture() {
  Transform& box = GetTransform();
  // The box is given by size alone; a scale left here would stretch it a second time.
  box.SetLocalScale(Vector3::one);
  size = {std::abs(size.x), std::abs(size.y), std::abs(size.z)};
  const Vector3 u = box.Right(), v = box.Up();
  const Vector3 corner = box.ToWorldPoint(-size / 2), across = box.ToWorldVector(size);

  Material& material = instancedMaterial();
  material.vectors["_World_U"] = {u.x, u.y, u.z, 0};
  material.vectors["_World_V"] = {v.x, v.y, v.z, 0};
  // The default size at the origin, with no turned or scaled parent, gives 4, 2, -2, -1.
  material.vectors["_TilingOffset"] = {Dot(across, u), Dot(across, v), Dot(corner, u),
                                       Dot(corner, v)};
  material.textures["_Texture"] = texture;
  material.numbers["_Texture_Channel"] = static_cast<float>(channelIndex);
  for (const auto& renderer : renderers) {
    if (!renderer) continue;
    if (renderer->sharedMaterials.empty()) renderer->sharedMaterials.emplace_back();
    renderer->sharedMaterials.front() = &material;
  }
}

void WashiLightController::WhenStarted() {
  ApplyTexture();
  intensitySeed_ = Random::Value() * 100;
  presenceSeed_ = Random::Value() * 100;
}

void WashiLightController::EachFrame() {
  instancedMaterial().numbers["_Intensity"] =
      Lerp(minIntensity, maxIntensity, NoiseNow(randomDuration, intensitySeed_));
  // From 1 on it is lit whatever the noise gives.
  const bool isLit =
      presenceAmount >= 1 || NoiseNow(presenceRandomDuration, presenceSeed_) < presenceAmount;
  for (const auto& renderer : renderers) {
    if (renderer) renderer->SetEnabled(isLit);
  }
}

void WashiLightController::WhenDestroyed() {
  if (material_) Assets::Release(material_.Get());
}

}  // namespace zevrin::world::effects
