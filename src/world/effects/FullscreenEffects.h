#pragma once
#include <memory>
#include <optional>

#include "engine/view/RenderPass.h"
#include "engine/view/ScreenPainter.h"
#include "engine/view/Volume.h"

namespace zevrin::world::effects {

/// Base of a component that paints a material over the picture of every camera.
class FullscreenEffect : public engine::Component {
 public:
  engine::RenderPassEvent injectionPoint = engine::RenderPassEvent::BeforeRenderingTransparents;
  int injectionPointOffset = 0;  // orders those with the same point
  engine::Ref<engine::Material> material;
  std::vector<engine::RenderPassInput> inputRequirements;  // what its shader reads

 protected:
  /// Just before it would be painted: brings the material up to date, and says whether it shall be.
  virtual bool PrepareFor(const engine::Camera& camera) = 0;

  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  class Pass;
  void EnqueuePass();

  std::shared_ptr<Pass> pass_;
};
BOOST_DESCRIBE_STRUCT(FullscreenEffect, (),
                      (injectionPoint, injectionPointOffset, material, inputRequirements))

/// Paints any material, always.
class FullscreenQuad : public FullscreenEffect {
 protected:
  bool PrepareFor(const engine::Camera& camera) override;
};
BOOST_DESCRIBE_STRUCT(FullscreenQuad, (FullscreenEffect), ())

class ZererFogVolumeComponent : public engine::VolumeComponent {
 public:
  std::optional<float> Density;                // per metre, 0 to 0.05
  std::optional<float> StartDistance;          // metres from the camera that stay clear
  std::optional<engine::Vector2> HeightRange;  // it thins out from the one height to the other
  std::optional<engine::Color> Tint;
  std::optional<float> SunScatteringIntensity;

  struct Values {
    float Density = 0;
    float StartDistance = 0;
    engine::Vector2 HeightRange{0, 50};
    engine::Color Tint = engine::Color::white;
    float SunScatteringIntensity = 2;
  };
  void BlendInto(Values& values, float share) const;
};
BOOST_DESCRIBE_STRUCT(ZererFogVolumeComponent, (),
                      (Density, StartDistance, HeightRange, Tint, SunScatteringIntensity))

/// Fog that lies on the ground, as the volumes say. "@materials/HeightFog" draws it from "Depth".
class ZererFog : public FullscreenEffect {
 protected:
  bool PrepareFor(const engine::Camera& camera) override;
};
BOOST_DESCRIBE_STRUCT(ZererFog, (FullscreenEffect), ())

class OutlineVolumeComponent : public engine::VolumeComponent {
 public:
  std::optional<bool> Enabled;

  struct Values {
    bool Enabled = false;
  };
  void BlendInto(Values& values, float) const { values.Enabled = Enabled.value_or(values.Enabled); }
};
BOOST_DESCRIBE_STRUCT(OutlineVolumeComponent, (), (Enabled))

/// Lines along all edges, where a volume switches them on. "@materials/Outline" draws them from
/// "Depth" and "Normal".
class OutlineEffect : public FullscreenEffect {
 protected:
  bool PrepareFor(const engine::Camera& camera) override;
};
BOOST_DESCRIBE_STRUCT(OutlineEffect, (FullscreenEffect), ())

/// Gives all cameras a profile without a volume in the scene: it keeps one of its own, below all
/// others and across scenes.
class GlobalVolumeFeature : public engine::RendererFeature {
 public:
  engine::Ref<engine::VolumeProfile> _baseProfile;

  void Create() override;
  void AddRenderPasses(const engine::Camera& camera) override;

 private:
  std::shared_ptr<engine::RenderPass> pass_;
};
BOOST_DESCRIBE_STRUCT(GlobalVolumeFeature, (), (_baseProfile))

}  // namespace zevrin::world::effects
