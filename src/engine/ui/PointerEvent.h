#pragma once
#include <optional>

#include "engine/core/Guard.h"
#include "engine/input/Mouse.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Camera.h"

namespace engine {

/// A mouse button or a finger, and what it is doing.
struct PointerEvent {
  static constexpr int kMouse = -1;  // its left button; the others are -2 and -3

  int pointer = kMouse;  // or the number of a touch
  MouseButton button = MouseButton::Left;
  Vector2 position;  // pixels from the lower left corner of the screen
  Vector2 delta;     // in this frame
  Vector2 pressPosition;
  Vector2 scroll;                  // notches
  std::optional<Vector2> onBoard;  // where a hand's ray meets the ScreenBoard, even behind things

  Ref<SceneObject> target;  // what lies under it
  bool isOnCanvas = false;  // the target; otherwise it is a thing in the world
  Vector3 place;            // in the world, where it meets the target
  Ref<Camera> camera;       // through which it does; none: the canvas is an overlay
  Ref<Camera> pressCamera;

  Ref<SceneObject> pressed;  // who took the press
  Ref<SceneObject> dragged;
};

// What a component implements to hear of the pointer. It is told while it is enabled. The pointer
// meets graphics on canvases and colliders in the world. A press, click, drag, drop or turn of the
// wheel goes to the object that is met, or else to the nearest above it that has a handler for it.

/// Told when the pointer comes over the object or anything below it, and when it leaves.
class HoverHandler {
 public:
  virtual void OnPointerEnter(const PointerEvent&) {}
  virtual void OnPointerMove(const PointerEvent&) {}
  virtual void OnPointerExit(const PointerEvent&) {}

 protected:
  ~HoverHandler() = default;
};

/// The release comes wherever it happens.
class PressHandler {
 public:
  virtual void OnPointerDown(const PointerEvent&) {}
  virtual void OnPointerUp(const PointerEvent&) {}

 protected:
  ~PressHandler() = default;
};

/// A press and a release on the same object.
class ClickHandler {
 public:
  virtual void OnPointerClick(const PointerEvent&) = 0;

 protected:
  ~ClickHandler() = default;
};

/// A press that moves on for some pixels. If somebody else took the press, he is told that it has
/// ended, and there is no click.
class DragHandler {
 public:
  virtual void OnBeginDrag(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent&) = 0;
  virtual void OnEndDrag(const PointerEvent&) {}

 protected:
  ~DragHandler() = default;
};

/// Something that was dragged is let go over this.
class DropHandler {
 public:
  virtual void OnDrop(const PointerEvent&) = 0;

 protected:
  ~DropHandler() = default;
};

class ScrollHandler {
 public:
  virtual void OnScroll(const PointerEvent&) = 0;

 protected:
  ~ScrollHandler() = default;
};

/// A press selects the nearest object that has one of these, or nothing.
class SelectHandler {
 public:
  virtual void OnSelect() {}
  virtual void OnDeselect() {}

 protected:
  ~SelectHandler() = default;
};

/// The Enter key, while the object is selected, but for one that was selected by a press: who goes
/// on typing or walking doesn't mean the button that he last clicked.
class SubmitHandler {
 public:
  virtual void OnSubmit() = 0;

 protected:
  ~SubmitHandler() = default;
};

/// Something that costs, sends, deletes or leads away. Where it comes under the resting pointer
/// after a press, the next one there does nothing until the person could see it.
class Weighty {
 public:
  virtual bool MustBeSeen() const = 0;

 protected:
  ~Weighty() = default;
};

/// Calls one of the handlers above on those components of an object that have it:
///   Tell(object, &PressHandler::OnPointerDown, event);
template <class Handler, class... Args>
void Tell(SceneObject& object, void (Handler::*method)(Args...),
          const std::type_identity_t<std::remove_cvref_t<Args>>&... args) {
  for (Component* component : std::vector(object.Components())) {
    if (!component->IsAlive() || !component->IsActiveAndEnabled()) continue;
    const Hold memory(component);
    if (auto* handler = dynamic_cast<Handler*>(component)) {
      Guarded("A handler of the pointer", component, [&] { (handler->*method)(args...); });
    }
  }
}

/// The object itself, or the nearest above it, that has an enabled component of a kind; none if
/// there is none.
template <class Handler>
SceneObject* FindHandler(const Ref<SceneObject>& from) {
  if (!from) return nullptr;
  for (Transform* at = &from->GetTransform(); at; at = at->Parent()) {
    for (Component* component : at->Owner().Components()) {
      if (component->IsActiveAndEnabled() && dynamic_cast<Handler*>(component)) return &at->Owner();
    }
  }
  return nullptr;
}

}  // namespace engine
