/*
 * Enters the components in the registry and spells out accessors, overloads and names that differ
 * from those of the C++ methods, so that a call such as Types::Call(lamp, "Interact", {}) finds
 * them.
 */
#include "player/interaction/InteractionTypes.h"

#include "engine/scene/ForSpaces.h"
#include "player/interaction/InputLocks.h"
#include "player/interaction/SittingPlace.h"

namespace zevrin::player::interaction {

using engine::Types;

void RegisterInteractionTypes() {
  Types::Add<InteractionManager>()
      .Property<&InteractionManager::ClosestObject>("closestObject")
      .Method<&InteractionManager::SetClosestObject>("closestObject");
  Types::Add<EscapeButtonHandler>();

  const engine::ForSpaces rest;
  using Use = void (InteractiveObject::*)();
  using UseBy = void (InteractiveObject::*)(InteractionManager*);
  // Interact is overloaded, so its address alone is ambiguous and each cast picks one form. Both
  // go by the same name, and the arguments of a call decide between them.
  Types::Add<InteractiveObject>()
      .Method<static_cast<Use>(&InteractiveObject::Interact)>("Interact")
      .Method<static_cast<UseBy>(&InteractiveObject::Interact)>("Interact");
  Types::Add<SittingPlace>().Property<&SittingPlace::CanBeUsed, &SittingPlace::SetCanBeUsed>(
      "CanBeUsed");

  Types::Add<LockInputManager>()
      .OnlyLent()
      .Property<&LockInputManager::IsInputLocked>("isInputLocked")
      .Method<&LockInputManager::RegisterByName>("Register")
      .Method<&LockInputManager::UnregisterByName>("Unregister")
      .Method<&LockInputManager::ToggleRegistrationByName>("ToggleRegistration")
      .Method<&LockInputManager::ClearListByName>("ClearList");
  Types::Add<LockMousePanel>().OnlyLent();
}

}  // namespace zevrin::player::interaction
