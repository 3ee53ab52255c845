/*
 * Copies things from the grid of plots into the world and remembers which plot each mark stands
 * on. Add() refuses a taken plot, and Remove() frees the plot and destroys its mark.
 */
#include "map/PlotMarks.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::map {

using engine::SceneObject, engine::Vector2Int, engine::Vector3;

namespace {

// The plot's y becomes the world's z: plot (3, 4) gives (3, 0, 4), which CopyFromGrid() doubles to
// (6, 0, 8).
Vector3 MarkOnGround(Vector2Int plot) {
  return static_cast<Vector3>(engine::Vector3Int{plot.x, 0, plot.y});
}

}  // namespace

SceneObject& CopyFromGrid(const SceneObject& original, const Vector3& place,
                          const engine::Quaternion& rotation, engine::Transform& parent) {
  auto& copy = Copy(original, place * kHouseScale, rotation);
  auto& transform = copy.GetTransform();
  transform.SetLocalScale(transform.LocalScale() * kHouseScale);
  transform.SetParent(&parent);
  return copy;
}

SceneObject* PlotMarks::Add(Vector2Int plot, const SceneObject& original,
                            engine::Transform& parent) {
  // An entry takes the plot even when its reference is empty, until Remove() drops it.
  if (const auto taken = marks_.find(plot); taken != marks_.end()) {
    const SceneObject* other = taken->second.Get();
    const auto reason = other ? "Already exists " + other->Describe() : "Can't get value";
    LogWarning(engine::Format("Failed to occupy {0},{1} : {2}", plot.x, plot.y, reason), other);
    return nullptr;
  }
  auto& mark =
      CopyFromGrid(original, MarkOnGround(plot), original.GetTransform().Rotation(), parent);
  marks_[plot] = &mark;
  return &mark;
}

void PlotMarks::Remove(Vector2Int plot) {
  // Takes the entry out in one lookup; the node still holds the reference for Destroy().
  const auto mark = marks_.extract(plot);
  if (!mark) return engine::LogWarning("No building found at " + ToText(MarkOnGround(plot)));
  Destroy(mark.mapped().Get());
}

}  // namespace zevrin::map
