/*
 * Lets people put messages on a shared desk. DeskController either places a new message or, when
 * the user has as many as he may, hands out his last one again; both ways end in onInstantiated.
 * DeskInput passes on from below whether somebody is writing, and FreePlace moves a new object to
 * a place that no other one occupies.
 */
#include "rooms/meetups/MessageDesk.h"

#include <algorithm>

#include "content/objects/Placing.h"
#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "quellin/sync/QuellinSync.h"

namespace zevrin::rooms::meetups {

using engine::Format, engine::LogWarning;
using engine::SceneObject;

void DeskController::Interact() {
  auto messages = Owner().GetAllDownwards<quellin::sync::QuellinSync>();
  if (std::ssize(messages) > maxMessages) {
    return LogWarning(
        Format("[DeskController] too many messages on the desk: {0}", messages.size()), this);
  }
  // Shortens just this list, not the desk. It has to follow the check above, which counts
  // everybody's messages, while the next one counts the user's own.
  std::erase_if(messages, [](const auto* message) { return !message->HasStateAuthority(); });
  if (std::ssize(messages) < maxMyMessages) return NetworkInstantiate(messageTemplateReference);
  // Reached with an empty list when maxMyMessages is 0 or less; back() below needs at least one.
  if (messages.empty()) {
    return engine::LogError("[DeskController] onInstantiatedHandler spawned message == null", this);
  }
  const engine::Ref<SceneObject> last = &messages.back()->Owner();
  last->Send("InvokeEvents");
  onInstantiated.Raise(last);
}

void DeskController::NetworkInstantiate(const engine::ContentReference& assetRef) {
  using content::objects::Place, content::objects::WhenPlaced;
  WhenPlaced(Place(*this, assetRef.Key(), parent.Get()), *this, [this](SceneObject* message) {
    // A failed placing arrives as null and is passed on, so listeners of onInstantiated have to
    // expect it.
    if (message) {
      message->GetTransform().SetPositionAndRotation(GetTransform().Position(),
                                                     GetTransform().Rotation());
    }
    onInstantiated.Raise(message);
  });
}

void DeskController::OnDeskInput(bool isWriting) {
  engine::LogInfo(Format("[DeskController] OnDeskInput {0}", isWriting));
  onDeskInput.Raise(isWriting);
}

void DeskInput::RaiseDeskInputEvent(bool isWriting) {
  auto* desk = Owner().GetUpwards<DeskController>(engine::Seen::All);
  if (!desk) {
    return LogWarning("[DeskInput] deskController not found in parents of " + Describe(), this);
  }
  desk->OnDeskInput(isWriting);
}

void FreePlace::WhenStarted() {
  const auto* sync = Owner().Get<quellin::sync::QuellinSync>();
  // One client moves the object, the one with authority over its state; the others leave it where
  // it is.
  if (!sync || !sync->HasStateAuthority()) return;
  const engine::Transform& first = GetTransform();
  // Number 0 is the object's own position, and the rest are counted from there along its rotated
  // axes. With inRow = 3, number 4 is column 1, row 1. An inRow of 0 counts as 1, which avoids
  // dividing by zero.
  const auto placeOf = [&, start = first.Position(), turn = first.Rotation()](int number) {
    const auto column = static_cast<float>(number % std::max(inRow, 1));
    const auto row = static_cast<float>(number / std::max(inRow, 1));
    return start + turn * engine::Vector3{column * width, row * height, 0};
  };
  const auto isTaken = [&](const engine::Vector3& place) {
    return std::ranges::any_of(All(), [&](const FreePlace* other) {
      return other != this && engine::Distance(other->GetTransform().Position(), place) < width / 2;
    });
  };
  // Tries the places in order and stops at the first free one, or at the latest when number
  // reaches the count of all FreePlace objects.
  int number = 0;
  while (number < std::ssize(All()) && isTaken(placeOf(number))) ++number;
  GetTransform().SetPosition(placeOf(number));
}

}  // namespace zevrin::rooms::meetups
