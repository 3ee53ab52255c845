#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/scene/Listed.h"
#include "engine/view/Renderer.h"

namespace zevrin::voice {

/// Shows the shape of somebody's voice on a surface with the shader "Unlit/WaveformVisualizer":
/// that of a user in a voice channel, while this is active, or what it is given.
class WaveformVisualizer : public engine::Listed<WaveformVisualizer> {
 public:
  engine::Ref<engine::Renderer> graphMaterialRenderer;

  static WaveformVisualizer* Find(const std::string& channel, std::uint32_t uid);
  void SetChannelID(std::string id) { channelID_ = std::move(id); }
  void SetUserID(std::string id) { userID_ = std::move(id); }

  /// Mean loudness, oldest first.
  void UpdateWaveformTexture(const std::vector<float>& waveform);

 protected:
  void WhenCreated() override { UpdateWaveformTexture({0}); }
  void WhenDestroyed() override;

 private:
  std::string channelID_, userID_;
  engine::Ref<engine::Texture> texture_;
};
BOOST_DESCRIBE_STRUCT(WaveformVisualizer, (), (graphMaterialRenderer, SetChannelID, SetUserID))

}  // namespace zevrin::voice
