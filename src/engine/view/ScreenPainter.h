#pragma once
#include <span>

#include "engine/media/Material.h"
#include "engine/ui/Camera.h"

namespace engine {

/// What a shader can be told of the picture as it is so far. Normals and motion follow from the
/// depths, so motion is only that of the camera.
enum class RenderPassInput { None = 0, Depth = 1, Normal = 2, Color = 4, Motion = 8 };
BOOST_DESCRIBE_ENUM(RenderPassInput, None, Depth, Normal, Color, Motion)

/// Paints over the whole of the picture that is being drawn. For render passes.
class ScreenPainter {
 public:
  /// The material's Shader says with what: `vec4 Paint(vec2 place)`, see docs/effects.md. Each
  /// input costs a copy of the picture.
  static void Paint(const Camera& camera, const Material& material,
                    std::span<const RenderPassInput> inputs);
};

}  // namespace engine
