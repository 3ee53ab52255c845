#pragma once
#include <map>
#include <string>

#include "engine/core/OrderedMap.h"
#include "engine/scene/Types.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/RectTransform.h"

// Panels that tell a scene what fingers do on them.

namespace zevrin::player::touch {

/// One finger drags an offset, which glides on when it is let go; two fingers pinch and turn.
class SwipePanelBehaviour : public engine::Component,
                            public engine::PressHandler,
                            public engine::DragHandler {
 public:
  engine::Event<engine::Vector2> OnCenterDiscovered;  // the panel's, with each drag
  engine::Event<engine::Vector2> OnDragPosition;  // that and the offset; also while none is down
  engine::Event<engine::Vector2> OnDragPositionLocal;  // the offset in shares of the panel
  engine::Event<int> OnPointersCount;                  // each frame
  engine::Event<float> OnPinch;                        // in shares of the panel's diagonal
  engine::Event<float> OnRotate;                       // degrees clockwise in this frame

  float sensitivity = 0.1f;
  float pinchAmountMultiplier = 1;
  float pinchStep = 0.2f;                            // less is not told yet
  bool useDragDelta = true;                          // otherwise the offset is where the finger is
  float inertialDamping = 10;                        // per second
  bool panelLimited = false;                         // the offset stays within the panel
  engine::Ref<engine::RectTransform> pointerPrefab;  // shown under each finger; may be none

  int pointersCount() const { return static_cast<int>(fingers_.size()); }
  engine::Vector2 GetCenterOfTheRectInCanvasSpace() const;

  void OnPointerDown(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnPointerUp(const engine::PointerEvent& event) override { Lift(event.pointer); }

 protected:
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  engine::RectTransform& Panel() const;
  engine::Vector2 Line() const;  // from the second finger to the first
  void Lift(int pointer);
  void BeginPinch();
  void Pinch();
  void PlaceMarkers();
  void Glide();
  void TellOffset();

  engine::OrderedMap<int, engine::Vector2> fingers_;
  std::map<int, engine::Ref<engine::SceneObject>> markers_;
  int firstPointer_ = 0;  // drags the offset
  engine::Vector2 center_, offset_, inertia_, lastLine_;
  float pinchStartDistance_ = 0;
};
BOOST_DESCRIBE_STRUCT(SwipePanelBehaviour, (),
                      (OnCenterDiscovered, OnDragPosition, OnDragPositionLocal, OnPointersCount,
                       OnPinch, OnRotate, sensitivity, pinchAmountMultiplier, pinchStep,
                       useDragDelta, inertialDamping, panelLimited, pointerPrefab))

/// Tells as text where the fingers are.
class TouchPanel : public engine::Component,
                   public engine::PressHandler,
                   public engine::DragHandler {
 public:
  engine::Event<int> onPointerDownChaned;
  engine::Event<std::string> onPointersInfo;  // each frame, a line for each
  engine::Event<std::string>
      onRotate;  // each frame: from the first to the second, in degrees from up

  void OnPointerDown(const engine::PointerEvent& event) override;
  void OnDrag(const engine::PointerEvent& event) override;
  void OnPointerUp(const engine::PointerEvent& event) override;

 protected:
  void EachFrame() override;
  void WhenDisabled() override { fingers_.clear(); }

 private:
  engine::OrderedMap<int, engine::Vector2> fingers_;
};
BOOST_DESCRIBE_STRUCT(TouchPanel, (), (onPointerDownChaned, onPointersInfo, onRotate))

/// A drag turns an object about its own axes: a degree a pixel on a screen of 1920 by 1080, and as
/// much for the same share of any other.
class RotationPanel : public engine::Component, public engine::DragHandler {
 public:
  engine::Vector2 sensivity{1, 1};  // about x and about y
  engine::Ref<engine::Transform> transformToRotate;

  void OnBeginDrag(const engine::PointerEvent& event) override { previous_ = event.position; }
  void OnDrag(const engine::PointerEvent& event) override;

 private:
  engine::Vector2 previous_;
};
BOOST_DESCRIBE_STRUCT(RotationPanel, (), (sensivity, transformToRotate))

/// Lets another object hear the presses and drags of its own.
class PassOnPointerEvent : public engine::Component,
                           public engine::PressHandler,
                           public engine::DragHandler {
 public:
  engine::Ref<engine::SceneObject> newTarget;

  void OnPointerDown(const engine::PointerEvent& event) override {
    Pass(&PressHandler::OnPointerDown, event);
  }
  void OnPointerUp(const engine::PointerEvent& event) override {
    Pass(&PressHandler::OnPointerUp, event);
  }
  void OnBeginDrag(const engine::PointerEvent& event) override {
    Pass(&DragHandler::OnBeginDrag, event);
  }
  void OnDrag(const engine::PointerEvent& event) override { Pass(&DragHandler::OnDrag, event); }
  void OnEndDrag(const engine::PointerEvent& event) override {
    Pass(&DragHandler::OnEndDrag, event);
  }

 private:
  void Pass(auto handler, const engine::PointerEvent& event) {
    if (newTarget) engine::Tell(*newTarget, handler, event);
  }
};
BOOST_DESCRIBE_STRUCT(PassOnPointerEvent, (), (newTarget))

/// Tells when it is pressed and let go.
class ButtonOnPointerIvent : public engine::Component, public engine::PressHandler {
 public:
  engine::Event<bool> OnButtonState;

  void OnPointerDown(const engine::PointerEvent&) override { OnButtonState.Raise(true); }
  void OnPointerUp(const engine::PointerEvent&) override { OnButtonState.Raise(false); }
};
BOOST_DESCRIBE_STRUCT(ButtonOnPointerIvent, (), (OnButtonState))

}  // namespace zevrin::player::touch
