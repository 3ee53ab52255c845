#pragma once
#include <boost/describe/enum.hpp>

#include "engine/loop/Task.h"
#include "engine/media/Texture.h"
#include "ui/media/OwnedAsset.h"

namespace zevrin::ui::media {

/// How a texture looks between its pixels: in blocks (Point), or smooth.
enum class FilterMode { Point, Bilinear, Trilinear };
BOOST_DESCRIBE_ENUM(FilterMode, Point, Bilinear, Trilinear)

/// Brings textures to another size. It works on their pixels, so it needs no graphics library.
class GPUTextureScaler {
 public:
  /// A new texture, made in the background. It lasts for as long as somebody keeps the task or its
  /// result. If a space asks for it, the task is cancelled when that is left.
  using Scaling = engine::Task<std::shared_ptr<OwnedAsset<engine::Texture>>>;
  static Scaling Scaled(engine::Texture& source, int width, int height, FilterMode filterMode);
  static void Scale(engine::Texture& texture, int width, int height, FilterMode filterMode);
};

}  // namespace zevrin::ui::media
