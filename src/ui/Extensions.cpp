/*
 * Free helpers for scene objects, texts and vectors, none of which keeps anything between calls.
 * GetPath is GetPathRelative without a stop name, so both build their text by one walk up the
 * parents.
 */
#include "ui/Extensions.h"

#include <numeric>
#include <stdexcept>

#include "engine/math/Quaternion.h"
#include "engine/physics/Physics.h"
#include "engine/text/Culture.h"
#include "engine/text/Texts.h"

namespace zevrin::ui {

using engine::Transform;
using engine::Vector3;

engine::SceneObject& InstantiateAsGameObject(const engine::SceneObject& original,
                                             const SpawnInfo& place) {
  return engine::Copy(original, place.Position, place.Rotation, place.Parent.Get());
}

engine::LayerMask GetCollisionMask(const engine::SceneObject& object) {
  return engine::Physics::LayersCollidingWith(object.layer);
}

std::string GetPath(const Transform& transform) {
  return GetPathRelative(transform, "");
}

// The object's own name isn't compared with stopName, only those above it: Hand in
// Avatar/Arm/Hand, stopped at "Avatar", gives "Arm/Hand".
std::string GetPathRelative(const Transform& transform, std::string_view stopName) {
  std::string path = transform.Owner().name;
  for (const auto* above = transform.Parent(); above; above = above->Parent()) {
    const auto& name = above->Owner().name;
    // An empty stopName must match nothing, or a nameless parent would cut GetPath short.
    if (!stopName.empty() && name == stopName) break;
    path = name + '/' + path;
  }
  return path;
}

std::string FirstCharToUpper(std::string_view text) {
  if (text.empty()) {
    throw std::invalid_argument("Can't do FirstCharToUpper because string is null or empty!");
  }
  return engine::WithUpperFirst(text, engine::Culture::Current());
}

Vector3 RotatePointAroundPivot(const Vector3& point, const Vector3& pivot, const Vector3& angles) {
  // Only the offset is turned: about (1, 0, 0), a half turn round z takes (2, 0, 0) to (0, 0, 0).
  return pivot + engine::Quaternion::Euler(angles) * (point - pivot);
}

Vector3 GetCentralPoint(const std::vector<Vector3>& points) {
  const Vector3 sum = std::accumulate(points.begin(), points.end(), Vector3::zero);
  const auto count = static_cast<float>(points.size());
  return {sum.x / count, sum.y / count, 0};
}

}  // namespace zevrin::ui
