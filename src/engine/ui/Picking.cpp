/*
 * Finds what lies under the pointer by casting a ray at graphics and colliders. On a canvas the
 * last graphic hit wins, whatever its distance; in the world canvases and bodies compete by
 * distance. A pick on the screen tries the canvases that aren't in the world first, then each
 * camera from the last to the first, and stops at the first find. So a nearer object seen by an
 * earlier camera doesn't count.
 */
#include "engine/ui/Picking.h"

#include "engine/physics/Physics.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/ScreenPoint.h"

namespace engine {
namespace {

bool Covers(const Canvas& canvas, const ShownGraphic& shown, const Ray& ray) {
  const auto& rect = shown.graphic->GetRect();
  const auto point = WhereMet(rect, ray);
  if (!point || !rect.LocalRect().Contains(*point)) return false;
  if (!shown.clip) return true;
  // The clip is in the canvas's space and not the graphic's, so the ray is met a second time, with
  // the canvas's own plane.
  const auto onCanvas = WhereMet(canvas.GetRect(), ray);
  return onCanvas && shown.clip->Contains(*onCanvas);
}

std::optional<Picked> PickOn(const Canvas& canvas, const Ray& ray, Camera* camera) {
  const auto graphics = canvas.Graphics();
  for (auto shown = graphics.rbegin(); shown != graphics.rend(); ++shown) {
    if (!shown->takesPointer || !Covers(canvas, *shown, ray)) continue;
    const auto& rect = shown->graphic->GetRect();
    // Covers has just found this point, so there is one.
    const Vector2 point = *WhereMet(rect, ray);
    return Picked{&shown->graphic->Owner(), true, rect.ToWorldPoint({point.x, point.y, 0}), camera};
  }
  return std::nullopt;
}

bool HearsOfPointer(SceneObject& object) {
  return FindHandler<HoverHandler>(&object) || FindHandler<PressHandler>(&object) ||
         FindHandler<ClickHandler>(&object) || FindHandler<DragHandler>(&object) ||
         FindHandler<DropHandler>(&object);
}

// One looks through triggers that nobody has made for the pointer.
std::optional<CastHit> PickBody(const Ray& ray, const Camera& camera) {
  for (const CastHit& hit :
       Physics::RaycastAll(ray.origin, ray.direction, camera.farDistance, camera.layers)) {
    // The first hit that counts is taken, so this needs them nearest first. Solid bodies stop the
    // ray even if they handle no pointer events, and so hide what is behind them.
    if (!hit.collider->IsTrigger() || HearsOfPointer(hit.collider->Owner())) return hit;
  }
  return std::nullopt;
}

}  // namespace

std::optional<Picked> PickOverlay(Vector2 screenPoint) {
  const auto canvases = Canvas::All();
  for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
    if (!(*canvas)->IsOverlay()) continue;
    const Ray ray = ScreenRay(screenPoint, nullptr);
    if (const auto picked = PickOn(**canvas, ray, nullptr)) return picked;
  }
  return std::nullopt;
}

std::optional<Picked> PickInWorld(const Ray& ray, Camera& camera) {
  std::optional<Picked> nearest;
  // The limit that a canvas has to beat: the camera's far distance, or that of the body hit.
  float distance = camera.farDistance;
  if (const auto hit = PickBody(ray, camera)) {
    distance = hit->distance;
    nearest = {&hit->collider->Owner(), false, hit->point, &camera};
  }
  for (const Canvas* canvas : Canvas::All()) {
    if (canvas->renderMode != RenderMode::World) continue;
    // A world canvas with a camera of its own answers to that one only; without one, to every
    // camera.
    if (canvas->camera && canvas->camera != &camera) continue;
    const auto picked = PickOn(*canvas, ray, &camera);
    // At equal distance the canvas wins over the body, and a later canvas over an earlier one.
    if (!picked || Distance(ray.origin, picked->place) > distance) continue;
    distance = Distance(ray.origin, picked->place);
    nearest = picked;
  }
  return nearest;
}

std::optional<Picked> Pick(Vector2 screenPoint) {
  const auto canvases = Canvas::All();
  for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
    if ((*canvas)->renderMode == RenderMode::World) continue;
    // An overlay is picked without a camera, even if it has one set.
    Camera* camera = (*canvas)->IsOverlay() ? nullptr : (*canvas)->camera.Get();
    if (const auto picked = PickOn(**canvas, ScreenRay(screenPoint, camera), camera)) return picked;
  }
  const auto cameras = Camera::All();
  for (auto camera = cameras.rbegin(); camera != cameras.rend(); ++camera) {
    if ((*camera)->target) continue;  // it isn't on the screen
    if (const auto picked = PickInWorld((*camera)->ScreenRay(screenPoint), **camera)) return picked;
  }
  return std::nullopt;
}

}  // namespace engine
