/*
 * Takes points from the world into the picture and back, and tells which boxes may be in view. All
 * of it rests on View and Projection: the viewport methods go through these matrices, the screen
 * methods scale the viewport ones by PixelSize, and ScreenRay builds on ScreenToWorld. An eye that
 * is set overrides size, view and projection together, so that every conversion fits the picture
 * being drawn. Without one, a projection set by hand comes before the one that follows from the
 * fields.
 */
#include "engine/ui/Camera.h"

#include <algorithm>

#include "engine/platform/Screen.h"
#include "engine/scene/SceneObject.h"

namespace engine {

Camera* Camera::Main() {
  const auto& enabled = Listed::All();
  const auto found = std::ranges::find_if(
      enabled, [](const Camera* camera) { return camera->Owner().tag == "MainCamera"; });
  return found == enabled.end() ? nullptr : *found;
}

std::vector<Camera*> Camera::All() {
  // A copy, so that sorting leaves the shared list as it is. Cameras of equal depth keep their
  // order in that list.
  auto all = Listed::All();
  std::ranges::stable_sort(all, {}, &Camera::depth);
  return all;
}

Vector2 Camera::PixelSize() const {
  if (eye_) return eye_->pixelSize;
  const Texture* texture = target.Get();
  return texture
             ? Vector2{static_cast<float>(texture->Width()), static_cast<float>(texture->Height())}
             : Vector2{static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
}

Matrix4x4 Camera::View() const {
  if (eye_) return eye_->view;
  const auto& transform = GetTransform();
  // The object's scale is left out, so it can't distort the view. The -1 turns the object's
  // forward axis into the -z along which the view looks.
  return Inverse(Matrix4x4::Place(transform.Position(), transform.Rotation(), {1, 1, -1}));
}

Matrix4x4 Camera::Projection() const {
  if (eye_) return eye_->projection;
  if (projection_) return *projection_;
  if (!orthographic) {
    return Matrix4x4::Perspective(fieldOfView, Aspect(), nearDistance, farDistance);
  }
  // The size is half the height: 5 with an aspect of 1.6 reaches 5 up and down and 8 to each side.
  const float height = orthographicSize, width = height * Aspect();
  return Matrix4x4::Orthographic(-width, width, -height, height, nearDistance, farDistance);
}

Vector3 Camera::WorldToViewport(const Vector3& point) const {
  const Vector3 seen = TransformPoint(View(), point);
  const Vector3 projected = ProjectPoint(Projection(), seen);
  // From [-1, 1] to [0, 1]: -0.5 becomes 0.25. The z is the distance along the view, not the
  // projected depth, because ViewportToWorld takes it in that form.
  return {(projected.x + 1) / 2, (projected.y + 1) / 2, -seen.z};
}

Vector3 Camera::ViewportToWorld(const Vector3& point) const {
  // Onto the plane at that distance, along the way from the near end of the view to its far end.
  const Matrix4x4 back = Inverse(Projection());
  const float x = point.x * 2 - 1, y = point.y * 2 - 1;
  const Vector3 near = ProjectPoint(back, {x, y, -1}), far = ProjectPoint(back, {x, y, 1});
  // With a near distance of 0.1, a far one of 1000 and a point at 10 this is (-10 + 0.1) / (-1000
  // + 0.1), about 0.0099. It isn't clamped, so distances outside that range work too.
  const float share = (-point.z - near.z) / (far.z - near.z);
  return TransformPoint(Inverse(View()), LerpUnclamped(near, far, share));
}

Vector3 Camera::WorldToScreen(const Vector3& point) const {
  const Vector3 seen = WorldToViewport(point);
  return {seen.x * PixelSize().x, seen.y * PixelSize().y, seen.z};
}

Vector3 Camera::ScreenToWorld(const Vector3& point) const {
  return ViewportToWorld({point.x / PixelSize().x, point.y / PixelSize().y, point.z});
}

Ray Camera::ScreenRay(Vector2 point) const {
  // Two points one unit of depth apart give the direction for either kind of projection; in an
  // orthographic one the rays come out parallel.
  const Vector3 near = ScreenToWorld({point.x, point.y, nearDistance});
  const Vector3 beyond = ScreenToWorld({point.x, point.y, nearDistance + 1});
  return {near, Normalized(beyond - near)};
}

bool Camera::Sees(const Bounds& box) const {
  // It is out of sight when all its corners lie beyond one of the six sides of the view.
  unsigned beyondAll = ~0u;
  const Matrix4x4 toPicture = Projection() * View();
  for (int corner = 0; corner < 8; ++corner) {
    const Vector3 sign{corner & 1 ? 1.0f : -1.0f, corner & 2 ? 1.0f : -1.0f,
                       corner & 4 ? 1.0f : -1.0f};
    const Vector3 point = box.center + Scale(box.extents, sign);
    const Vector4 seen = toPicture * Vector4{point.x, point.y, point.z, 1};
    unsigned beyond = 0;
    for (const float side : {seen.x, -seen.x, seen.y, -seen.y, seen.z, -seen.z}) {
      // One bit for each side of the view. Comparing with w instead of dividing by it keeps the
      // test right for corners behind the camera.
      beyond = beyond << 1 | (side > seen.w);
    }
    beyondAll &= beyond;
  }
  // A bit that is left means that all corners lie beyond the same side. A box near an edge of the
  // view may pass though none of it is in sight, but one that is in sight isn't lost.
  return beyondAll == 0;
}

void Camera::CopySettings(const Camera& from) {
  fieldOfView = from.fieldOfView;
  orthographic = from.orthographic;
  orthographicSize = from.orthographicSize;
  nearDistance = from.nearDistance;
  farDistance = from.farDistance;
  layers = from.layers;
  depth = from.depth;
  clear = from.clear;
  background = from.background;
  // The eye isn't copied: it belongs to the picture that is being drawn.
  projection_ = from.projection_;
}

}  // namespace engine
