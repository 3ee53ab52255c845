#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/media/Material.h"
#include "engine/scene/Component.h"

// Lights and materials that change at once, or evenly within some seconds. A component has one
// transition at a time: a new one leaves what the last was changing where it has got to.

namespace engine {
class Light;
}

namespace zevrin::ui::media {

/// Changes the light of its object. Without one nothing happens.
class LightController : public engine::Component {
 public:
  float smoothDuration = 1;  // seconds, where none are given

  void SetInstensity(float intensity);
  void SetColor(const engine::Color& color);
  void SetRange(float range);

  void SetColorSmoothly(const engine::Color& target) { SetColorSmooth(target, smoothDuration); }
  void SetColorSmooth(const engine::Color& target, float duration);
  void SetIntensitySmoothly(float target) { SetIntensitySmoothly(target, smoothDuration); }
  void SetIntensitySmoothly(float target, float duration);
  void SetRangeSmoothly(float target) { SetRangeSmoothly(target, smoothDuration); }
  void SetRangeSmoothly(float target, float duration);

 private:
  template <class T>
  void Change(T engine::Light::*member, T target, float duration);
};
BOOST_DESCRIBE_STRUCT(LightController, (),
                      (smoothDuration, SetInstensity, SetColor, SetRange, SetColorSmoothly,
                       SetColorSmooth))

/// Changes how the renderer of its object looks, and no other with the same material. Without one
/// nothing happens.
class MaterialController : public engine::Component {
 public:
  float smoothDuration = 1;  // seconds, where none are given

  void SetMaterial(engine::Ref<engine::Material> newMaterial);
  void SetColor(const std::string& colorPropertyName, const engine::Color& color);
  /// Also lets it glow.
  void SetEmissionColor(const engine::Color& emissionColor);
  void ToggleEmission(bool enable);

  /// So many times what it is now.
  void SetEmissionIntensity(float intensity);
  void SetEmissionIntensitySmoothly(float intensity) {
    SetEmissionIntensitySmoothly(intensity, smoothDuration);
  }
  void SetEmissionIntensitySmoothly(float intensity, float duration);

 private:
  engine::Material* OwnMaterial() const;
};
BOOST_DESCRIBE_STRUCT(MaterialController, (),
                      (smoothDuration, SetMaterial, SetColor, SetEmissionColor, ToggleEmission,
                       SetEmissionIntensity))

}  // namespace zevrin::ui::media
