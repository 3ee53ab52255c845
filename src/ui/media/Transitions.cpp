/*
 * Sets properties of lights and materials, at once or through the coroutine Transition, which
 * calls a setter once per frame with a value between start and target. LightController reaches the
 * light's fields by member pointers, so one template serves colour, intensity and range.
 * MaterialController works through the renderer's own material and looks it up afresh for each
 * change. Starting a transition first stops the component's routines and then reads the start
 * value, so it goes on from where the last one stopped.
 */
#include "ui/media/Transitions.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/view/Light.h"
#include "engine/view/Renderer.h"

namespace zevrin::ui::media {

using namespace engine;

namespace {

constexpr const char* kEmissionColor = "_EmissionColor";
constexpr const char* kEmission = "_EMISSION";

// Time is added before the value is set, so the first step already moves. With a duration of 1 and
// frames of 0.4 seconds the fractions are 0.4, 0.8 and 1.2; the last call then sets the exact
// target. A duration of zero or less goes straight there.
template <class T, class Apply>
Routine Transition(T start, T target, float duration, Apply apply) {
  for (float elapsed = 0; elapsed < duration;) {
    elapsed += static_cast<float>(Clock::Delta());
    apply(Lerp(start, target, elapsed / duration));
    co_await NextFrame();
  }
  apply(target);
}

Color EmissionOf(const Material& material) {
  return material.ColorOr(kEmissionColor, Color::clear);
}

}  // namespace

void LightController::SetInstensity(float intensity) {
  if (auto* light = Owner().Get<Light>()) light->intensity = intensity;
}

void LightController::SetColor(const Color& color) {
  if (auto* light = Owner().Get<Light>()) light->color = color;
}

void LightController::SetRange(float range) {
  if (auto* light = Owner().Get<Light>()) light->range = range;
}

template <class T>
void LightController::Change(T Light::*member, T target, float duration) {
  StopRoutines();
  // A Ref and not a pointer, as the transition tests in later frames whether the light is still
  // there.
  const Ref<Light> light = Owner().Get<Light>();
  if (!light) return;
  StartRoutine(Transition((*light).*member, target, duration, [light, member](const T& value) {
    if (light) (*light).*member = value;
  }));
}

void LightController::SetColorSmooth(const Color& target, float duration) {
  Change(&Light::color, target, duration);
}

void LightController::SetIntensitySmoothly(float target, float duration) {
  Change(&Light::intensity, target, duration);
}

void LightController::SetRangeSmoothly(float target, float duration) {
  Change(&Light::range, target, duration);
}

Material* MaterialController::OwnMaterial() const {
  auto* renderer = Owner().Get<Renderer>();
  return renderer ? &renderer->OwnMaterial() : nullptr;
}

void MaterialController::SetMaterial(Ref<Material> newMaterial) {
  auto* renderer = Owner().Get<Renderer>();
  if (!renderer || !newMaterial) return;
  // An empty list has no front to assign to. Only the first material is replaced; others stay.
  if (renderer->sharedMaterials.empty()) renderer->sharedMaterials.resize(1);
  renderer->sharedMaterials.front() = newMaterial;
}

void MaterialController::SetColor(const std::string& colorPropertyName, const Color& color) {
  if (Material* material = OwnMaterial()) material->colors[colorPropertyName] = color;
}

void MaterialController::SetEmissionColor(const Color& emissionColor) {
  SetColor(kEmissionColor, emissionColor);
  ToggleEmission(true);
}

void MaterialController::ToggleEmission(bool enable) {
  Material* material = OwnMaterial();
  if (!material) return;
  // Erasing first keeps the keyword in the list at most once, however often it is enabled.
  std::erase(material->keywords, kEmission);
  if (enable) material->keywords.emplace_back(kEmission);
}

void MaterialController::SetEmissionIntensity(float intensity) {
  if (const Material* material = OwnMaterial()) {
    // Calls build on each other: 2 and then 3 make the colour six times as strong, and after 0
    // there is nothing left to scale.
    SetColor(kEmissionColor, EmissionOf(*material) * intensity);
  }
}

void MaterialController::SetEmissionIntensitySmoothly(float intensity, float duration) {
  StopRoutines();
  const Material* material = OwnMaterial();
  if (!material) return;
  // Read once, so the factor applies to the colour at the start and doesn't build up from frame to
  // frame. The emission keyword stays as it is.
  const Color start = EmissionOf(*material);
  StartRoutine(Transition(start, start * intensity, duration,
                          [this](const Color& color) { SetColor(kEmissionColor, color); }));
}

}  // namespace zevrin::ui::media
