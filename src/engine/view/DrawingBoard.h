#pragma once
#include "engine/media/Picture.h"
#include "engine/media/Texture.h"

namespace engine {

/// Where a picture is drawn before it goes where it is wanted.
class DrawingBoard {
 public:
  /// Edges will be smooth; in a hurry only where that costs little.
  static void Begin(bool hurries);

  /// What is drawn from now on comes onto the board of that size. It still has its last picture.
  /// A fine one has four 16-bit floats a pixel, and a stencil.
  static void Use(int width, int height, bool isFine = false);
  /// Whether the graphics driver can draw on that texture in floats, and is asked to.
  static bool IsFine(const Texture* target);

  /// Copies the picture: to a texture of the same size, by its number; to the program's window; out
  /// of the graphics library.
  static void CopyTo(unsigned texture);
  static void CopyToWindow();
  /// To a texture of a headset's display, as it is, also where that counts as sRGB. Not every
  /// graphics driver can do the latter.
  static void CopyToDisplay(unsigned texture);
  static bool CanCopyToSrgb();
  /// Into a window of another size, which shows as much of the picture's middle as fits.
  static void FillWindow(int width, int height);
  static Picture Read();

  /// A texture with the picture as it is so far, until this is next asked for. Drawing can go on.
  static unsigned CopyOfColors();
  static unsigned CopyOfDepths();

  static Picture Read(unsigned texture, int width, int height);
  static std::vector<Color> ReadFine(unsigned texture, int width, int height);
};

}  // namespace engine
