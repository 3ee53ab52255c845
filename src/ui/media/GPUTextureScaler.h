#pragma once
#include <boost/describe/enum.hpp>

#include "engine/media/Texture.h"

namespace zevrin::ui::media {

/// How a texture looks between its pixels: in blocks (Point), or smooth.
enum class FilterMode { Point, Bilinear, Trilinear };
BOOST_DESCRIBE_ENUM(FilterMode, Point, Bilinear, Trilinear)

/// Brings textures to another size. It works on their pixels, so it needs no graphics library.
class GPUTextureScaler {
 public:
  /// A new texture, which the caller releases.
  static engine::Texture& Scaled(engine::Texture& source, int width, int height,
                                 FilterMode filterMode);
  static void Scale(engine::Texture& texture, int width, int height, FilterMode filterMode);
};

}  // namespace zevrin::ui::media
