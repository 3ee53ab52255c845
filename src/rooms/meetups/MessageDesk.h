#pragma once
#include "engine/content/ContentReference.h"
#include "engine/scene/Listed.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::rooms::meetups {

/// A desk on which visitors leave messages for everybody in the room. Each active networked object
/// at or below it counts as one, and is the own of the client that decides over it.
class DeskController : public engine::Component {
 public:
  /// The message that was made or opened again; none if it could not be made.
  engine::Event<engine::Ref<engine::SceneObject>> onInstantiated;
  engine::Event<bool> onDeskInput;        // somebody begins or ends to write
  engine::Ref<engine::Transform> parent;  // of new messages
  engine::ContentReference messageTemplateReference;
  int maxMyMessages = 1;
  int maxMessages = 20;  // with more than these it refuses

  /// Makes a message, or opens the player's last one again when he has as many as he may.
  void Interact();
  void NetworkInstantiate(const engine::ContentReference& assetRef);
  void OnDeskInput(bool isWriting);
};
BOOST_DESCRIBE_STRUCT(DeskController, (),
                      (onInstantiated, onDeskInput, parent, messageTemplateReference, maxMyMessages,
                       maxMessages, Interact, NetworkInstantiate, OnDeskInput))

/// Tells the desk above it that somebody writes, for as long as it is enabled.
class DeskInput : public engine::Component {
 public:
  void RaiseDeskInputEvent(bool isWriting);

 protected:
  void WhenEnabled() override { RaiseDeskInputEvent(true); }
  void WhenDisabled() override { RaiseDeskInputEvent(false); }
};
BOOST_DESCRIBE_STRUCT(DeskInput, (), (RaiseDeskInputEvent))

/// Moves a new networked object of this client's to the next place where none of its kind is: to
/// the right, then row by row upwards.
class FreePlace : public engine::Listed<FreePlace> {
 public:
  float width = 0.9f, height = 0.6f;  // of a place, in metres
  int inRow = 4;

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(FreePlace, (), (width, height, inRow))

}  // namespace zevrin::rooms::meetups
