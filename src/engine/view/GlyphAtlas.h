#pragma once
#include <optional>

#include "engine/math/Shapes.h"
#include "engine/ui/Font.h"

namespace engine {

/// One texture that holds the pictures of all characters in use, and a white spot for plain areas.
class GlyphAtlas {
 public:
  struct Glyph {
    Vector2 size;     // pixels
    Vector2 fromPen;  // to its upper left corner
    Rect part;        // of the texture; it stands on its head there, so the height is negative
  };
  /// None for white space, and when there is no room: then the atlas begins anew with the next
  /// picture.
  static const Glyph* Find(const Font& font, char32_t character, bool bold, int size);

  static Vector2 WhiteSpot();
  /// The texture's number, with all that was asked for in it.
  static unsigned Texture();
  /// To be called before each picture.
  static void Begin();
};

}  // namespace engine
