#pragma once
#include "engine/media/Texture.h"

namespace engine {

/// Textures as the graphics library has them, by its numbers.
class GpuTextures {
 public:
  /// Shows what was uploaded last. None: plain white.
  static unsigned Of(const Texture* texture);
  /// For drawing on it: what is drawn is seen until something is uploaded again.
  static unsigned ToDrawOn(const Texture& texture);
  /// Whether it shows something that was drawn. Needs no graphics.
  static bool IsDrawnOn(const Texture& texture);

  /// From now on the graphics library keeps it in half the memory, with coarser colours. Its own
  /// pixels stay as they are. Needs no graphics yet.
  static void Compress(const Texture& texture);
  static bool IsCompressed(const Texture& texture);

  /// Forgets what was drawn on it and gives back its memory, until it is used again. Needs no
  /// graphics.
  static void Release(const Texture& texture);
  /// To be called before a picture is drawn. Gives back those whose textures have gone. New
  /// ones come until that time is over, as some dozens of photos would take seconds: the others are
  /// white until one of the next.
  static void Begin(double secondsForNew);
};

}  // namespace engine
