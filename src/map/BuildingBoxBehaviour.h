#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "engine/view/Renderer.h"

namespace zevrin::map {

/// Something that covers a plot: a mark, or a part of a house's footprint.
class BuildingBoxBehaviour : public engine::Component {
 public:
  engine::Ref<engine::Renderer> boxRenderer;  // none: the first on it or below

  /// Sets a colour of its material: "_Color", "_EmissionColor".
  void Paint(const std::string& name, const engine::Color& color) {
    if (!boxRenderer) boxRenderer = Owner().GetDownwards<engine::Renderer>(engine::Seen::All);
    if (boxRenderer) boxRenderer->OwnMaterial().colors[name] = color;
  }
};
BOOST_DESCRIBE_STRUCT(BuildingBoxBehaviour, (), (boxRenderer))

}  // namespace zevrin::map
