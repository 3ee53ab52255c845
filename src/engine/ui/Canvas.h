#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/Camera.h"
#include "engine/ui/Graphic.h"

namespace engine {

/// Overlay: flat on the screen, over everything. Camera: fills what a camera sees, at a distance.
/// World: a board that stands where its object is.
enum class RenderMode { Overlay, Camera, World };
BOOST_DESCRIBE_ENUM(RenderMode, Overlay, Camera, World)

/// One piece of a canvas as it is to be seen.
struct ShownGraphic {
  Graphic* graphic;
  Color tint;                // its colour times this is what is to be seen
  bool takesPointer;         // it stops the pointer
  std::optional<Rect> clip;  // only this part of the canvas's own rectangle is seen
};

/// The sheet that graphics are on. A canvas below another one is a part of it, which its sorting
/// order may bring to the front.
class Canvas : public Listed<Canvas> {
 public:
  RenderMode renderMode = RenderMode::Overlay;
  /// In mode Camera it hangs before this one, and without it is an overlay. In mode World it is the
  /// only one through which the pointer meets it; none: any.
  Ref<Camera> camera;
  float planeDistance = 10;  // in mode Camera
  int sortingOrder = 0;      // one with a higher number lies over the others
  /// So many of its units go across the screen, whatever the size of that; 0: a unit is a pixel.
  float referenceWidth = 0;
  /// In place of that: the shorter side of the screen measures at least and at most so many units.
  /// Between the two a unit is a pixel.
  Vector2 shorterSide;

  /// The enabled ones that are in no other, from back to front.
  static std::vector<Canvas*> All();

  /// What is on it, from back to front.
  std::vector<ShownGraphic> Graphics() const;

  RectTransform& GetRect() const { return dynamic_cast<RectTransform&>(GetTransform()); }
  bool IsOverlay() const;
  /// The size on the screen, in pixels.
  Vector2 PixelSize() const;

  /// Takes on the size of the screen and the place before its camera. The frame does this before
  /// it draws.
  void Fit();

 protected:
  void WhenEnabled() override;

 private:
  float PixelsPerUnit() const;
};
BOOST_DESCRIBE_STRUCT(Canvas, (),
                      (renderMode, camera, planeDistance, sortingOrder, referenceWidth,
                       shorterSide))

}  // namespace engine
