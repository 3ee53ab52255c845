/*
 * Writes loudness values into a texture one pixel high and hands it to the materials of a
 * renderer, an image or both. Each update fills the whole texture, uploads it and then sets it in
 * the materials again.
 */
#include "voice/WaveformVisualizer.h"

#include <algorithm>

namespace zevrin::voice {

WaveformVisualizer* WaveformVisualizer::Find(const std::string& channel, std::uint32_t uid) {
  // The number is compared as text, so a userID of "007" is not found for 7.
  const auto found = std::ranges::find_if(All(), [&](const auto* each) {
    return each->channelID == channel && each->userID == std::to_string(uid);
  });
  return found == All().end() ? nullptr : *found;
}

void WaveformVisualizer::SetChannelID(std::string id) {
  if (!id.empty()) channelID = std::move(id);
}

void WaveformVisualizer::SetUserID(std::string id) {
  if (!id.empty()) userID = std::move(id);
}

void WaveformVisualizer::UpdateWaveformTexture(const std::vector<float>& waveform) {
  constexpr int kLongest = 2048;  // every graphics card takes so wide a texture
  const int length = std::clamp(waveformLength, 1, kLongest);
  // A texture can't serve another width, so a changed waveformLength releases the old one first.
  if (!texture_ || texture_->Width() != length) {
    if (texture_) engine::Assets::Release(texture_.Get());
    texture_ = &engine::Texture::Make("Waveform", length, 1, engine::TextureFormat::RedFloat);
  }
  const int given = static_cast<int>(std::min<std::size_t>(waveform.size(), length));
  for (int i = 0; i < length; ++i) {
    // Four values on eight pixels show as 0, 0, 1, 1, 2, 2, 3, 3 by index. No values give a flat
    // line.
    texture_->SetPixel(i, 0, {given > 0 ? waveform[i * given / length] : 0, 0, 0, 0});
  }
  texture_->Upload();
  if (graphMaterialRenderer) ShowIn(graphMaterialRenderer->OwnMaterial());
  if (image) ShowIn(OwnImageMaterial());
}

engine::Material& WaveformVisualizer::OwnImageMaterial() {
  if (!imageMaterial_) {
    imageMaterial_ = &engine::Assets::Make<engine::Material>("Waveform");
    imageMaterial_->shader = "Unlit/WaveformVisualizer";
    // A copy, so that other users of the image's material don't get this waveform.
    if (image->material) *imageMaterial_ = *image->material;
  }
  image->material = imageMaterial_;
  return *imageMaterial_;
}

void WaveformVisualizer::ShowIn(engine::Material& material) const {
  material.textures["_WaveformTex"] = texture_;
  material.numbers["_BufferLength"] = static_cast<float>(texture_->Width());
}

void WaveformVisualizer::WhenDestroyed() {
  if (texture_) engine::Assets::Release(texture_.Get());
  if (imageMaterial_) engine::Assets::Release(imageMaterial_.Get());
}

}  // namespace zevrin::voice
