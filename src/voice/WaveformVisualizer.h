#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/scene/Listed.h"
#include "engine/ui/Image.h"
#include "engine/view/Renderer.h"

namespace zevrin::voice {

/// Shows the shape of somebody's voice with the shader "Unlit/WaveformVisualizer", on a surface or
/// on a screen: that of a user in a voice channel, while this is active, or what it is given.
class WaveformVisualizer : public engine::Listed<WaveformVisualizer> {
 public:
  std::string channelID, userID;
  engine::Ref<engine::Renderer> graphMaterialRenderer;
  engine::Ref<engine::Image> image;  // gets a material of its own
  int waveformLength = 256;          // how many values are shown

  static WaveformVisualizer* Find(const std::string& channel, std::uint32_t uid);
  /// An empty one changes nothing.
  void SetChannelID(std::string id);
  void SetUserID(std::string id);

  /// Mean loudness, oldest first. Too few values are stretched, too many cut off.
  void UpdateWaveformTexture(const std::vector<float>& waveform);

 protected:
  void WhenCreated() override { UpdateWaveformTexture({}); }
  void WhenDestroyed() override;

 private:
  engine::Material& OwnImageMaterial();
  void ShowIn(engine::Material& material) const;

  engine::Ref<engine::Texture> texture_;
  engine::Ref<engine::Material> imageMaterial_;
};
BOOST_DESCRIBE_STRUCT(WaveformVisualizer, (),
                      (channelID, userID, graphMaterialRenderer, image, waveformLength,
                       SetChannelID, SetUserID, UpdateWaveformTexture))

}  // namespace zevrin::voice
