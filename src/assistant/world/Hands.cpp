/*
 * Two tools that act on the scene by name and answer in a sentence, logging failures as well.
 * InteractWithObject depends on the AwarenessBehaviour on the same object having seen the thing,
 * while Build searches its own templates and needs no look around.
 */
#include "assistant/world/Hands.h"

#include "assistant/world/AwarenessBehaviour.h"
#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "player/interaction/InteractiveObject.h"

namespace zevrin::assistant::world {

using namespace engine;
using player::interaction::InteractionManager, player::interaction::InteractiveObject;

void InteractorBehaviour::WhenCreated() {
  // A manager that was set beforehand is kept.
  if (!interactionManager) interactionManager = Owner().Get<InteractionManager>();
}

std::string InteractorBehaviour::InteractWithObject(const std::string& objectName) {
  LogInfo("Interacting with " + objectName);
  const SceneObject* thing = Ref(Owner().Get<AwarenessBehaviour>())->ObservedObject(objectName);
  if (!thing) {
    LogError("No observed object named " + objectName + ". Call FindObjectsAround() first.");
    return "Object " + objectName +
           " not found in observed objects. Call FindObjectsAround() first to detect it or move "
           "closer.";
  }
  // The interactive part may sit on a child of the named object.
  auto* interactive = thing->GetDownwards<InteractiveObject>();
  if (!interactive) {
    const std::string answer = "Object " + objectName + " is not interactive.";
    LogError(answer);
    return answer;
  }
  const Hold memory(interactive);
  interactive->Interact(interactionManager.Get());
  return "Interacted with " + objectName + ".";
}

std::string BuilderBehaviour::Build(const std::string& templateName) {
  // Skips empty references; among namesakes the first one wins.
  const auto original =
      std::ranges::find_if(templates, [&](auto& one) { return one && one->name == templateName; });
  if (original == templates.end()) {
    std::string answer = "No template named " + templateName;
    LogError(answer);
    const char* separator = ". There are: ";
    for (const auto& one : templates) {
      // The first name gets the long separator and later ones a comma: "No template named Sofa.
      // There are: Chair, Table." Without templates the sentence simply ends after the name.
      if (one) answer += std::exchange(separator, ", ") + one->name;
    }
    return answer + ".";
  }
  const Vector3 place = GetTransform().Position();
  LogInfo(
      Format("Building {0} at ({1:F2}, {2:F2}, {3:F2})", templateName, place.x, place.y, place.z));
  Copy(**original, place, GetTransform().Rotation());
  return "Done.";
}

}  // namespace zevrin::assistant::world
