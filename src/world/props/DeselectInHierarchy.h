#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::world::props {

/// Hides every second child of its object, or shows all.
class DeselectInHierarchy : public engine::Component {
 public:
  /// The first child, the third and so on.
  void DeselectItems();
  void SetActiveAllItems();
};
BOOST_DESCRIBE_STRUCT(DeselectInHierarchy, (), (DeselectItems, SetActiveAllItems))

}  // namespace zevrin::world::props
