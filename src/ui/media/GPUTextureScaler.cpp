#include "ui/media/GPUTextureScaler.h"

#include <stdexcept>

namespace zevrin::ui::media {

using namespace engine;

namespace {

Picture Resampled(Texture& source, int width, int height, FilterMode filterMode) {
  if (std::min({width, height, source.Width(), source.Height()}) < 1 ||
      std::max(width, height) > kLongestSide) {
    throw std::invalid_argument("A texture can't be scaled from or to this size");
  }
  source.smooth = filterMode != FilterMode::Point;
  return Resized(source.GetPicture(), width, height);
}

}  // namespace

Texture& GPUTextureScaler::Scaled(Texture& source, int width, int height, FilterMode filterMode) {
  return Texture::Make(source.name, Resampled(source, width, height, filterMode));
}

void GPUTextureScaler::Scale(Texture& texture, int width, int height, FilterMode filterMode) {
  texture.SetPicture(Resampled(texture, width, height, filterMode));
  texture.Upload();
}

}  // namespace zevrin::ui::media
