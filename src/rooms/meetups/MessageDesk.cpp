#include "rooms/meetups/MessageDesk.h"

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
  std::erase_if(messages, [](const auto* message) { return !message->HasStateAuthority(); });
  if (std::ssize(messages) < maxMyMessages) return NetworkInstantiate(messageTemplateReference);
  if (messages.empty()) {
    return engine::LogError("[DeskController] onInstantiatedHandler spawned message == null", this);
  }
  const engine::Ref<SceneObject> last = &messages.back()->Owner();
  last->Send("InvokeEvents");
  onInstantiated.Raise(last);
}

void DeskController::NetworkInstantiate(const engine::ContentReference& assetRef) {
  using content::objects::Place, content::objects::WhenPlaced;
  WhenPlaced(Place(assetRef.Key(), parent.Get()), *this, [this](SceneObject* message) {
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

}  // namespace zevrin::rooms::meetups
