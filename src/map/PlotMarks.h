#pragma once
#include <map>

#include "engine/scene/SceneObject.h"

namespace zevrin::map {

/// Houses and their marks don't ask the map for its scale: for them this is what it is.
inline constexpr float kHouseScale = 2;

/// Copies something whose place and size are given on the grid of plots into the world.
engine::SceneObject& CopyFromGrid(const engine::SceneObject& original, const engine::Vector3& place,
                                  const engine::Quaternion& rotation, engine::Transform& parent);

/// Things that stand on plots, at most one on each.
class PlotMarks {
 public:
  /// A copy of the original. None, with a warning, when the plot has one already.
  engine::SceneObject* Add(engine::Vector2Int plot, const engine::SceneObject& original,
                           engine::Transform& parent);
  /// Warns when there is none.
  void Remove(engine::Vector2Int plot);

  bool Has(engine::Vector2Int plot) const { return marks_.contains(plot); }
  auto begin() const { return marks_.begin(); }
  auto end() const { return marks_.end(); }

 private:
  std::map<engine::Vector2Int, engine::Ref<engine::SceneObject>> marks_;
};

}  // namespace zevrin::map
