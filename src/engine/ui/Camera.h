#pragma once
#include <boost/describe/class.hpp>
#include <optional>

#include "engine/math/Matrix4x4.h"
#include "engine/math/Shapes.h"
#include "engine/media/Texture.h"
#include "engine/physics/LayerMask.h"
#include "engine/scene/Listed.h"

namespace engine {

/// What a picture starts with, before anything is drawn.
enum class CameraClear { Sky, Color, Depth, Nothing };
BOOST_DESCRIBE_ENUM(CameraClear, Sky, Color, Depth, Nothing)

/// Sees the world along its object's forward axis. Points on the screen are pixels from its lower
/// left corner; their z, where they have one, is the distance from the camera.
class Camera : public Listed<Camera> {
 public:
  float fieldOfView = 60;  // degrees from top to bottom
  bool orthographic = false;
  float orthographicSize = 5;  // half of the height that it then sees
  float nearDistance = 0.1f;
  float farDistance = 1000;
  LayerMask layers = LayerMask::all;  // others it doesn't see
  int depth = 0;                      // one with a higher number draws over the others
  CameraClear clear = CameraClear::Sky;
  Color background{0.19f, 0.3f, 0.47f, 1};
  Ref<Texture> target;  // none: the screen

  /// The first enabled one whose object has the tag "MainCamera"; none if there is none.
  static Camera* Main();
  /// All enabled ones, the first to draw first.
  static std::vector<Camera*> All();

  Vector2 PixelSize() const;
  float Aspect() const { return PixelSize().x / PixelSize().y; }

  /// From the world into the camera's space, which looks along -z, and from there onto [-1, 1].
  Matrix4x4 View() const;
  Matrix4x4 Projection() const;
  /// Replaces what follows from the fields; none goes back to them.
  void SetProjection(std::optional<Matrix4x4> projection) { projection_ = projection; }

  /// One of several pictures that are drawn of what it sees, as for a headset's eyes.
  struct Eye {
    Matrix4x4 view, projection;
    Vector2 pixelSize;
  };
  /// While that one is drawn it takes the place of the camera's own; none ends that.
  void SetEye(std::optional<Eye> eye) { eye_ = eye; }

  Vector3 WorldToScreen(const Vector3& point) const;
  /// The same with (0, 0) to (1, 1) for the picture's corners.
  Vector3 WorldToViewport(const Vector3& point) const;
  Vector3 ViewportToWorld(const Vector3& point) const;
  Vector3 ScreenToWorld(const Vector3& point) const;
  /// Into the world, from the near distance on.
  Ray ScreenRay(Vector2 point) const;

  /// Whether it may see some of a box.
  bool Sees(const Bounds& box) const;

  /// All but place and target.
  void CopySettings(const Camera& from);

 private:
  std::optional<Matrix4x4> projection_;
  std::optional<Eye> eye_;
};
BOOST_DESCRIBE_STRUCT(Camera, (),
                      (fieldOfView, orthographic, orthographicSize, nearDistance, farDistance,
                       layers, depth, clear, background, target))

}  // namespace engine
