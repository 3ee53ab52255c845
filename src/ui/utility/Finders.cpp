/*
 * Searches the running scenes for a camera, an object at a path or stray event systems. The first
 * two are handed to events, and the last are destroyed.
 */
#include "ui/utility/Finders.h"

#include "engine/core/Console.h"
#include "engine/ui/EventSystem.h"

namespace zevrin::ui::utility {

using engine::Ref;

void FindMainCameraBehaviour::FindActiveMainCamera() {
  const Ref<engine::Camera> camera = engine::Camera::Main();
  onMainCameraFound.Raise(camera.Get());
  // The events below need the camera's object, so without a camera they stay silent.
  if (!camera) return;
  onMainCameraObjectFound.Raise(&camera->Owner());
  onMainCameraTransformFound.Raise(&camera->GetTransform());
}

void GameObjectReferenceFinder::FindByPath() {
  // The fallback is stored, so later searches start from this object too until root is assigned
  // anew.
  if (!root) root = &GetTransform();
  const Ref<engine::Transform> found = root->Find(path);
  if (!found) return;
  onTransformFound.Raise(found.Get());
  onGameObjectFound.Raise(&found->Owner());
}

void EventSystemHelper::WhenStarted() {
  const engine::Transform& own = GetTransform();
  for (const engine::Scene& scene : engine::Scenes::All()) {
    for (const engine::SceneObject* root : scene.Roots()) {
      for (auto* system : root->GetAllDownwards<engine::EventSystem>()) {
        if (system->GetTransform().IsBelowOrSame(own)) continue;
        // The warning comes before Destroy, since it reads the system's description.
        engine::LogWarning("[EventSystemHelper] EventSystem " + system->Describe() +
                               " is not a child of " + own.Describe() + " will be destroyed!",
                           &own);
        engine::Destroy(system);
      }
    }
  }
}

}  // namespace zevrin::ui::utility
