/*
 * Resizes the pixels of a texture, either into a new texture by way of a background task or in
 * place. Both ways first pass Prepare, which throws for sides below 1 or a target above
 * kLongestSide.
 */
#include "ui/media/GPUTextureScaler.h"

#include <algorithm>
#include <stdexcept>

#include "engine/loop/Background.h"

namespace zevrin::ui::media {

using namespace engine;

namespace {

void Prepare(Texture& source, int width, int height, FilterMode filterMode) {
  if (std::min({width, height, source.Width(), source.Height()}) < 1 ||
      std::max(width, height) > kLongestSide) {
    throw std::invalid_argument("A texture can't be scaled from or to this size");
  }
  // This changes the source itself, also when a new texture is made from it.
  source.smooth = filterMode != FilterMode::Point;
}

}  // namespace

GPUTextureScaler::Scaling GPUTextureScaler::Scaled(Texture& source, int width, int height,
                                                   FilterMode filterMode) {
  Prepare(source, width, height, filterMode);
  // Copied before the wait, as the source may be gone when the background work ends.
  const std::string name = source.name;
  const auto scaling = InBackground(
      [picture = source.PictureLater(), width, height] {
        return std::make_shared<Picture>(Resized(picture(), width, height));
      },
      IfLeft::IsGivenUp);
  co_await scaling;
  // Made only after the wait, so the background work handles nothing but pixels.
  OwnedAsset<Texture> texture(&Texture::Make(name, std::move(*scaling.Result())));
  co_return std::make_shared<OwnedAsset<Texture>>(std::move(texture));
}

void GPUTextureScaler::Scale(Texture& texture, int width, int height, FilterMode filterMode) {
  Prepare(texture, width, height, filterMode);
  texture.SetPicture(Resized(texture.GetPicture(), width, height));
  texture.Upload();
}

}  // namespace zevrin::ui::media
