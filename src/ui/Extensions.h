#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/physics/LayerMask.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"

// Small things that many features do to objects of the engine.

namespace zevrin::ui {

/// Where a new object goes, in the world.
struct SpawnInfo {
  engine::Vector3 Position;
  engine::Quaternion Rotation = engine::Quaternion::identity;
  engine::Ref<engine::Transform> Parent;  // none: the top of the scene
};

engine::SceneObject& InstantiateAsGameObject(const engine::SceneObject& original,
                                             const SpawnInfo& place);

/// The layers that an object bumps into.
engine::LayerMask GetCollisionMask(const engine::SceneObject& object);

/// From now on code does one thing when the button is clicked. What the scene wires stays.
template <class T, class M>
void SetSingleListener(engine::Button& button, T* listener, M method) {
  button.OnClick.RemoveAll();
  button.OnClick.Add(listener, method);
}

/// Usable or not, and seen as far as `alpha` says. CanvasGroup::Show() makes that 1 or 0.
inline void SetActive(engine::CanvasGroup& group, bool isActive, float alpha) {
  group.Show(isActive);
  group.alpha = alpha;
}

/// The names from the top of the scene down to the object: "Avatar/Arm/Hand".
std::string GetPath(const engine::Transform& transform);
/// Only what lies below the nearest object above it that has this name, if there is one.
std::string GetPathRelative(const engine::Transform& transform, std::string_view stopName);

/// Throws std::invalid_argument for an empty text.
std::string FirstCharToUpper(std::string_view text);

inline engine::Vector3 ToVector3(const engine::Vector2& vector) {
  return {vector.x, vector.y, 0};
}
engine::Vector3 RotatePointAroundPivot(const engine::Vector3& point, const engine::Vector3& pivot,
                                       const engine::Vector3& angles);
/// Of at least one point, on the plane of the screen: z is 0.
engine::Vector3 GetCentralPoint(const std::vector<engine::Vector3>& points);

}  // namespace zevrin::ui
