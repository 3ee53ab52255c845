#include "voice/WaveformVisualizer.h"

#include <algorithm>

namespace zevrin::voice {

WaveformVisualizer* WaveformVisualizer::Find(const std::string& channel, std::uint32_t uid) {
  const auto found = std::ranges::find_if(All(), [&](const auto* each) {
    return each->channelID_ == channel && each->userID_ == std::to_string(uid);
  });
  return found == All().end() ? nullptr : *found;
}

void WaveformVisualizer::UpdateWaveformTexture(const std::vector<float>& waveform) {
  const int length = static_cast<int>(waveform.size());
  if (!texture_ || texture_->Width() != length) {
    if (texture_) engine::Assets::Release(texture_.Get());
    texture_ = &engine::Texture::Make("Waveform", length, 1, engine::TextureFormat::RedFloat);
    if (graphMaterialRenderer) {
      graphMaterialRenderer->OwnMaterial().textures["_WaveformTex"] = texture_;
    }
  }
  for (int i = 0; i < length; ++i) texture_->SetPixel(i, 0, {waveform[i], 0, 0, 0});
  texture_->Upload();
}

void WaveformVisualizer::WhenDestroyed() {
  if (texture_) engine::Assets::Release(texture_.Get());
}

}  // namespace zevrin::voice
