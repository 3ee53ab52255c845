/*
 * Turns a storage into buttons once, when created, and turns each click into a copy of that
 * button's template. A click runs from the button through its Choice to Choose(), which subscribes
 * to the copy before the placer gets it. From then on the copy's own events drive
 * isNotPlacingMode.
 */
#include "player/building/PlaceableObjectsManager.h"

#include "engine/core/Console.h"

namespace zevrin::player::building {

using namespace engine;

/// Knows what its button stands for.
class PlaceableObjectsManager::Choice : public Component {
 public:
  Ref<PlaceableObjectsManager> palette;
  Ref<SceneObject> original;

  void Take() { palette->Choose(*original); }
};

void PlaceableObjectsManager::WhenCreated() {
  const auto& spaces = ThingsToBuild::All();
  // The last listed space wins, and only if it has a storage. This must precede the loop, which
  // runs once.
  if (!spaces.empty() && spaces.back()->storage) PlaceableStorage = spaces.back()->storage;
  for (const auto& entry : PlaceableStorage->PlaceableTemplates) {
    SceneObject& frame = Copy(buttonFrame->Owner(), frameHolder.Get());
    auto& choice = frame.Add<Choice>();
    choice.palette = this;
    choice.original = entry.Template;
    auto& button = frame.Need<Button>();
    button.OnClick.Add(&choice, &Choice::Take);
    // A button without a graphic must carry the RawImage itself.
    const SceneObject& picture = button.graphic ? button.graphic->Owner() : frame;
    Ref(picture.Get<RawImage>())->texture = entry.Texture;
    frame.SetActive(true);
  }
}

void PlaceableObjectsManager::Choose(const SceneObject& original) {
  const auto* kind = original.Get<PlaceableObject>();
  // Without permission, only kinds marked notNeedToBeDestroyed get through.
  if (!IsUserFromConfig && kind && !kind->notNeedToBeDestroyed) return;  // it would stay as scenery
  SceneObject& object = Copy(original, Vector3::zero, Quaternion::identity);
  object.SetActive(true);
  const Ref thing = object.Get<PlaceableObject>();
  // Subscribed before the grab, so that an event raised during it is heard.
  thing->OnStartMoving.Add(this, &PlaceableObjectsManager::WhenCarried);
  thing->OnAccomodated.Add(this, &PlaceableObjectsManager::WhenPutDown);
  if (avatarObjectsPlacer) {
    avatarObjectsPlacer->GrabNewObject(thing);
    avatarObjectsPlacer->SwitchObjectsSelect();
  }
  Owner().SetActive(false);
}

void PlaceableObjectsManager::SetNotPlacingMode(bool value) {
  if (isNotPlacingMode) isNotPlacingMode->Set(value);
}

void PlaceableObjectsManager::OnPlayerSpawned() {
  LogError("TODO: PhotonView is not implemented!", this);
}

}  // namespace zevrin::player::building
