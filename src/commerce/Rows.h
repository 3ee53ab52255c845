#pragma once
#include <vector>

#include "engine/scene/SceneObject.h"

// Lists on a screen, whose rows are copies of a template.
namespace zevrin::commerce {

/// An active copy of the row's object, as the last below the holder.
template <class Row>
Row& AddRow(const engine::Ref<Row>& original, engine::Transform& holder) {
  engine::SceneObject& copy = engine::Copy(original->Owner(), &holder);
  copy.SetActive(true);
  return *copy.Get<Row>();
}

/// It takes no room from now on, and goes with the frame.
inline void RemoveRow(engine::SceneObject& row) {
  row.SetActive(false);
  engine::Destroy(&row);
}

template <class Row>
void RemoveRows(std::vector<engine::Ref<Row>>& rows) {
  for (const auto& row : rows) {
    if (row) RemoveRow(row->Owner());
  }
  rows.clear();
}

inline void RemoveRowsOf(const engine::Transform& holder) {
  for (const auto* row : std::vector(holder.Children())) RemoveRow(row->Owner());
}

}  // namespace zevrin::commerce
