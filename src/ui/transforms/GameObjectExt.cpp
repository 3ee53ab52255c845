/*
 * Walks an object and everything below it to find a name or to change layers, and asks a camera
 * whether it sees some bounds.
 */
#include "ui/transforms/GameObjectExt.h"

namespace zevrin::ui::transforms {

using namespace engine;

SceneObject* FindObject(SceneObject& parent, std::string_view name) {
  for (const Transform* each : parent.GetAllDownwards<Transform>(Seen::All)) {
    if (each->Owner().name == name) return &each->Owner();
  }
  return nullptr;
}

void ReplaceLayerRecursive(SceneObject& object, int layerToReplace, int newLayer) {
  for (const Transform* each : object.GetAllDownwards<Transform>(Seen::All)) {
    // Another layer doesn't end the walk: objects below such a one are still changed if their own
    // layer matches.
    if (each->Owner().layer == layerToReplace) each->Owner().layer = newLayer;
  }
}

bool IsVisibleFrom(const Bounds& bounds, const Camera& camera) {
  return camera.Sees(bounds);
}

bool IsVisibleFrom(const Renderer& renderer, const Camera& camera) {
  return IsVisibleFrom(renderer.GetBounds(), camera);
}

}  // namespace zevrin::ui::transforms
