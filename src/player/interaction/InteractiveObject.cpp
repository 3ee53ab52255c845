/*
 * Offers the object to managers whose colliders enter its trigger, and turns a use into events.
 */
#include "player/interaction/InteractiveObject.h"

#include "engine/core/Console.h"
#include "engine/physics/Collider.h"

namespace zevrin::player::interaction {

void InteractiveObject::Interact(InteractionManager* instigator) {
  if (instigator) {
    // Put together before the event, so it describes both as they were before the handlers ran.
    const std::string line = instigator->Describe() + " interacted with " + Describe();
    onInteractionInstigator.Raise(instigator);
    engine::LogInfo(line, this);
  }
  switchOn = !Switcheable || !switchOn;
  // Raised after the change, so a handler that reads switchOn finds the new state.
  onInteraction.Raise(switchOn);
}

void InteractiveObject::WhenTriggerEntered(engine::Collider& other) {
  if (auto* manager = other.Owner().Get<InteractionManager>())
    manager->RegisterInteractionPossibility(this);
}

void InteractiveObject::WhenTriggerLeft(engine::Collider& other) {
  if (auto* manager = other.Owner().Get<InteractionManager>())
    manager->RemoveInteractionPossibility(this);
}

}  // namespace zevrin::player::interaction
