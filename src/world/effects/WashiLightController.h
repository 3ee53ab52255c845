#pragma once
#include "engine/json/MathForms.h"
#include "engine/scene/Types.h"
#include "engine/view/Renderer.h"

namespace zevrin::world::effects {

enum class ChannelIndex { r, g, b, a };
BOOST_DESCRIBE_ENUM(ChannelIndex, r, g, b, a)

/// Lights paper walls from behind: a pattern lies over a box around its object, swells and fades,
/// and now and then goes out. "@shaders/WashiLight" is the shader for its material.
class WashiLightController : public engine::Component {
 public:
  engine::Vector3 size{4, 2, 0.5f};  // of the box; signs don't count
  engine::Ref<engine::Material> referenceMaterial;
  engine::Ref<engine::Texture> texture;
  ChannelIndex channelIndex = ChannelIndex::r;  // that has the pattern
  float minIntensity = 0.5f;
  float maxIntensity = 2;
  float randomDuration = 1;          // seconds that a change of brightness takes, roughly
  float presenceRandomDuration = 5;  // the same for coming and going
  float presenceAmount = 0.5f;       // 0: never lit, 1: always
  std::vector<engine::Ref<engine::Renderer>> renderers;

  /// Its own copy of the reference material, which all its renderers share.
  engine::Material& instancedMaterial();
  /// Lays the pattern over the box where that is now.
  void ApplyTexture();

 protected:
  void WhenStarted() override;
  void EachFrame() override;
  void WhenDestroyed() override;

 private:
  engine::Ref<engine::Material> material_;
  float intensitySeed_ = 0;
  float presenceSeed_ = 0;
};
BOOST_DESCRIBE_STRUCT(WashiLightController, (),
                      (size, referenceMaterial, texture, channelIndex, minIntensity, maxIntensity,
                       randomDuration, presenceRandomDuration, presenceAmount, renderers,
                       ApplyTexture))

}  // namespace zevrin::world::effects
