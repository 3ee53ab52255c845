/*
 * Selects, once a frame, the usable object nearest to the middle of the view, and lets it be used.
 * Objects are registered and removed as possibilities; EachFrame picks among them by distance and
 * angle and hands the result to SetClosestObject, which raises events when the selection changes.
 * InteractWithClosestObject then acts on whatever is selected at that moment.
 */
#include "player/interaction/InteractionManager.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "player/interaction/InteractiveObject.h"

namespace zevrin::player::interaction {

using namespace engine;

void InteractionManager::RegisterInteractionPossibility(InteractiveObject* object) {
  // Clears out destroyed objects first, so that the number logged below counts living ones.
  std::erase(interactiveObjects, Ref<InteractiveObject>());
  if (!object || std::ranges::count(interactiveObjects, Ref(object)) > 0) return;
  interactiveObjects.push_back(object);
  LogInfo(Format("[InteractiveManager] Interaction possibility added ({0}): {1}",
                 interactiveObjects.size(), object->Describe()),
          this);
}

void InteractionManager::RemoveInteractionPossibility(InteractiveObject* object) {
  if (object) std::erase(interactiveObjects, Ref(object));
}

void InteractionManager::SetClosestObject(InteractiveObject* object) {
  // EachFrame calls this every frame; without the check the events would be repeated each time.
  if (ClosestObject() == object) return;
  closest_ = object;
  if (object) {
    onObjectInteractionAvailable.Raise(&object->Owner());
  } else {
    onNoObjectInteractionAvailable.Raise();
  }
}

void InteractionManager::InteractWithClosestObject() {
  if (!closest_) return;
  // Taken before the call, since `closest_` may be empty by the time the event is raised.
  const Ref used = &closest_->Owner();  // using it may end the selection
  const Hold memory(ClosestObject());
  closest_->Interact(this);
  onInteractionHappened.Raise(used.Get());
}

void InteractionManager::EachFrame() {
  if (!viewTransform) viewTransform = &GetTransform();
  // He has just been taken elsewhere, and his view comes after him in this frame.
  if (Distance(viewTransform->Position(), GetTransform().Position()) >
      2 * maximumInteractionDistance) {
    return;
  }
  // Nothing that is further off than the selected one takes its place in the same frame.
  float least = closest_ ? AngleTo(*closest_) : std::numeric_limits<float>::infinity();
  // Stays null if nothing qualifies, which ends the selection.
  InteractiveObject* best = nullptr;
  for (const auto& object : interactiveObjects) {
    if (!object || !object->IsActiveAndEnabled()) continue;
    const float distance = Distance(viewTransform->Position(), object->GetTransform().Position());
    // Removing changes the list being walked, so the loop has to end here. One object at most is
    // dropped per frame, and the selection stays as it is until the next. With a maximum of 3,
    // objects between 3 and 6 away are skipped but stay registered.
    if (distance > 2 * maximumInteractionDistance) return ForgetFar(*object);
    if (distance > maximumInteractionDistance || !object->canBeUsed) continue;
    const float angle = AngleTo(*object);
    // Equal angles pass, which lets the selected object confirm itself: if it is at 10 degrees,
    // one at 12 is skipped, one at 8 replaces it. Between two at the same angle the later in the
    // list wins.
    if (angle > least || angle > interactionViewAngle) continue;
    least = angle;
    best = object.Get();
  }
  SetClosestObject(best);
}

// Measured at the view's position, between its forward direction and the way to the object's
// origin; 0 is straight ahead.
float InteractionManager::AngleTo(const InteractiveObject& object) const {
  return Angle(viewTransform->Forward(),
               object.GetTransform().Position() - viewTransform->Position());
}

void InteractionManager::ForgetFar(InteractiveObject& object) {
  LogInfo(Format("[InteractiveManager] Interaction possibility removed: {0} (distance is more than "
                 "twice the maximum {1})",
                 object.Describe(), maximumInteractionDistance),
          this);
  RemoveInteractionPossibility(&object);
}

}  // namespace zevrin::player::interaction
