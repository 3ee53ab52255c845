#pragma once
#include <string_view>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Camera.h"
#include "engine/view/Renderer.h"

namespace zevrin::ui::transforms {

/// The first of that name at or below an object, depth first, inactive ones included; or none.
engine::SceneObject* FindObject(engine::SceneObject& parent, std::string_view name);

/// At and below an object. Those on other layers stay there.
void ReplaceLayerRecursive(engine::SceneObject& object, int layerToReplace, int newLayer);

/// Whether some of it is in the camera's view, whatever may stand before it.
bool IsVisibleFrom(const engine::Bounds& bounds, const engine::Camera& camera);
bool IsVisibleFrom(const engine::Renderer& renderer, const engine::Camera& camera);

}  // namespace zevrin::ui::transforms
