#pragma once
#include "engine/physics/Contacts.h"
#include "player/interaction/InteractionManager.h"

namespace zevrin::player::interaction {

/// A thing in the world that people can use: a switch, a seat, a door. It offers itself to each
/// InteractionManager whose collider is in the trigger of its object.
class InteractiveObject : public engine::Component, public engine::TriggerListener {
 public:
  engine::Event<bool> onInteraction;                           // whether it is on now
  engine::Event<InteractionManager*> onInteractionInstigator;  // before that, if somebody did it

  bool Switcheable = true;  // each use switches it over; otherwise each switches it on
  bool switchOn = false;
  bool canBeUsed = true;  // whether managers select it

  void Interact() { Interact(nullptr); }
  void Interact(InteractionManager* instigator);
  void SetCanBeUsed(bool can) { canBeUsed = can; }

  void WhenTriggerEntered(engine::Collider& other) override;
  void WhenTriggerLeft(engine::Collider& other) override;
};
BOOST_DESCRIBE_STRUCT(InteractiveObject, (),
                      (onInteraction, onInteractionInstigator, Switcheable, switchOn, canBeUsed,
                       SetCanBeUsed))

}  // namespace zevrin::player::interaction
